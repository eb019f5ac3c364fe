import { initTasks } from '../core/initTasks.ts'
import { recordsIn } from '../core/isRecord.ts'
import { local } from '../core/local.ts'
import type { IntroAuthOptions } from '../core/areas/account.ts'
import { settings } from '../core/settings.ts'
import { state } from '../core/state.ts'
import type { AboutInfo, Tab } from '../core/types.ts'
import { Carousel } from '../screen/carousel.ts'
import { Panel, type Description } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { localiseText } from '../ui/localiseText.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { coveringBackground } from './background.ts'
import { crmIntegrations } from './crm/integrations.ts'
import { openLockPage } from './lockPage.ts'
import { login, type LoginWidget } from './loginWidget.ts'

/** One page of the introduction that the owner has written. */
interface IntroSlide {
  id?: string
  /** HTML. */
  content?: string
  background?: string
  /** The whole slide is dimmed, and its text white. */
  mask?: boolean
}

const SLIDE_TIME = 300

/**
 * Full-screen pages in front of the app or of one tab: the introduction, then the login of a locked tab, the sign-in with
 * the business's own system or the disclaimer. Each is shown once at most; the next check makes a new one.
 */
export class IntroAuth {
  /** Height of the strip with the button at the foot of each slide. */
  readonly SLIDE_MASK_HEIGHT = 95
  lockedTab: Tab | false
  lockedTabPanel: Panel | undefined
  /** The introduction stands in front of the whole app. */
  appLock: boolean
  background: unknown
  showDisclaimer: boolean
  disclaimerContent: string | undefined
  callbacks: (() => void)[]
  /** The business has a customer system of its own, which users sign in with. */
  crmIntegration = crmIntegrations().length > 0
  userLoggedIn = userSession.isLoggedIn()
  content: IntroSlide[]
  carousel: Carousel | false = false
  loginWidget: LoginWidget | false = false

  constructor(options: IntroAuthOptions = {}) {
    this.lockedTab = options.lockedTab || false
    this.lockedTabPanel = options.lockedTabPanel
    this.appLock = options.appLock ?? false
    this.showDisclaimer = options.showDisclaimer ?? false
    this.disclaimerContent = options.disclaimerContent
    this.callbacks = options.callbacks ?? []
    const { login_background, homepage_image } = state.json_AppearanceInfo ?? {}
    this.background = login_background || options.background || homepage_image
    this.content = this.getSlides()
  }

  /** Shows what there is to show. When that is nothing it answers false, and the callbacks run after the start. */
  init(): boolean {
    const isSeen = local.getItem('seenIntroCarousel') === 'true'
    if (this.needsLogin() || this.needsCrmSignIn() || (this.content.length > 0 && !isSeen)) {
      this.renderCarousel()
      return true
    }
    initTasks.runAfter({ ref: 'IntroAuth.init', fn: () => this.runCallbacks() })
    return false
  }

  /** Adds a function that runs when it closes. */
  addCallback(callback: () => void): void {
    this.callbacks.push(callback)
  }

  renderCarousel(): void {
    const carousel = new Carousel({
      // What lies below must not be seen while the lock of the app slides in.
      cls: `introCarousel ${this.appLock && this.needsLogin() ? 'lockOfApp' : ''}`,
      floating: true,
      label: 'Welcome',
      ui: 'light',
      items: this.content.map((slide, position) => this.drawSlide(slide, position)),
    })
    this.carousel = carousel
    if (this.needsLogin()) {
      this.loginWidget = new login.LoginWidget({
        lockedTab: this.lockedTab,
        lockedTabPanel: this.lockedTabPanel,
        appLock: this.appLock,
        background: this.background,
        showDisclaimer: this.showDisclaimer,
        disclaimerFn: () => this.showDisclaimerPanel(),
        loginCallback: () => this.verified(),
        cancelCallback: () => this.close(),
      })
      carousel.add(this.loginWidget.getLoginPanel())
    } else if (this.needsCrmSignIn()) {
      const background = coveringBackground(this.background)
      const page = new Panel({
        cls: 'loginPanelWrapper',
        style: { '--login-background': background },
        layout: 'fit',
      })
      carousel.add(page)
      void this.fillCrmPage(page)
    }
    carousel.el.setAttribute('aria-modal', 'true')
    carousel.show({ type: 'slide', direction: 'left', duration: SLIDE_TIME })
    state.hasIntroLogin = true
    state.introLogin = this
    if (settings.IS_SCREENSHOTS_APP) this.close()
  }

  back(): boolean {
    if (!this.loginWidget || this.appLock) return false
    this.loginWidget.back()
    return true
  }

  next(): void {
    if (this.carousel) this.carousel.next()
  }

  close(): void {
    const { carousel } = this
    if (carousel) carousel.hide({ type: 'fade', duration: SLIDE_TIME, onEnd: () => carousel.destroy() })
    // The state is cleared first: a callback may open the next introduction.
    if (state.introLogin === this) {
      state.hasIntroLogin = false
      state.introLogin = false
    }
    this.runCallbacks()
  }

  showDisclaimerPanel(): void {
    openLockPage({
      cls: 'disclaimerPanel',
      title: 'Disclaimer',
      background: this.background,
      content: ownerHtml(this.disclaimerContent),
      onBack: () => local.keep('disclaimer_accepted', 'true'),
    })
  }

  /** The user is known now, by a login or by the business. */
  verified(): void {
    if (this.appLock) local.keep('seenIntroCarousel', 'true')
    this.close()
  }

  /** Runs the callbacks, also those that are added meanwhile. */
  runCallbacks(): void {
    for (const callback of this.callbacks) callback()
  }

  private needsLogin(): boolean {
    return this.lockedTab !== false && !this.userLoggedIn
  }

  /** The login panel offers it as one of its ways in. */
  private needsCrmSignIn(): boolean {
    return this.crmIntegration && !this.userLoggedIn && !this.needsLogin()
  }

  /** The sign-in is code of its own: most apps never need it. */
  private async fillCrmPage(page: Panel): Promise<void> {
    const screen = await fetchScreen(import('./crm/signIn.ts'))
    if (page.destroyed) return
    page.removeAll()
    if (!screen) {
      const text = localiseText.getText('list|button|try again', { case: 'title' })
      page.add({
        xtype: 'button',
        cls: 'secondaryActionButton',
        text,
        handler: () => void this.fillCrmPage(page),
      })
      return
    }
    const signIn = new screen.CrmSignIn({
      showDisclaimer: this.showDisclaimer,
      disclaimerFn: () => this.showDisclaimerPanel(),
      verificationCallback: () => this.verified(),
    })
    page.add(signIn.panel)
  }

  private getSlides(): IntroSlide[] {
    const { appLock, lockedTab, showDisclaimer, disclaimerContent: content } = this
    const appSlides = appLock ? slidesOf(state.json_AboutInfo) : []
    const slides = appSlides.length > 0 ? appSlides : slidesOf(lockedTab)
    // A login or sign-in has a button for it.
    const isAsked = this.needsLogin() || this.needsCrmSignIn()
    const isLast = showDisclaimer && !isAsked && !(state.main_locked && this.userLoggedIn)
    return isLast ? [...slides, { background: String(this.background ?? ''), content, mask: true }] : slides
  }

  private drawSlide(slide: IntroSlide, position: number): Description {
    const isLast = position === this.content.length - 1 && !this.needsLogin() && !this.needsCrmSignIn()
    const content: Description = {
      cls: `introSlideContent introSlideContent${slide.id ?? 'Disclaimer'}`,
      bodyCls: 'rawContent',
      scroll: true,
      content: ownerHtml(slide.content),
    }
    const dockedItems = [this.slideFoot(isLast)]
    return {
      cls: 'introCarouselContent',
      style: { background: coveringBackground(slide.background) },
      layout: 'fit',
      ...(slide.mask
        ? { items: [{ cls: 'slideWrapperMask', layout: 'fit', items: [content], dockedItems }] }
        : { items: [content], dockedItems }),
    }
  }

  /** The strip at the foot of a slide, with the way on or out. */
  slideFoot(isLast: boolean): Description {
    const finish = () => {
      local.keep('seenIntroCarousel', 'true')
      if (this.showDisclaimer) local.keep('disclaimer_accepted', 'true')
      this.close()
    }
    return {
      cls: 'introSlideMask',
      dock: 'bottom',
      height: this.SLIDE_MASK_HEIGHT,
      items: [
        {
          xtype: 'button',
          cls: 'button submitButton white',
          text: isLast ? 'Get Started' : 'Next',
          handler: () => (isLast ? finish() : this.next()),
        },
      ],
    }
  }
}

export const intro = { IntroAuth }

function slidesOf(holder: AboutInfo | Tab | false | null | undefined): IntroSlide[] {
  const slides = holder && holder.intro_auth_content
  // The builder stores a text of digits as a number.
  return recordsIn<IntroSlide>(slides).map((slide) => ({ ...slide, content: String(slide.content ?? '') }))
}
