import { beforeEach, describe, expect, it, vi } from 'vitest'
import { platformInfo } from '../../core/platformInfo.ts'
import { state } from '../../core/state.ts'
import type { AppearanceInfo, Tab } from '../../core/types.ts'
import { Panel, type PanelConfig } from '../../screen/panel.ts'
import { pageBackground } from '../page.ts'
import { backgrounds } from './backgrounds.ts'
import { styles } from './styles.ts'
import { iconAddress, tabStyles } from './tabStyles.ts'
import { appearance } from './values.ts'

const sent: AppearanceInfo = {
  navigation_type: 'tabbar',
  style: 'flat',
  header_bar: '#ffffff',
  page_colour: '#ffffff',
  category_section: '#808080',
  odd_row: '#eeeeee',
  even_row: '#cccccc',
  odd_text: '#111111',
  even_text: '#222222',
  sep_line: '#999999',
  button_bg: '#cc3300',
  button_text: '#ffffff',
  icon_bg: '#0579fc',
  tabbar: '',
  tabbar_active: '',
  tabbar_inactive: '',
  homepage_image: 'https://host/home ("1").png',
  rss_panel: 'https://host/banner_blank.png',
  CDN_ROOT_URL: 'https://cdn',
}

/** Runs the pass in a window 667 px high and gives the completed document. */
function pass(changes: AppearanceInfo = {}): AppearanceInfo {
  state.json_AppearanceInfo = { ...sent, ...changes }
  return passAgain()
}

function passAgain(): AppearanceInfo {
  state.app_content_height = 667 - 58 - 40
  styles.addAppearanceStyle()
  return state.json_AppearanceInfo ?? {}
}

const rules = () => document.head.querySelector('style:last-of-type')?.textContent ?? ''

beforeEach(() => {
  document.head.replaceChildren()
  appearance.navigation_type = 'tabbar'
  state.component_logo = undefined
})

describe('the appearance document', () => {
  it.each<[AppearanceInfo, AppearanceInfo]>([
    [
      {},
      { tabbar: '#F8F8F8', tabbar_inactive: '#7c7c7c', tabbar_active: '#0579fc', header_bar_text: '#333333' },
    ],
    [{}, { button_border: '#ffffff', header_button_border: '#ffffff', nav_side_line_colour: '#8f8f8f' }],
    [
      { nav_side_line_colour: '', nav_side_header: null },
      { nav_side_line_colour: '#8f8f8f', nav_side_header: '#ffffff' },
    ],
    [
      { header_button_style: '2' },
      { header_button_style: 2, header_button_bg: '#cc3300', header_button_border: null },
    ],
    [
      { button_border: null, header_button_border: null },
      { button_border: null, header_button_border: null },
    ],
    [
      { homepage_image: null, nav_side_width: null },
      { homepage_image: '', nav_side_width: 0.65 },
    ],
    [
      { header_bar_text: '', page_text_colour: '' },
      { header_bar_text: '#333333', page_text_colour: '#000000' },
    ],
    [{ header_button_text: '' }, { header_button_text: '' }],
    [{ icons_opacity: '0' }, { icons_opacity: 30 }],
    [{ icons_opacity: -40 }, { icons_opacity: -40 }],
    [{ tabbar_animation: '' }, { tabbar_animation: false }],
    [{ tabbar_animation: 'slide' }, { tabbar_animation: { type: 'slide', duration: 200 } }],
    [{ headerbar_transparency: '0.5' }, { headerbar_transparency: 1 }],
  ])('with %j is completed to %j, and stays so', (changes, expected) => {
    const completed = pass(changes)
    expect(completed).toMatchObject(expected)
    expect(passAgain()).toEqual(completed)
  })

  it('keeps an address in its place among the rules', () => {
    pass()
    expect(rules()).toContain(String.raw`url("https://host/home (\"1\").png")`)
  })

  it('makes the lower picture unless it is the blank one', () => {
    pass()
    expect(state.component_logo).toBeUndefined()
    pass({ rss_panel: 'https://host/strip.png' })
    expect(state.component_logo).toMatchObject({
      height: 67,
      style: 'background-image: url("https://host/strip.png")',
    })
  })
})

describe('the frame', () => {
  it('leaves room for labels, the home indicator and nothing twice', () => {
    vi.spyOn(platformInfo, 'requiresSpaceForSoftwareHomeButton').mockReturnValue(34)
    pass({ nav_labels: '0' })
    passAgain()
    expect(state).toMatchObject({ tabbar_margin: 85, tabbar_margin_px: '85px', app_content_height: 542 })
  })

  it('has no bar in side navigation, for the rest of the page', () => {
    vi.spyOn(platformInfo, 'requiresSpaceForStatusBar').mockReturnValue(20)
    pass({ navigation_type: 'side', nav_side_width: '0.60' })
    expect(state).toMatchObject({ tabbar_margin_px: '0px', headerbar_margin: 61, app_content_height: 607 })
    expect(appearance).toMatchObject({ navigation_type: 'side', nav_side_width: 60 })
    pass({ navigation_type: 'tabbar' })
    expect(appearance.navigation_type).toBe('side')
    expect(appearance.get_tab_limit()).toBe(0)
  })

  it.each([
    [63, 0],
    [375, 5],
    [390, 6],
    [768, 7],
  ])('%d px wide holds %d tabs', (width, tabs) => {
    vi.stubGlobal('innerWidth', width)
    expect(appearance.get_tab_limit()).toBe(tabs)
  })
})

describe('tab icons', () => {
  it.each(['icons/cup.png', '/icons/cup.png', './icons/cup.png'])(
    'of the builder lie with its pictures: %s',
    (path) => {
      pass()
      expect(iconAddress(path)).toBe('https://cdn/app/icons/cup.png')
      expect(iconAddress(`https://host/${path}`)).toBe(`https://host/${path}`)
    },
  )

  const tab = (changes: Partial<Tab>): Tab => ({
    tab_id: '7',
    tab_parent_id: '0',
    name: 'menu',
    label: 'Menu',
    image: '/www/icons/cup.png',
    ...changes,
  })

  it('are masks of their address unless the tab wants the picture', () => {
    pass()
    const tabs = [tab({}), tab({ tab_id: '8', icon: 'https://host/own.png', icon_mask: 0 as never })]
    state.json_TabInfo = { tabs }
    tabStyles.addTabStyle()
    expect(tabs.map((one) => one.useIcon)).toEqual(['https://cdn/app/icons/cup.png', 'https://host/own.png'])
    expect(rules()).toContain('.tabIcon7 { mask-image: url("https://cdn/app/icons/cup.png") !important;')
    expect(rules()).toMatch(
      /\.bridge_tab_item_img\.tabIcon8 { background-image: url\("https:\/\/host\/own.png"\)/,
    )
  })

  it.each([
    [30, 1, 0.3],
    [-40, 0.4, 1],
    ['0.5', 1, 0.005],
  ])('with the opacity %s show the active one at %d and the others at %d', (icons_opacity, active, other) => {
    pass({ icons_opacity })
    state.json_TabInfo = { tabs: [tab({ icon_mask: '0' })] }
    tabStyles.addTabStyle()
    const opacities = [...rules().matchAll(/x-tab-icon\.tabIcon7 {.* opacity: ([\d.]+);/g)].map((match) =>
      Number(match[1]),
    )
    expect(opacities).toEqual([active, other])
  })

  it('are there beside a tab that has none', () => {
    pass()
    const tabs = [tab({ tab_id: '8', image: null as never }), tab({})]
    state.json_TabInfo = { tabs }
    tabStyles.addTabStyle()
    expect(tabs.map((one) => one.useIcon)).toEqual(['', 'https://cdn/app/icons/cup.png'])
    expect(rules()).toContain('.tabIcon7 { mask-image: url("https://cdn/app/icons/cup.png")')
  })
})

describe('the background of a tab', () => {
  it('comes onto the body at each showing, and the earlier listener still runs', () => {
    const earlier = vi.fn()
    const config: PanelConfig = { listeners: { show: earlier }, bodyStyle: 'top: 1px' }
    backgrounds.setTabBackgroundColor({ bg: '#333333' }, config)
    const panel = new Panel(config)
    panel.show()
    expect(panel.body.style.backgroundColor).toBe('#333333')
    expect(panel.body.style.top).toBe('1px')
    expect(earlier).toHaveBeenCalledOnce()
  })

  it.each([
    ['#101820', '#FFFFFF', '#ffcc00'],
    ['#f4f4f4', '#222222', '#224488'],
  ])('%s comes with text and links that can be read there: %s, %s', (bg, ink, link) => {
    pass({ page_text_colour: '#222222', icon_bg: '#224488', button_bg: '#ffcc00' })
    expect(pageBackground({ bg })).toContain(`color: ${ink};`)
    expect(pageBackground({ bg })).toContain(`--link: ${link};`)
  })

  it.each([
    ['#333333', { 'background-color': '#333333' }],
    ['pictures/wall.png', { 'background-color': '#ffffff' }],
    [
      'https://host/wall.png',
      {
        'background-color': '#ffffff',
        'background-image': 'url("https://host/wall.png")',
        'background-size': 'cover',
      },
    ],
  ])('%s gives the panel %j', (bg, style) => {
    pass()
    const config: PanelConfig = { style: 'color: red' }
    backgrounds.panel_applyBgStyle(config, { bg })
    expect(config.style).toEqual(style)
  })
})
