import type { Button } from '../screen/button.ts'

export interface PaintOptions {
  /** Called once, when the last of the images has been painted. */
  done?: (() => void) | undefined
}

/**
 * Icons in one colour: an element with the attribute `vl-mask` shows the image named there in its own background colour.
 * Browsers that mask images by style need no help; for the others a script paints.
 */
export class ImageMask {
  private isSupported: boolean | undefined

  /** Whether icons must be painted by script. */
  applicable(): boolean {
    this.isSupported ??= canMask()
    return !this.isSupported
  }

  /** Paints the icons that are marked now. True when there is nothing to do. */
  apply(options: PaintOptions = {}): true | undefined {
    if (!this.applicable()) return true
    withPainter(({ paintIcons }) => paintIcons(options))
    return undefined
  }

  /** Has a button's icon painted in place of the masked one. */
  replaceIcon(button: Button): void {
    withPainter(({ replaceIcon }) => replaceIcon(button))
  }
}

/** Few browsers need this code. */
function withPainter(use: (painter: typeof import('./iconPainter.ts')) => void): void {
  import('./iconPainter.ts').then(use, (error: unknown) => console.warn('Icons stay unpainted', error))
}

export const imageMask = new ImageMask()

function canMask(): boolean {
  const { style } = document.createElement('span')
  for (const property of ['mask-image', '-webkit-mask-image']) {
    style.setProperty(property, 'url("icon.png")')
    if (style.getPropertyValue(property)) return true
  }
  return false
}
