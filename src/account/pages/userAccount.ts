import { userAddresses } from '../../addresses/index.ts'
import { local } from '../../core/local.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { SegmentedButton } from '../../screen/choiceFields.ts'
import { Panel, type PanelConfig } from '../../screen/index.ts'
import { userSession } from '../../services/session.ts'
import { userProfile } from '../../services/userProfile.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../../shell/tabScreen.ts'
import { localiseText } from '../../ui/localiseText.ts'
import './account.css'
import { accountDetails, type UserDetailWidget } from './detailsForm.ts'
import { historyPage } from './history.ts'
import { hasOrderLoyalty, loyaltyPage } from './loyalty.ts'

/** The pages of the account tab, by the numbers under which other code asks for them. */
const [DETAILS, HISTORY, LOYALTY] = [0, 1, 2]

const text = localiseText.from('tab-account-nav|button', { case: 'title' })

/** The user's own tab: details, past orders and what has been earned. */
export class UserAccount extends TabScreen {
  /** The page shown last. */
  buttonSelected: number | null = null
  private readonly pages = new Panel({ cls: 'account_panel', layout: 'card' })
  private readonly bar = new Panel({ cls: 'account_segmented_button_bar', dock: 'top' })
  private pageButtons: SegmentedButton | undefined
  private pageCount = 0
  private details: UserDetailWidget | undefined
  /** For whom the pages were built; null for a visitor. */
  private userId: string | number | null = null

  constructor(title: string, options: TabScreenOptions = {}) {
    super('account', 'UserAccount', title, options)
    state.cachedButtonSelected = null
  }

  override body(): Panel {
    return this.pages
  }

  override panelConfig(): PanelConfig {
    return {
      cls: 'rounded_buttons',
      dockedItems: [this.bar],
      // The page on show learns that the user has left.
      listeners: { hide: () => void this.pages.activeItem?.hide() },
    }
  }

  override onShow(): void {
    this.showPages()
  }

  /** Opens the page shown last. Another user gets new pages; a reset shows what has become known of this one. */
  showPages(isReset = false): void {
    // Nobody has looked at it yet.
    if (isReset && !this.details) return
    const userId = userSession.getUserId()
    const isOther = userId !== this.userId
    if (!this.details || isOther) this.build()
    else if (isReset) this.details.load()
    this.userId = userId
    this.drawBar()
    // Who reads one of the pages stays there.
    if (!isReset || (isOther && this.panel.isVisible())) this.openLast()
  }

  openLast(): void {
    this.switchToPage(state.cachedButtonSelected ?? HISTORY)
  }

  /**
   * Shows a page, by its number. Users whose details are not complete come to these first; those whom the cart sends also where
   * the owner does not offer them, for there is no other way to order.
   */
  switchToPage(page = HISTORY): void {
    const offered = this.offered()
    const isFromCart = Number(state.returnToCartUntil) > Date.now()
    const isAsked = (isFromCart || offered.includes(DETAILS)) && !isProfileComplete()
    this.show(isAsked ? DETAILS : offered.includes(page) ? page : (offered[0] ?? page))
  }

  logOut(): void {
    userProfile.forget()
    this.showPages(true)
  }

  private show(page: number): void {
    this.buttonSelected = state.cachedButtonSelected = page
    this.pages.setActiveItem(page)
    this.pageButtons?.setValue(page)
  }

  private build(): void {
    this.pages.removeAll()
    this.details = new accountDetails.UserDetailWidget(this.tab)
    account.loyaltyPanel = loyaltyPage()
    const pages = [this.details.panel, historyPage(this.tab), account.loyaltyPanel]
    for (const page of pages) this.pages.add(page)
  }

  /** One button for each page. What the user earns may add one. */
  private drawBar(): void {
    const names = ['details', 'history', 'loyalty']
    const options = this.offered().map((page) => ({ value: page, text: text(names[page] ?? '') }))
    if (this.pageButtons && options.length === this.pageCount) return
    this.pageCount = options.length
    this.pageButtons = new SegmentedButton({ name: 'account_page', options, value: this.buttonSelected })
    this.pageButtons.addCls('account_segmented_button_container')
    this.bar.removeAll()
    this.bar.add(this.pageButtons.on('change', (_: unknown, page: number) => this.show(page)))
  }

  private offered(): number[] {
    const isOn = (setting: unknown) => (setting ?? '') === '' || Number(setting) === 1
    const { account_details, account_history, account_loyalty }: Partial<Tab> = this.tab ?? {}
    const hasLoyalty = state.loyalty_is_in_app || hasOrderLoyalty()
    return [
      ...(isOn(account_details) ? [DETAILS] : []),
      ...(isOn(account_history) ? [HISTORY] : []),
      ...(isOn(account_loyalty) && hasLoyalty ? [LOYALTY] : []),
    ]
  }
}

/** The screens of all account tabs: an app may have several. */
export const accountScreens = new Set<UserAccount>()

/** The account tab. */
export const account = {
  UserAccount,
  /** The one built last. */
  opened: undefined as UserAccount | undefined,
  /** Its page with what the user has earned. */
  loyaltyPanel: undefined as Panel | undefined,

  open(title: string, options: TabScreenOptions = {}): Panel {
    const screen = (account.opened = new account.UserAccount(title, options))
    accountScreens.add(screen)
    return openTabScreen(screen, options).on('destroy', () => accountScreens.delete(screen))
  },
}

/** Whether an order could be sent with what is known of the user. */
function isProfileComplete(): boolean {
  const isKnown = ['user_fullname', 'user_email', 'user_phone'].every((key) => local.getItem(key))
  return isKnown && userSession.isLoggedIn() && userAddresses.getPrimaryDeliveryAddress() !== null
}
