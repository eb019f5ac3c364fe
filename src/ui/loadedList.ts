import { nothing, render, type TemplateResult } from 'lit-html'
import { errors } from '../core/errors.ts'
import { person } from '../core/person.ts'
import { List, type ListConfig } from '../screen/index.ts'
import { localiseText } from './localiseText.ts'
import { stateButton, stateView, stateWord } from './stateView.ts'
import { toast } from './toast.ts'

export interface LoadedListConfig<T extends object> extends Omit<ListConfig<T>, 'store' | 'onPull'> {
  /** Asks for the records after the first `from` ones; undefined when they can't be had. */
  load: (from: number) => Promise<readonly T[] | undefined>
  /** For lists that come in pages: whether there are more records than these. Offers "Load More..." at the end. */
  hasMore?: ((count: number) => boolean) | undefined
  /** The next page comes by itself once the end of the list is in sight. */
  isEndless?: boolean | undefined
  /** Its records are the same for everybody: they stay when another user comes. */
  isPublic?: boolean | undefined
}

/**
 * A list whose records are fetched when somebody first looks at it. It shows that it loads, that there is nothing, or that
 * it failed and can try again; a pull loads it anew. When another user comes, the records go, and the next look asks for
 * theirs.
 *
 *     new LoadedList<Course>({
 *       load: async () => (await keptAnswer('courses', address, readCourses)).value,
 *       row: ({ name, date }) => listRow({ title: name, text: localTime.getDate(date, 'long') }),
 *       emptyText: 'No courses at the moment',
 *       onTap: (course) => openCourse(course),
 *     })
 */
export class LoadedList<T extends object> extends List<T> {
  declare readonly config: LoadedListConfig<T>
  private readonly endEl = document.createElement('div')
  /** Counts the requests: only the answer to the last one is taken. */
  private asked = 0
  /** Somebody looks at the end of the list, or at one that has nothing yet for whoever has come. */
  private readonly endWatch = new IntersectionObserver(([end]) => {
    if (end?.isIntersecting) void this.fetchFrom(this.store.getCount())
  })

  constructor(config: LoadedListConfig<T>) {
    super({ ...config, onPull: (done) => void this.load().then(done) })
    this.endEl.className = 'list-end'
    this.el.append(this.endEl)
    const unfollow = config.isPublic ? undefined : person.follow(() => this.forget())
    this.on('destroy', () => {
      unfollow?.()
      this.endWatch.disconnect()
    })
  }

  /** Loads the records from the first on. Those on show stay until there are others. */
  load(): Promise<void> {
    return this.fetchFrom(0)
  }

  /** Shows records that have come by themselves. */
  take(records: readonly T[]): void {
    this.store.load(records)
    this.offerMore(true)
  }

  /** The user has changed a record: no answer on its way knows of that. */
  changed(record: T): void {
    this.asked++
    this.store.update(record)
  }

  override markRendered(): void {
    super.markRendered()
    this.loadAtFirstLook()
  }

  protected override onShown(): void {
    super.onShown()
    this.loadAtFirstLook()
  }

  private loadAtFirstLook(): void {
    if (this.asked === 0 && this.rendered && this.shown) void this.load()
  }

  /** Nobody may see what was loaded for somebody else, or is on its way to them. */
  private forget(): void {
    if (this.asked === 0) return
    this.asked++
    render(nothing, this.endEl)
    this.setEmptyText(stateView('loading'))
    this.store.load([])
    this.endWatch.observe(this.el)
  }

  private async fetchFrom(from: number): Promise<void> {
    const asked = ++this.asked
    const isRefresh = from === 0 && this.store.getCount() > 0
    this.endWatch.disconnect()
    if (!isRefresh) this.say(stateView('loading'))
    const records = await this.ask(from)
    if (asked !== this.asked || this.destroyed) return
    if (!records && !isRefresh) {
      this.say(stateView('failed', { retry: () => void this.fetchFrom(from) }))
      return
    }
    if (!records) toast.af_notify({ text: stateWord('could not be loaded') })
    else if (from > 0) this.store.add(...records)
    else {
      this.setEmptyText(stateView('empty', { text: this.config.emptyText }))
      this.store.load(records)
    }
    this.offerMore(records?.length !== 0)
  }

  /** In place of the rows, or below them. */
  private say(view: TemplateResult): void {
    if (this.store.getCount() === 0) this.setEmptyText(view)
    else render(view, this.endEl)
  }

  private offerMore(cameSome: boolean): void {
    const count = this.store.getCount()
    const hasMore = cameSome && this.config.hasMore?.(count)
    const text = `${localiseText.getText('list|button|load more', { case: 'title' })}...`
    render(hasMore ? stateButton(text, () => void this.fetchFrom(count)) : nothing, this.endEl)
    if (hasMore && this.config.isEndless) this.endWatch.observe(this.endEl)
  }

  private async ask(from: number): Promise<readonly T[] | undefined> {
    try {
      return await this.config.load(from)
    } catch (error) {
      errors.report(error)
      return undefined
    }
  }
}
