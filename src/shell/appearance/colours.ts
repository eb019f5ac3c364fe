interface Rgb {
  r: number
  g: number
  b: number
}

/** The arithmetic behind all colours that the app's appearance leaves open. Colours are texts like "#ff9900". */
export const colours = {
  /** Darkens or brightens. With `autoInvert`, a dark colour is brightened where a light one would be darkened. */
  multiplyCssColour(colour: string, factor: number, autoInvert = false): string {
    const rgb = colours.hexToRgb(colour)
    if (!rgb) return colour
    const channels = [rgb.r, rgb.g, rgb.b]
    const isInverted = autoInvert && (rgb.r + rgb.g + rgb.b) / 3 < 127
    const bonus = isInverted ? (127 - Math.min(...channels)) / 2 : 0
    const by = isInverted ? 2 - factor : factor
    const hex = channels.map((channel) => {
      const product = Math.min(255, Math.trunc(channel * by + bonus))
      return product.toString(16).padStart(2, '0')
    })
    return `#${hex.join('')}`
  },

  /** What can be read on the colour: `light` when it is darker than the threshold (0 to 1), else `dark`. */
  contrastColour(colour: string, threshold: number, light: string, dark: string): string {
    const rgb = colours.hexToRgb(colour)
    if (!rgb) return dark
    // Green looks brightest and blue darkest.
    return (rgb.r + 2 * rgb.g + 0.7 * rgb.b) / 3 < threshold * 255 ? light : dark
  },

  /** A background from top to bottom: one colour in the style "flat", else a falling one with a light upper edge. */
  getWebkitGradientImage(colour: string, style?: string, transparency: number | string = 1): string {
    const factors = style === 'flat' ? [1, 1, 1] : [0.7, 1, 0.5]
    const stops = factors.map((factor, position) => {
      const shade = factor === 1 ? colour : colours.multiplyCssColour(colour, factor)
      return `color-stop(${[0, 2, 100][position]}%, ${colours.transparentColor(shade, transparency)})`
    })
    return `-webkit-gradient(linear, 50% 0%, 50% 100%, ${stops.join(', ')})`
  },

  hexToRgb(text: string): Rgb | null {
    const hex = /^#?([\da-f]{6})$/i.exec(text)?.[1]
    if (!hex) return null
    const [r = 0, g = 0, b = 0] = [0, 2, 4].map((start) => parseInt(hex.slice(start, start + 2), 16))
    return { r, g, b }
  },

  transparentColor(colour: string, opacity: number | string): string {
    const rgb = colours.hexToRgb(colour)
    return rgb ? `rgba(${rgb.r},${rgb.g},${rgb.b},${opacity})` : colour
  },
}
