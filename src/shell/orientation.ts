import { helpers } from '../services/helpers.ts'
import { calls } from '../core/calls.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { measureWindow } from '../core/state.ts'
import { widgetMode } from '../core/widgetMode.ts'
import { styles } from './appearance/styles.ts'

const angles = [0, 90, 180, -90]

/** A browser can't forbid landscape as the native shell does: the web app asks to turn the phone back. */
export class Orientation {
  _initialOrientation: number | null = null
  _currentOrientation = 0

  bindEvents(): void {
    if (platformInfo.isNative() || platformInfo.isSimulator()) return
    // The browser settles the new orientation after the event.
    window.addEventListener('orientationchange', () => setTimeout(() => this.orientationChanged()))
    // A browser that reports no angle says nothing else when its window is made narrow.
    window.addEventListener('resize', () => {
      const isOnItsSide = !('orientation' in window) && this._currentOrientation !== 0
      if (isOnItsSide && window.innerWidth <= window.innerHeight) this.orientationChanged()
    })
  }

  /** The angle in degrees: 0 and 180 are portrait. */
  determineCurrentOrientation(): number {
    // The only source that the oldest phones and the newest have in common.
    const { orientation } = window as { orientation?: number }
    this._currentOrientation = orientation ?? (window.innerWidth > window.innerHeight ? -90 : 0)
    return this._currentOrientation
  }

  /** The main panel has been drawn. */
  captureInitialOrientation(): void {
    this._initialOrientation = this.determineCurrentOrientation()
    this.markPage()
  }

  orientationChanged(): void {
    const angle = this.determineCurrentOrientation()
    const isPortrait = angle === 0 || angle === 180
    if (angle === 0) calls.restorePreviousWebPlayerState?.()
    else calls.pauseCurrentWebPlayer?.()
    if (isPortrait && Math.abs(this._initialOrientation ?? 0) === 90) {
      this._initialOrientation = null
      // An installed web app that was launched in landscape starts again. In a browser tab the install screen may turn.
      if (platformInfo.isAppInstalled()) location.reload()
    }
    this.markPage()
    if (!isPortrait) return
    measureWindow()
    styles.addAppearanceStyle()
    helpers.forceLayout_allPanels()
  }

  private markPage(): void {
    if (widgetMode.shouldAllowLandscape()) return
    document.body.classList.remove(...angles.map((angle) => `orientation${angle}`))
    document.body.classList.add(`orientation${this._currentOrientation}`)
  }
}

export const orientation = new Orientation()
