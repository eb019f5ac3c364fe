import { state } from '../../core/state.ts'
import { colours } from './colours.ts'

/**
 * The app's own colour for links and controls: the first of its colours that can be read on this ground. The preferred one is
 * tried before the others.
 */
export function accentOn(ground: string, preferred?: unknown): string {
  const { icon_bg, tabbar_active, button_bg, button_text } = state.json_AppearanceInfo ?? {}
  const own = [preferred, icon_bg, tabbar_active, button_bg, button_text].map(String)
  return (
    own.find((colour) => contrast(colour, ground) >= 4.5) ??
    colours.contrastColour(ground, 0.5, '#ffffff', '#1c1c1e')
  )
}

/** The text and lines on a ground: in the colour of the page's text, unless that can't be read there. */
export function inkOn(ground: string): Record<string, string> {
  const { page_colour = '', page_text_colour } = state.json_AppearanceInfo ?? {}
  const blackOrWhiteOn = (colour: string) => colours.contrastColour(colour, 0.5, '#FFFFFF', '#000000')
  const readable = blackOrWhiteOn(ground)
  const ink = readable === blackOrWhiteOn(page_colour) ? String(page_text_colour) : readable
  return {
    '--ink': ink,
    '--ink-soft': colours.transparentColor(ink, 0.75),
    '--line': colours.transparentColor(ink, 0.2),
    '--ground': ground,
    color: ink,
    'color-scheme': readable === '#FFFFFF' ? 'dark' : 'light',
  }
}

/** The contrast of two colours: from 1, the same brightness, to 21, black on white. */
function contrast(one: string, other: string): number {
  const [dark = 0, light = 0] = [brightness(one), brightness(other)].sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

function brightness(colour: string): number {
  const rgb = colours.hexToRgb(colour)
  if (!rgb) return NaN
  const [r = 0, g = 0, b = 0] = [rgb.r, rgb.g, rgb.b].map((channel) => {
    const share = channel / 255
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}
