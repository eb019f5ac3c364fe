import { phone } from '../../bridge/phone.ts'
import { withPhone } from '../../core/device.ts'
import { platformInfo } from '../../core/platformInfo.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import { lowerPanels } from './backgrounds.ts'
import { addRules } from './css.ts'
import { completeAppearance, isZero, type Look } from './document.ts'
import { styleRules } from './styleRules.ts'
import { appearance } from './values.ts'

export const styles = {
  /**
   * Turns the appearance document into the app's look: completes the document, measures the frame and adds the style
   * rules. Runs again when the window has another height; the later rules win.
   */
  addAppearanceStyle(): void {
    const document = state.json_AppearanceInfo
    if (!document) return
    const look = completeAppearance(document)
    state.json_AppearanceInfo = look

    const { navigation_type } = look
    // A page that has left the tab bar stays so.
    if (navigation_type === 'side' || navigation_type === 'external')
      appearance.navigation_type = navigation_type
    measureFrame(look)
    appearance.nav_side_width = Number(look.nav_side_width) * 100
    appearance.tabbar_style = look.tabbar_style
    appearance.tabbar_transparency = look.tabbar_transparency
    appearance.headerbar_style = look.headerbar_style
    appearance.headerbar_transparency = look.headerbar_transparency

    if (!document.header_bar_text) colourStatusBar(look)
    if (look.font_url !== null) loadFont(look.font_url)
    addRules(styleRules(look))
    if (look.rss_panel && !look.rss_panel.includes('banner_blank.png')) {
      state.component_logo = lowerPanels.createLowerImagePanel({ imageUrl: look.rss_panel })
    }
  },
}

/** The heights of the bars and of what is between them. The caller has measured the window. */
function measureFrame(look: Look): void {
  const statusBar = platformInfo.requiresSpaceForStatusBar()
  state.app_content_height -= statusBar
  if (statusBar > 0) state.headerbar_margin = 41 + statusBar

  state.tabbar_margin = settings.default_tabbar_margin
  if (appearance.navigation_type === 'tabbar') {
    const saved = isZero(look.nav_labels) ? 7 : 0
    const homeIndicator = platformInfo.requiresSpaceForSoftwareHomeButton()
    state.tabbar_margin += homeIndicator - saved
    state.app_content_height += saved - homeIndicator
  } else {
    state.tabbar_margin = 0
    state.app_content_height += settings.default_tabbar_margin
  }
  state.tabbar_margin_px = `${state.tabbar_margin}px`
}

/** Chooses the text colour of the phone's status bar, which stands on the colour of the title bar. */
function colourStatusBar(look: Look): void {
  if (!platformInfo.isNative(platformInfo.IOS)) return
  withPhone(() => {
    const statusBar = phone()?.plugins.statusBar
    if (look.header_bar_text === '#FFFFFF') statusBar?.styleLightContent()
    else statusBar?.styleDefault()
    statusBar?.show()
  })
}

function loadFont(address: string): void {
  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = address
  document.head.append(link)
}
