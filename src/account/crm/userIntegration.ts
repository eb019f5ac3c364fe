import { state } from '../../core/state.ts'
import type { Panel, PanelConfig } from '../../screen/index.ts'
import { browser } from '../../services/browser.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../../shell/tabScreen.ts'
import { coveringBackground } from '../background.ts'
import { CrmSignIn, type CrmSignInOptions } from './signIn.ts'

interface UserIntegrationOptions extends TabScreenOptions, CrmSignInOptions {
  /** False gives the sign-in alone, for the caller to place. */
  isTab?: boolean | undefined
  /** A colour or a picture; that of the home screen unless given. */
  background?: string | undefined
}

/** The tab in which customers of the business's own system make themselves known. */
class UserIntegrationWidget extends TabScreen {
  private readonly options: UserIntegrationOptions

  constructor(title: string, options: UserIntegrationOptions = {}) {
    super('user_integration', 'UserIntegration', title, options)
    this.options = options
  }

  override body(): Panel {
    return new CrmSignIn(this.options).panel
  }

  override panelConfig(): PanelConfig {
    const background = this.options.background ?? state.json_AppearanceInfo?.homepage_image
    const covering = coveringBackground(background)
    return covering ? { bodyStyle: `background: ${covering}` } : {}
  }

  override onShow(): void {
    if (!this.options.isMainTab) browser.close({ close_animation: 'slide_left', animation_speed: 400 })
  }
}

export const userIntegration = {
  UserIntegrationWidget,

  createUserIntegrationWidgetTab(title: string, options: UserIntegrationOptions = {}): Panel {
    if (options.isTab === false) return new CrmSignIn(options).panel
    return openTabScreen(new userIntegration.UserIntegrationWidget(title, options), options)
  },
}
