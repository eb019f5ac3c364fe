import type { TemplateResult } from 'lit-html'
import { state } from '../../core/state.ts'
import { Panel, type Item } from '../../screen/index.ts'
import { Analytics } from '../../services/analytics.ts'
import { contentHooks } from '../../shell/contentActions.ts'
import { listRow } from '../../ui/listRow.ts'
import { LoadedList } from '../../ui/loadedList.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { stateView } from '../../ui/stateView.ts'
import { openCategory } from '../categories.ts'
import { singleList } from '../directoryData.ts'
import { keptList } from '../directoryStore.ts'
import { distances } from '../distances.ts'
import { listingContent, starButton } from '../listingPage.ts'
import { listingList, mapButton } from '../listings.ts'
import { plainText } from '../plainText.ts'
import type { DirectorySkin } from '../skin.ts'
import type { DirectoryListing, DirectoryTabEntry, Id } from '../types.ts'
import { listingExtras } from './extras.ts'
import { latestEntriesOf, renewTabs, rootRows, type RootRow } from './rootRows.ts'
import { directoryMap } from '../maps/directoryMap.ts'

/** For so long after the start of the app, in ms, what it has fetched is new enough. */
const newAtStart = 60_000

/**
 * The first screen of a list tab, on a card or a page. It shows the entries of the tab; where there is only one, what that
 * holds: categories, listings, or the page of a single listing.
 */
export class ListRoot {
  /** The one that was shown last. */
  static last: ListRoot | undefined

  readonly panel = new Panel({ cls: 'directory_root' })
  /** What belongs into the title bar, once it is known. */
  readonly action = new Panel({ layout: 'hbox' })
  private readonly tabId: Id
  private readonly skin: DirectorySkin
  private readonly onKnown: (title: string) => void
  private isBusy = false
  private isFilled = false
  /** The only listing, when that is all there is. */
  private listing: DirectoryListing | undefined
  /** The category whose listings it shows. */
  private listId: Id | undefined

  /** `onKnown` is told the title of what stands there in place of a list of rows. */
  constructor(tabId: Id, skin: DirectorySkin, onKnown: (title: string) => void) {
    this.tabId = tabId
    this.skin = skin
    this.onKnown = onKnown
  }

  /** Called each time it is shown. What could not be had before is asked for again. */
  comeOnShow(): void {
    ListRoot.last = this
    if (this.isFilled) this.reportView()
    else void this.fill()
    void this.renew()
  }

  /** What was open in the morning may have closed by now. What the start has just fetched is new enough. */
  async renew(): Promise<void> {
    const isNew = Date.now() - performance.timeOrigin < newAtStart
    if (this.listId === undefined || isNew || state.directory_cacheResults) return
    await distances.renewList(this.listId)
    // Lists have followed. The page of an only listing stays as long as that is the only one.
    const kept = keptList(this.listId)?.items as DirectoryListing[] | undefined
    const isSame = kept?.length === 1 && String(kept[0]?.location_id) === String(this.listing?.location_id)
    if (!this.listing || isSame || this.panel.destroyed) return
    this.listing = undefined
    this.panel.removeCls('directoryDetailPanel x-light')
    this.action.removeAll()
    await this.fill()
  }

  private async fill(): Promise<void> {
    const [only, ...others] = latestEntriesOf(this.tabId)
    if (!only || others.length > 0) {
      this.show(this.rowList())
      return
    }
    if (this.isBusy) return
    this.isBusy = true
    await this.fillWith(only)
    this.isBusy = false
  }

  private async fillWith({ id, name }: DirectoryTabEntry): Promise<void> {
    let list = keptList(id)
    if (!list?.items) {
      this.say(stateView('loading'))
      list = await singleList(String(id))
      if (this.panel.destroyed) return
    }
    if (!list?.items) this.say(stateView('failed', { retry: () => void this.fill() }))
    else if (list.type === 'simple' && list.items.length > 0) this.show(this.rowList())
    else this.showListings(list.items, id, name)
  }

  private showListings(listings: readonly DirectoryListing[], id: Id, title: string): void {
    this.listId = id
    const [first] = listings
    if (first && listings.length === 1) {
      this.listing = first
      const options = { listing: first, parentId: id, isOnly: true, onKnown: this.onKnown }
      this.action.add(starButton(this.skin, options))
      // The owner writes it for a white page, whatever the app's colours.
      this.panel.addCls('directoryDetailPanel x-light')
      this.show(listingContent(this.skin, options))
      this.onKnown(plainText(first.location_name))
      this.reportView()
      return
    }
    const list = listingList(this.skin, { listings, id })
    this.action.add(mapButton(list, title, id))
    this.show(list)
    this.onKnown(plainText(title))
  }

  private show(content: Item): void {
    this.isFilled = true
    this.panel.removeAll()
    this.panel.add(content)
  }

  private say(content: TemplateResult): void {
    this.panel.removeAll()
    this.panel.add({ xtype: 'component', content })
  }

  private reportView(): void {
    if (!this.listing) return
    // Meanwhile the user may have looked at another one.
    directoryMap.current = this.listing
    listingExtras.pageShown(this.listing, this.panel)
  }

  /** A pull fetches the tabs of the app anew: their entries may be others. */
  private rowList(): LoadedList<RootRow> {
    let isShown = false
    const list: LoadedList<RootRow> = new LoadedList<RootRow>({
      isPublic: true,
      cls: 'oddevenlist leads-on',
      load: async () => {
        if (isShown) await renewTabs()
        isShown = true
        return rootRows(this.tabId) ?? list.store.all()
      },
      row: ({ name, icon }) =>
        listRow({
          cls: 'directory_item',
          title: plainText(name),
          icon: icon ? ownerHtml(icon) : undefined,
        }),
      onTap: (row) => this.open(row),
    })
    return list
  }

  private open({ id, name, type, parent_id, isCategory }: RootRow): void {
    Analytics.trackDirectoryCategoryView(name, id, parent_id)
    if (type === 'standardTabLink') contentHooks.changetotab(id, isCategory ? undefined : name)
    else void openCategory(this.skin, { id, title: name })
  }
}
