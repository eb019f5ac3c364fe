import { calls } from './calls.ts'
import { own } from './own.ts'
import { settings } from './settings.ts'
import type { AboutInfo, AppearanceInfo, Tab } from './types.ts'

interface ModeRules {
  bypassInstallScreen?: number
  allowLandscape?: number
  forceNavigationType?: string
  /** Types of the tabs that stay; all others go. */
  tabsOnly?: string[]
}

/** How the page address makes the player a widget inside another page. Read once, while the page loads. */
export class WidgetMode {
  mode: string | null
  /** The embedding page navigates: the player shows no bar and obeys its messages. */
  isExternalNav: boolean
  forceNeutralColors: boolean

  modeRules: Record<string, ModeRules> = {
    'widget-ordering': {
      bypassInstallScreen: 1,
      allowLandscape: 1,
      forceNavigationType: 'tabbar',
      tabsOnly: ['menu', 'cart', 'account'],
    },
  }

  neutralColorScheme: AppearanceInfo = {
    headerbar_style: 'solid',
    headerbar_transparency: 1,
    tabbar_style: 'solid',
    tabbar_transparency: 1,
    tabbar_animation: false,
    statusbar: '#ffffff',
    navigation_type: 'tabbar',

    nav_side_background: '#ffffff',
    nav_side_width: '0.60',
    nav_side_lines: '1',
    nav_side_line_colour: '#8f8f8f',
    nav_labels: '1',
    nav_side_text: '#b3b3b3',
    nav_odd_even: '0',
    nav_odd_even_transparency: '0.10',
    nav_side_even: '#ffffff',
    nav_side_odd: '#ffffff',
    nav_side_header: '#ffffff',

    font_name: 'Helvetica',
    font_family: '"Helvetica Neue", HelveticaNeue, "Helvetica-Neue", Helvetica, "BBAlpha Sans", sans-serif',
    font_url: null,

    homepage_image: '',
    header_logo: '',
    app_icon: '',
    login_background: null,
    lower_logo: settings.neutralBannerURL,
    rss_panel: settings.neutralBannerURL,

    style: 'flat',
    header_bar: '#ffffff',
    header_bar_text: '#333333',
    tabbar: '#ffffff',
    tabbar_active: '#333333',
    tabbar_inactive: '#b3b3b3',
    category_section: '#ffffff',
    page_colour: '#ffffff',
    page_text_colour: '#000000',
    odd_row: '#eeeeee',
    even_row: '#cccccc',
    odd_text: '#000000',
    even_text: '#000000',
    show_oddeven: 'true',
    sep_line: '#ffffff',
    icon_bg: '#b3b3b3',
    icons_opacity: '30',
    lower_panel_background: '#ffffff',

    button_bg: '#ffffff',
    button_text: '#333333',
    button_border: '#333333',
    button_active: '#333333',
    button_active_text: '#FFFFFF',
    back_button_style: 3,
    header_button_style: 2,
    header_button_bg: '#FFFFFF',
    header_button_text: '#333333',
    // The text: it is what the builder stores for "no border".
    header_button_border: 'null',
    global_button_style: 2,
  }

  neutralColorAboutInfo: AboutInfo = { about_header_title: '' }

  constructor(address = location.href) {
    this.mode = parameter(address, 'mode')
    this.isExternalNav = parameter(address, 'external-nav') === '1'
    this.forceNeutralColors = parameter(address, 'force-neutral-colors') === '1'
  }

  shouldBypassInstallScreen(): number | null {
    return this.rules().bypassInstallScreen ?? null
  }

  shouldAllowLandscape(): number | null {
    return this.rules().allowLandscape ?? null
  }

  applyModeToAppearance(appearance: AppearanceInfo): AppearanceInfo {
    const changed = { ...appearance, ...(this.forceNeutralColors ? this.neutralColorScheme : {}) }
    const { forceNavigationType } = this.rules()
    if (forceNavigationType) changed.navigation_type = forceNavigationType
    if (this.isExternalNav) changed.navigation_type = 'external'
    return changed
  }

  applyModeToAboutInfo(about: AboutInfo): AboutInfo {
    return this.forceNeutralColors ? { ...about, ...this.neutralColorAboutInfo } : about
  }

  applyModeToTabs(tabs: Tab[]): Tab[] {
    const { tabsOnly } = this.rules()
    return tabsOnly?.length ? tabs.filter((tab) => tabsOnly.includes(tab.name)) : tabs
  }

  hideNavIfExternal(): void {
    if (this.isExternalNav) calls.tabBarVisible?.(false)
  }

  /** Whether the player listens to the embedding page's messages outside the simulator too. */
  forceInitCommunicator(): boolean {
    return this.isExternalNav
  }

  hideTabs(): boolean {
    return this.isExternalNav
  }

  private rules(): ModeRules {
    return own(this.modeRules, this.mode ?? '') ?? {}
  }
}

export const widgetMode = new WidgetMode()

function parameter(address: string, key: string): string | null {
  return new RegExp(`[?&]${key}=([^&#]*)`, 'i').exec(address)?.[1] ?? null
}
