import { phone, safeAreas } from '../bridge/phone.ts'
import { hostModule } from './publish.ts'
import { settings } from './settings.ts'
import { state } from './state.ts'
import { stringTools } from './tools/string.ts'
import { version } from './version.ts'

/** Browsers by the marks in their user agent. The order counts: many carry the marks of others, too. */
const browsers: [name: string, mark: RegExp][] = [
  ['facebook', /FBAN|FBAV/],
  ['opera', /Opera|OPR/],
  ['samsungbrowser', /SamsungBrowser/],
  ['chrome', /Chrome|CriOS/],
  ['firefox', /Firefox|FxiOS/],
  ['safari', /Version.*safari/i],
  ['ie', /MSIE/],
]

/** Where the player runs: on which system, in the native shell, a browser or the builder's simulator. */
export class PlatformInfo {
  readonly IOS = 'iOS'
  readonly ANDROID = 'Android'

  nativeOs: string | null = null
  debugDeviceOs = ''
  debugNativeOs = ''
  debugBrowser = ''
  debugWebappInstalled: boolean | '' = ''

  /** Marks the page for the style sheets. Browsers on no known phone get the iOS look. */
  markPage(): void {
    document.documentElement.classList.add(
      `device-os-${(this.getDeviceOS() ?? this.IOS).toLowerCase()}`,
      this.isNative() ? 'app-native' : 'app-pwa',
    )
  }

  getDeviceOS(): string | null {
    if (this.debugDeviceOs) return this.debugDeviceOs
    if (/android/i.test(userAgent())) return this.ANDROID
    // iPads give themselves out as Macs, which have no touch screen.
    const isPad = this.userAgentContains('Macintosh') && navigator.maxTouchPoints > 0
    return isPad || /iPhone|iPad|iPod/i.test(userAgent()) ? this.IOS : null
  }

  isDeviceOs(os: string): boolean {
    return this.getDeviceOS() === os
  }

  /** The version of the system as dotted text, on iOS only. */
  getDeviceOsVersion(expectedOs?: string): string | null {
    if (expectedOs && !this.isDeviceOs(expectedOs)) return null
    if (!this.isDeviceOs(this.IOS)) return null
    return /CPU .*? ([\d_]+)/i.exec(userAgent())?.[1]?.replaceAll('_', '.') ?? null
  }

  /** A shell tells its system late. Until then it is the one that the web view names. */
  getNativeOS(): string | null {
    this.nativeOs ??= phone()?.device?.platform || null
    return this.debugNativeOs || (this.nativeOs ?? (phone() ? this.getDeviceOS() : null))
  }

  /** Whether the player runs in the native shell, and on this system if one is given. */
  isNative(expectedOs?: string): boolean {
    const os = this.getNativeOS()
    return os !== null && this.isDeviceOs(os) && (!expectedOs || os === expectedOs)
  }

  isSimulator(): boolean {
    if (hostModule<{ isSimulator?: boolean }>('appSetup')?.isSimulator) return true
    return settings.SIM_browser && !this.isNative()
  }

  isWebApp(): boolean {
    return !this.isNative() && !this.isSimulator()
  }

  /** A web app that was put on the home screen. */
  isWebappInstalled(expectedOs?: string): boolean {
    if (this.debugWebappInstalled !== '') return this.debugWebappInstalled
    if (!this.isWebApp() || (expectedOs && !this.isDeviceOs(expectedOs))) return false
    const { standalone } = navigator as { standalone?: boolean }
    if (standalone !== undefined) return standalone
    return matchMedia('(display-mode: standalone)').matches || location.href.includes('mode=standalone')
  }

  isAppInstalled(): boolean {
    return this.isNative() || this.isWebappInstalled()
  }

  /** The browser family; null in the native shell. */
  getBrowser(): string | null {
    if (this.debugBrowser) return this.debugBrowser
    if (this.getNativeOS() || !userAgent()) return null
    const known = browsers.find(([, mark]) => mark.test(userAgent()))
    if (known) return known[0]
    return (document as { documentMode?: number }).documentMode ? 'ie' : 'unknown'
  }

  /** Pixels to keep free above the header bar. */
  requiresSpaceForStatusBar(): number {
    const space = safeAreas().top || pixels(this.getCssVariable('--safe-area-top'))
    if (space) return space
    const systemVersion = phone()?.device?.version ?? this.getDeviceOsVersion()
    const isUnderStatusBar = this.isNative(this.IOS) && version.equalToOrAboveVersion('7.0.0', systemVersion)
    return isUnderStatusBar ? 20 : 0
  }

  /** Pixels to keep free below the tab bar. */
  requiresSpaceForSoftwareHomeButton(): number {
    const space = safeAreas().bottom || pixels(this.getCssVariable('--safe-area-bottom'))
    if (space) return space
    // Web apps on phones with a home indicator measure these sizes.
    const size = `${state.app_width}x${state.app_height}`
    return this.isDeviceOs(this.IOS) && (size === '375x768' || size === '414x852') ? 34 : 0
  }

  getCssVariable(name: string): string | null {
    try {
      return getComputedStyle(document.documentElement).getPropertyValue(name)
    } catch {
      return null
    }
  }

  hasFeature_push(): boolean {
    return this.isNative() || this.isDeviceOs(this.ANDROID)
  }

  hasFeature_location(): boolean {
    return true
  }

  debug_setNativeOs(os: string): void {
    this.debugNativeOs = os
  }

  debug_setDeviceOs(os: string): void {
    this.debugDeviceOs = os
  }

  debug_setBrowser(browser: string): void {
    this.debugBrowser = browser
  }

  debug_setWebappInstalled(installed: boolean): void {
    this.debugWebappInstalled = installed
  }

  userAgentContains(text: string): boolean {
    return userAgent().includes(text)
  }
}

export const platformInfo = new PlatformInfo()

function userAgent(): string {
  return navigator.userAgent || ''
}

function pixels(value: string | null): number {
  return stringTools.extractInteger(value) ?? 0
}
