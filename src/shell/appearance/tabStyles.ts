import { initTasks } from '../../core/initTasks.ts'
import { state } from '../../core/state.ts'
import type { SentText } from '../../core/tools/string.ts'
import type { Tab } from '../../core/types.ts'
import { cssUrl } from '../../ui/cssUrl.ts'
import { imageMask } from '../../ui/imageMask.ts'
import { addRules, declarations, on, type Rule } from './css.ts'
import { iconPictures } from './iconPictures.ts'
import { appearance } from './values.ts'

/** Icons of tabs, on the bar and in lists: shapes in the app's colours, or pictures. */
export const tabStyles = {
  /** Finds the icon address of every tab and adds the rules that show it. */
  addTabStyle(): void {
    const tabs = state.json_TabInfo?.tabs ?? []
    for (const tab of tabs) tab.useIcon = iconOf(tab)
    iconPictures.shownBy(addRules([...tabs.flatMap(iconRules), ...fixedRules()]))
    initTasks.runAfter({ ref: 'menuIcons', fn: () => fetchMenuIcons(tabs) })
  },

  /** Declarations that show an element's background through the shape of an icon. */
  mask_icon_css(address: string): string {
    return declarations(maskOf(iconAddress(address)))
  },

  /** Has a script paint the icons of the tab bar, in web views that can't mask by style. */
  maskTabbarIcons(): void {
    if (!imageMask.applicable()) return
    import('./paintedTabIcons.ts').then(
      ({ paintTabIcons }) => paintTabIcons(),
      (error: unknown) => console.warn('The icons of the tab bar stay unpainted', error),
    )
  },
}

/** A browser asks for the icons of a closed menu only when it opens, and shows them too late. */
function fetchMenuIcons(tabs: readonly Tab[]): void {
  if (appearance.navigation_type !== 'side') return
  iconPictures.fetch(tabs.filter(({ tab_parent_id }) => !Number(tab_parent_id)))
}

/** Empty for a tab without an icon. */
function iconOf({ icon, image }: Tab): string {
  return iconAddress(icon || String(image ?? '').slice('/www/'.length))
}

/** The builder's icons, "icons/cup.png" or "/icons/cup.png", lie with the app's pictures. Other addresses stay. */
export function iconAddress(path: SentText): string {
  const folder = () => `${state.json_AppearanceInfo?.CDN_ROOT_URL}/app/`
  return String(path ?? '').replace(/^(\.?\/)?(?=icons\/)/, folder)
}

function iconRules(tab: Tab): Rule[] {
  const icon = `.${CSS.escape(`tabIcon${tab.tab_id}`)}`
  const address = tab.useIcon ?? ''
  const mask = String(tab.icon_mask ?? 1)
  if (mask === '1') return [[icon, maskOf(address)]]
  if (mask !== '0') return []

  const { active, other } = iconOpacities(state.json_AppearanceInfo?.icons_opacity)
  const picture = {
    // Without a picture the bar's gradient would show as a block.
    'background-image!': address && address !== 'false' ? cssUrl(address) : 'none',
    'background-color!': 'transparent',
  }
  return [
    [`${on.tabBar} ${on.tabActive} ${on.tabIcon}${icon}`, { ...picture, opacity: active }],
    [`${on.tabBar} ${on.tabIcon}${icon}`, { ...picture, opacity: other }],
    [`${on.tabBar} ${on.tabActive} .img.active${icon}`, { ...picture, opacity: active }],
    [`${on.tabBar} .img${icon}`, { ...picture, opacity: other }],
    [`.bridge_tab_item_img${icon}`, { ...picture, opacity: 1 }],
  ]
}

/** The background shows through the shape of the icon. */
function maskOf(address: string): Rule[1] {
  return {
    'mask-image!': cssUrl(address),
    'mask-size': 'contain',
    'mask-position': '50% 50%',
    'mask-repeat': 'no-repeat',
    '-webkit-mask-image!': cssUrl(address),
    '-webkit-mask-size': 'contain',
    '-webkit-mask-position': '50% 50%',
    '-webkit-mask-repeat': 'no-repeat',
  }
}

/** The setting dims the icons of the other tabs; a negative one dims the active tab's. */
function iconOpacities(setting: unknown): { active: number; other: number } {
  const percent = parseInt(String(setting))
  if (percent < 0) return { active: -percent / 100, other: 1 }
  return { active: 1, other: (percent || Math.abs(Number(setting))) / 100 }
}

function fixedRules(): Rule[] {
  const pressed = `${on.button}${on.buttonPressed}`
  const plain = { 'background-size': 'cover', 'background!': 'none', 'background-image!': 'none' }
  const gears = `${state.json_AppearanceInfo?.CDN_ROOT_URL}/app/icons/gears.png`
  return [
    [`${on.messageBox} ${pressed}`, { opacity: 0.5, color: '#007aff', ...plain }],
    [`${on.picker} ${pressed}`, { opacity: 0.3, ...plain }],
    ['.tabIconpreferences', { '-webkit-mask-image!': cssUrl(gears) }],
  ]
}
