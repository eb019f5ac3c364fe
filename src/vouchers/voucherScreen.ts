import { html, nothing, type TemplateResult } from 'lit-html'
import { isRecord } from '../core/isRecord.ts'
import { own } from '../core/own.ts'
import { jsonOf } from '../core/request.ts'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { Panel } from '../screen/index.ts'
import { shareNames } from '../services/share.ts'
import { dispatch } from '../shell/dispatch.ts'
import { openPage, pageBackground } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import type { Voucher } from './models.ts'
import { askVouchers, type Service } from './service.ts'

/** The list that has opened a screen, and shares the record with it. */
export interface VoucherParent<T> {
  /** Loads the list anew. */
  refresh(): void
  /** Draws the row of a record anew. */
  redraw(record: T): void
  /** The record as the server has it now; undefined when it can't be had. */
  askFor(record: T): Promise<T | undefined>
}

export interface VoucherScreenOptions<T> {
  tab?: Tab | undefined
  /** Patches name the tab by its id alone, in one of these two. */
  tabData?: Pick<Tab, 'tab_id'> | undefined
  tabId?: string | undefined
  /** The screen's id in `widgets`. */
  widgetID?: string | undefined
  parentWidget?: VoucherParent<T> | undefined
}

/** What staff confirm, by a typed or a scanned code. */
interface StaffAction<T> {
  isScanned: boolean
  isDone: (known: T) => boolean
  /** Tells that the server could not be reached. */
  unreached: () => void
}

type ErrorText = readonly [title: string, message: string]

/** One coupon or stamp card: a page over its list, or in place of the list when there is no other. */
export abstract class VoucherScreen<T extends Voucher> {
  readonly title: string
  readonly record: T
  readonly tab: Tab | undefined
  readonly tabId: string
  readonly widgetID: string
  readonly parentWidget: VoucherParent<T> | undefined
  /** The page; before it is opened, and in place of the list, its content alone. */
  panel: Panel
  private readonly content: Panel
  private hasChanged = false

  constructor(title: string, record: T, options: VoucherScreenOptions<T>) {
    const { tab, tabData, tabId = tabData?.tab_id ?? tab?.tab_id ?? '', parentWidget } = options
    this.title = title
    this.record = record
    this.tabId = tabId
    this.tab = tab ?? dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
    this.widgetID = options.widgetID ?? title + record.name
    this.parentWidget = parentWidget
    this.content = new Panel({ cls: 'voucher', scroll: true, bodyStyle: pageBackground(this.tab) })
    this.panel = this.content
    this.draw()
  }

  /** By the code in the server's reply; "generic" stands for all others. */
  abstract errorCodes(): Record<string, ErrorText>
  abstract body(): TemplateResult
  abstract share(): void

  getPanel(): Panel {
    return this.panel
  }

  open(): Panel {
    const { tab, title } = this
    this.panel = openPage({
      tab,
      title,
      layout: 'fit',
      scroll: false,
      items: [this.content],
      onBack: () => this.goBack(),
    })
    dispatch.recycleWidget(this.widgetID, this)
    return this.panel
  }

  /** The way back to the list, which loads anew after a change. Another tab hides the screen without this. */
  goBack(): void {
    this.panel.hide({ type: 'slide', direction: 'right' })
    if (this.hasChanged) this.parentWidget?.refresh()
    this.hasChanged = false
  }

  draw(): void {
    this.content.setContent(this.body())
  }

  showError(code: string): void {
    const texts = this.errorCodes()
    const [title, message] = own(texts, code) ?? texts.generic!
    alerts.alert(title, message)
  }

  /**
   * Has the server do what staff have confirmed. False when it hasn't; then the user has been told. Where an answer is
   * missing, the record on the server tells by `isDone` whether it was done: nothing is done twice.
   */
  protected async ask(
    service: Service,
    fields: Record<string, unknown>,
    action: StaffAction<T>,
  ): Promise<boolean> {
    const { record } = this
    const isDoneThere = async () => {
      const known = record.isInDoubt ? await this.parentWidget?.askFor(record) : undefined
      return known && action.isDone(known)
    }
    const carryOut = async () => {
      if (record.isInDoubt) {
        const isDone = await isDoneThere()
        if (isDone !== false) return isDone ? {} : undefined
      }
      const answer = jsonOf(await askVouchers(service, this.tabId, fields))
      record.isInDoubt = !answer
      return answer || ((await isDoneThere()) ? {} : undefined)
    }
    const answer = await whileMasked(carryOut(), { msg: 'Loading...' })
    if (!answer) {
      // The list must not go on showing what may be wrong.
      this.markChanged()
      action.unreached()
      return false
    }
    const error = isRecord(answer) && answer.error
    const isWrongCode = error === 'invalid_passcode'
    if (error) this.showError(action.isScanned && isWrongCode ? 'invalid_qr' : String(error))
    else record.isInDoubt = false
    if (error && !isWrongCode) void this.catchUp()
    return !error
  }

  /** It was used in another window, say: this screen and the list show it as the server has it now. */
  private async catchUp(): Promise<void> {
    // In place of the list, there is no way back that would load it.
    if (this.panel === this.content) {
      this.parentWidget?.refresh()
      return
    }
    this.markChanged()
    const known = await this.parentWidget?.askFor(this.record)
    if (!known || this.panel.destroyed) return
    Object.assign(this.record, known)
    this.changed()
  }

  /** The record is another: shows it here and in the list. */
  protected changed(): void {
    this.markChanged()
    this.parentWidget?.redraw(this.record)
    this.draw()
  }

  /** The list has to load when this screen closes. */
  protected markChanged(): void {
    this.hasChanged = true
  }

  protected banner(): TemplateResult {
    const { image, name } = this.record
    return html`<div
      class="voucher_banner ${image ? 'voucher_picture' : ''}"
      style=${image ? `background-image: ${cssUrl(image)}` : ''}
    >
      <div class="voucher_head">
        <h1>${ownerHtml(name)}</h1>
        <button class="voucher_share" type="button" aria-label="Share" @click=${() => this.share()}></button>
      </div>
    </div>`
  }
}

/** The owner's markup, where there is some. */
export function ownerText(cls: string, text: string): TemplateResult | typeof nothing {
  return text ? html`<div class=${cls}>${ownerHtml(text)}</div>` : nothing
}

export function shareVoucher(shareMessage: string, image?: string): void {
  shareNames.launchSocialPopup({ shareMessage, fileOrFileArray: image || undefined })
}
