import { exclusively } from '../core/exclusively.ts'
import { local } from '../core/local.ts'
import { encodeForm, jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { storedJson } from '../core/storedJson.ts'
import { AttributesItem } from './attributesItem.ts'
import { QueueItem, QueueItemBatch, storedOptions, type QueueItemOptions } from './queueItem.ts'

/** The largest request that may outlive the page. Browsers allow 64 KB for all such requests together. */
const KEEPALIVE_LIMIT = 30_000
const LONGEST_TIMER = 2 ** 31 - 1

/**
 * Reports that may wait: stored, sent in batches, and again when they fail. One that is under way when the page closes can
 * be lost. What a user orders, redeems or enters is kept by its own feature until the answer is there.
 */
export class Queue {
  /** Key of the queue in the local store; false while it lives in memory only. */
  key: string | false = false
  items: QueueItem[] = []
  timer: ReturnType<typeof setTimeout> | undefined

  constructor({ queue_reference = 'requests' }: { queue_reference?: string | false } = {}) {
    if (queue_reference) this.keepAs(queue_reference)
  }

  push(options: Partial<QueueItemOptions>): void {
    this.pushQueueItem(new requestQueue.QueueItem(options))
  }

  pushQueueItem(item: QueueItem): void {
    this.items.push(item)
    this.process()
  }

  /** Sends what is due and sets the timer for the rest. */
  process(): void {
    for (const job of this.fetchJobs()) void this.processJob(job)
    this.writeQueue()
    clearTimeout(this.timer)
    const wait = this.fetchNextRunTimeMillisecondsDifference()
    if (wait !== undefined) this.timer = setTimeout(() => this.process(), Math.min(wait, LONGEST_TIMER))
  }

  async processJob(job: QueueItem): Promise<void> {
    const data = job.getData()
    // A request under way when the page ends is no longer in the store: let it finish.
    const keepalive = encodeForm(data).length < KEEPALIVE_LIMIT
    const method = job.getMethod().toUpperCase() as 'GET' | 'POST'
    const content = method === 'GET' ? { query: data } : { form: data }
    const reply = await request(job.getUrl() || '', { method, keepalive, ...content })
    const text = reply.ended === 'answer' ? reply.text : undefined
    const value = job.getDataType() === 'json' ? jsonOf(reply) : text
    if (value === undefined) job.errorFn(reply)
    else job.successFn(value)
    if (value !== undefined && job.statusCheckFn(value)) return
    job.addRetryToQueue(this)
    this.process()
  }

  /** Takes the due items out: single ones first, then one batch for each group. */
  fetchJobs(): QueueItem[] {
    const now = Date.now()
    const jobs: QueueItem[] = []
    const waiting: QueueItem[] = []
    const groups = new Map<string, QueueItem[]>()
    for (const item of this.items) {
      const group = item.getGroup()
      const companions = group === false ? undefined : groups.get(group)
      // An item behind a due one of its group goes along, due or not.
      if (companions) companions.push(item)
      else if (item.getNextRunTime() > now) waiting.push(item)
      else if (group === false) jobs.push(item)
      else groups.set(group, [item])
    }
    this.items = waiting
    for (const queue_items of groups.values()) jobs.push(new requestQueue.QueueItemBatch({ queue_items }))
    return jobs
  }

  fetchNextRunTime(): number | undefined {
    if (this.items.length === 0) return undefined
    return Math.min(...this.items.map((item) => item.getNextRunTime()))
  }

  fetchNextRunTimeMillisecondsDifference(): number | undefined {
    const time = this.fetchNextRunTime()
    return time === undefined ? undefined : time - Date.now()
  }

  /** How many items of the group wait; those under way don't count. */
  groupCount(group: string): number {
    return this.items.filter((item) => item.getGroup() === group).length
  }

  readQueue(key = this.key): QueueItem[] {
    const stored = key && storedJson(key)
    return Array.isArray(stored) ? stored.flatMap(rebuild) : []
  }

  writeQueue(): void {
    if (this.key) local.keep(this.key, JSON.stringify(this.items))
  }

  /** Gives the queue a place in the store, and takes over what an earlier run has left there. */
  keepAs(queue_reference: string): void {
    this.key = `ajaxQueue_${queue_reference}`
    this.items.unshift(...this.readQueue())
    if (this.items.length > 0) this.process()
  }

  /** Takes over the stored queue of a tab that has ended. */
  adopt(queue_reference: string): void {
    const key = `ajaxQueue_${queue_reference}`
    const items = this.readQueue(key)
    if (items.length === 0) return
    local.removeItem(key)
    this.items.push(...items)
    this.process()
  }

  clearQueue(): void {
    this.items = []
    this.writeQueue()
  }
}

/** The app's one queue, from the initialisation on. */
export const queue = { ajaxQueue: undefined as Queue | undefined }

const waiting: ((ajaxQueue: Queue) => void)[] = []

export const requestQueue = {
  Queue,
  QueueItem,
  QueueItemBatch,
  AttributesItem,

  /**
   * Opens the app's queue. Tabs of one browser share the local store: each has a stored queue of its own and takes over
   * those of tabs that have ended, so that nothing is overwritten or sent twice.
   */
  start(): void {
    const ajaxQueue = new requestQueue.Queue({ queue_reference: false })
    queue.ajaxQueue = ajaxQueue
    for (const reference of ['requests', 'requests2', 'requests3', 'requests4', 'requests5', 'requests6']) {
      void exclusively(`${settings.appcode}_${reference}`, () => {
        if (ajaxQueue.key) return ajaxQueue.adopt(reference)
        ajaxQueue.keepAs(reference)
        for (const use of waiting.splice(0)) use(ajaxQueue)
        // The lock is held until the page ends.
        return new Promise<void>(() => {})
      })
    }
  },

  /** For a page that is about to end, with its app's store emptied: what is reported until then must not come into it. */
  stopStoring(): void {
    if (queue.ajaxQueue) queue.ajaxQueue.key = false
  },

  /** Uses the queue once it holds what earlier runs have left. */
  whenOpen(use: (ajaxQueue: Queue) => void): void {
    if (queue.ajaxQueue?.key) use(queue.ajaxQueue)
    else waiting.push(use)
  },
}

/** A stored item as an item again; nothing when its kind is unknown. */
function rebuild(stored: unknown): QueueItem[] {
  if (!stored || typeof stored !== 'object') return []
  const options = storedOptions(stored as Record<string, unknown>)
  switch (options.item_class ?? 'QueueItem') {
    case 'QueueItem':
      return [new requestQueue.QueueItem(options)]
    case 'AttributesItem':
      return [new requestQueue.AttributesItem(options)]
    default:
      return []
  }
}
