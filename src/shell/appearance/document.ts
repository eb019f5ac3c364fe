import type { AppearanceInfo } from '../../core/types.ts'
import { button } from '../../ui/button.ts'
import { colours } from './colours.ts'

type Colour =
  | 'header_bar'
  | 'header_bar_text'
  | 'header_button_text'
  | 'statusbar'
  | 'page_colour'
  | 'page_text_colour'
  | 'category_section'
  | 'odd_row'
  | 'odd_text'
  | 'even_row'
  | 'even_text'
  | 'sep_line'
  | 'button_bg'
  | 'button_text'
  | 'icon_bg'
  | 'tabbar'
  | 'tabbar_active'
  | 'tabbar_inactive'
  | 'lower_panel_background'
  | 'nav_side_background'
  | 'nav_side_header'
  | 'nav_side_line_colour'
  | 'nav_side_text'
  | 'nav_side_odd'
  | 'nav_side_even'

/** Numbers and switches may come as texts. */
type Numeric = number | string

/** The appearance document with every key filled. */
export interface Look extends AppearanceInfo, Record<Colour, string> {
  style: string | undefined
  font_family: string
  font_url: string | null
  homepage_image: string
  rss_panel: string
  page_colour: string
  tabbar_animation: false | { type: string; duration: number }
  headerbar_style: string
  headerbar_transparency: Numeric
  tabbar_style: string
  tabbar_transparency: Numeric
  nav_side_width: Numeric
  nav_side_lines: Numeric
  nav_labels: Numeric
  nav_odd_even: Numeric
  nav_odd_even_transparency: Numeric
  icons_opacity: Numeric
  global_button_style: number
  back_button_style: number
  header_button_style: number
  /** Null: buttons have no border. */
  button_border: string | null
  header_button_bg: string | null
  header_button_border: string | null
}

const defaults = {
  headerbar_style: 'solid',
  headerbar_transparency: 1,
  tabbar_style: 'solid',
  tabbar_transparency: 1,
  nav_side_background: false,
  nav_side_width: 0.65,
  nav_side_lines: 1,
  nav_labels: 1,
  nav_side_text: false,
  nav_odd_even: 0,
  nav_odd_even_transparency: 0.1,
  nav_side_even: '#000000',
  nav_side_odd: '#ffffff',
  nav_side_header: false,
  font_family: '"Helvetica Neue", HelveticaNeue, "Helvetica-Neue", Helvetica, "BBAlpha Sans", sans-serif',
  font_url: null,
}

/** Fills what the owner left open; the order matters, as later colours come from earlier ones. */
export function completeAppearance(document: AppearanceInfo): Look {
  const look = { ...defaults, ...document } as unknown as Look
  look.nav_side_line_colour ||= '#8f8f8f'
  look.tabbar_animation = animationOf(document.tabbar_animation)

  look.global_button_style = wholeNumber(document.global_button_style, button.global.ROUNDED)
  look.back_button_style = wholeNumber(document.back_button_style, button.back.BASIC)
  if (look.button_border === undefined) look.button_border = look.button_text

  look.homepage_image ||= ''
  look.statusbar = look.header_bar
  if (look.style === '') look.style = 'flat'
  look.header_bar_text ||= colours.contrastColour(look.header_bar, 0.8, '#FFFFFF', '#333333')
  look.tabbar_active ||= look.icon_bg
  look.tabbar ||= '#F8F8F8'
  look.tabbar_inactive ||= colours.multiplyCssColour(look.tabbar, 0.5, true)
  look.page_text_colour ||= colours.contrastColour(look.page_colour, 0.5, '#FFFFFF', '#000000')
  if (look.headerbar_style === 'solid') look.headerbar_transparency = 1
  if (look.tabbar_style === 'solid') look.tabbar_transparency = 1

  look.header_button_style = wholeNumber(document.header_button_style, button.header.ROUNDED)
  if (look.header_button_bg === undefined) look.header_button_bg = look.button_bg
  // With an empty one the back button takes the colour of the title, which can be read there.
  look.header_button_text ??= look.button_text
  if (look.header_button_border === undefined) {
    look.header_button_border = hasSurface(look) ? look.header_button_text : null
  }

  look.lower_panel_background ||= look.page_colour
  if (!Number(look.icons_opacity ?? 0)) look.icons_opacity = 30

  // Nobody could find the way in a menu without a width.
  look.nav_side_width ||= defaults.nav_side_width
  look.nav_side_background ||= look.tabbar
  look.nav_side_text ||= look.tabbar_inactive
  look.nav_side_odd ||= look.tabbar
  look.nav_side_even ||= look.tabbar
  look.nav_side_header ||= look.header_bar
  return look
}

/** Flat and icon buttons of title bars are drawn without a background and a border. */
export function hasSurface(look: Look): boolean {
  return look.header_button_style <= button.header.BOX
}

/** Switches come as numbers or texts. */
export function isZero(value: unknown): boolean {
  return value != null && Number(value) === 0
}

function animationOf(value: unknown): Look['tabbar_animation'] {
  if (!value) return false
  // A document that has been completed before.
  if (typeof value === 'object') return value as { type: string; duration: number }
  return { type: String(value), duration: 200 }
}

function wholeNumber(value: unknown, missing: number): number {
  return value === undefined ? missing : Math.trunc(Number(value)) || 0
}
