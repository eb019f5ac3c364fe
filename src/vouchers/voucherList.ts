import { html, nothing, type TemplateResult } from 'lit-html'
import { followReturn } from '../core/followReturn.ts'
import { isRecord } from '../core/isRecord.ts'
import { person } from '../core/person.ts'
import { jsonOf } from '../core/request.ts'
import type { Tab } from '../core/types.ts'
import { Panel, type Item, type PanelConfig } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import { TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { alerts } from '../ui/alerts.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { LoadedList } from '../ui/loadedList.ts'
import { localTime } from '../ui/localTime.ts'
import type { Voucher } from './models.ts'
import { askVouchers, type Service } from './service.ts'
import type { VoucherParent, VoucherScreen, VoucherScreenOptions } from './voucherScreen.ts'

export interface VoucherListOptions extends Omit<TabScreenOptions, 'tab'> {
  tabData: Tab
}

/** In what the lists of coupons and of stamp cards differ. */
export interface VoucherKind<T extends Voucher> {
  tabType: string
  /** Ends the id of the list. */
  word: string
  cls: string
  service: Service
  /** Where the reply has the records. */
  member: string
  emptyText: string
  /** What the user hears of a failure. The server may have sent a text with it. */
  errorText: (sent: unknown) => string
  read: (given: Record<string, unknown>) => T
  row: (record: T) => TemplateResult
  track: (record: T) => void
  /** Opens a record over the list. */
  open: (title: string, record: T, options: VoucherScreenOptions<T>) => void
  /** Builds its screen for the place of the list. */
  build: (title: string, record: T, options: VoucherScreenOptions<T>) => VoucherScreen<T>
}

/** The coupons or stamp cards of a tab. One that is alone shows its own screen right away. */
export class VoucherList<T extends Voucher> extends TabScreen implements VoucherParent<T> {
  readonly tabId: string
  declare readonly tab: Tab
  private readonly kind: VoucherKind<T>
  private readonly list: LoadedList<T>
  private readonly content: Panel
  /** The screen in place of the list. */
  private single: Panel | undefined
  /** The day that the records are of. */
  private day: string | undefined
  /** The list loads because of a new day: a user who hasn't asked for it hears of no lost connection. */
  private isUnasked = false

  constructor(kind: VoucherKind<T>, title: string, { tabData, ...options }: VoucherListOptions) {
    super(kind.tabType, kind.word, title, { ...options, tab: tabData })
    this.tabId = tabData.tab_id
    this.kind = kind
    this.list = new LoadedList<T>({
      cls: 'vouchers',
      scroll: true,
      load: () => this.load(),
      row: kind.row,
      emptyText: kind.emptyText,
      onTap: (record) => {
        kind.track(record)
        kind.open(title, record, this.optionsFor(record))
      },
    })
    this.list.store.follow((change) => {
      if (change === 'all') this.arrange()
    })
    this.content = new Panel({ layout: 'fit', items: [this.list] })
    // A phone that was asleep overnight shows the tab without a switch to it, and may find its connection later.
    const stop = followReturn(() => {
      if (navigator.onLine && this.content.isVisible()) this.onShow()
    })
    this.content.on('destroy', stop)
  }

  override body(): Item {
    return this.content
  }

  override panelConfig(): PanelConfig {
    return { cls: this.kind.cls, bodyStyle: pageBackground(undefined) }
  }

  override onShow(): void {
    // A card without a list has no way back that would load it.
    const isInDoubt = this.single && this.list.store.all().some(({ isInDoubt }) => isInDoubt)
    // Many coupons end at midnight, and others begin.
    const isOld = this.day !== undefined && this.day !== new Date().toDateString()
    this.isUnasked = isOld && !isInDoubt
    if (isInDoubt || isOld) void this.list.load()
  }

  refresh(): void {
    if (this.content.destroyed) return
    // The single card has closed itself.
    if (this.single) this.list.store.load([])
    void this.list.load()
  }

  redraw(record: T): void {
    if (this.list.store.all().includes(record)) this.list.changed(record)
    // The list has loaded under the hands of the staff.
    else this.refresh()
  }

  showSingle(record: T): void {
    this.kind.track(record)
    this.single = this.kind.build(this.title, record, this.optionsFor(record)).getPanel()
    this.content.add(this.single)
  }

  private arrange(): void {
    const [record, another] = this.list.store.all()
    const isSingle = record !== undefined && !another
    this.single?.destroy()
    this.single = undefined
    this.list.setHidden(isSingle)
    if (isSingle) this.showSingle(record)
  }

  private optionsFor({ id, name }: T): VoucherScreenOptions<T> {
    // Some say all with their picture. With the id of this list, their screen would take its place.
    return { tab: this.tab, widgetID: this.widgetID + (name || id), parentWidget: this }
  }

  async askFor({ id }: T): Promise<T | undefined> {
    const { records } = await this.ask()
    return records?.find((record) => record.id === id)
  }

  private async load(): Promise<readonly T[] | undefined> {
    const day = new Date().toDateString()
    const { isUnasked } = this
    this.isUnasked = false
    const answer = await person.ifStillHere(this.ask())
    if (!answer) return undefined
    const { records, message } = answer
    if (records) {
      this.day = day
      return records
    }
    if ((message || !isUnasked) && this.content.isVisible())
      alerts.alert('Error', this.kind.errorText(message))
    // After a failed refresh the rows stay.
    const shown = this.list.store.all()
    return shown.length > 0 ? shown : undefined
  }

  /** The records of the server, or what it says when it has none to give. */
  private async ask(): Promise<{ records?: readonly T[]; message?: unknown }> {
    const { member, read, service } = this.kind
    const reply = jsonOf(await askVouchers(service, this.tabId, { limit: 25 }, { _dc: Date.now() }))
    const { error, message, [member]: records } = isRecord(reply) ? reply : {}
    if (!error && Array.isArray(records)) return { records: records.filter(isRecord).map(read) }
    return { message: error && message }
  }
}

interface RowParts {
  title: TemplateResult | typeof nothing
  /** At the end of the last line. */
  note: string | false
}

/** A picture with the title above and the dates below it, or only these two lines. */
export function voucherRow({ image, expiryDate }: Voucher, { title, note }: RowParts): TemplateResult {
  return html`<div
    class="voucher_row ${image ? 'voucher_picture' : ''}"
    style=${image ? `background-image: ${cssUrl(image)}` : ''}
  >
    ${title}
    ${
      image || expiryDate || note
        ? html`<div class="voucher_row_info">
            <span>${expiryDate ? expiryText(expiryDate) : nothing}</span>
            ${note ? html`<b>${note}</b>` : nothing}
          </div>`
        : nothing
    }
  </div>`
}

/** Names the app's time zone to users who are in another. */
function expiryText(date: Date): string {
  const zone = localTime.isAppLocal() ? '' : ` - ${localTime.timezoneString({ include_offset: true })}`
  return `Expires ${localTime.getTimeByCountry(date, 'DD/MM/YY')}${zone}`
}
