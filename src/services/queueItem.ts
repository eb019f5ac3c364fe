import { own } from '../core/own.ts'
import type { Reply } from '../core/request.ts'
import type { Queue } from './queue.ts'

type Callback = (answer: unknown) => void
type NamedCallback = (item: QueueItem, answer: unknown) => void

/** What a queue item can be given; `defaults` below holds the rest. */
export interface QueueItemOptions {
  /** The kind that a stored item is rebuilt as. */
  item_class: string
  method: string
  url: string | false
  data: Record<string, unknown>
  /** Fields that a batch sends once for all its items. */
  shared_properties: string[]
  dataType: string
  /** A function that is called with the reply; it is lost when the page ends. */
  success: Callback | false
  /** A name in `namedCallbacks`: unlike a function, it outlives the page. */
  success_static: string | false
  error: Callback | false
  error_static: string | false
  datetime: Date
  /** The group, whose items go out together; true makes the URL the group. */
  group: string | boolean
  /** Time until the item is first due, in ms. */
  delay: number
  backoff_delay: number
  retry: boolean
  /** Failures so far. */
  retry_attempts: number
  /** An item is sent at most twice more than this. */
  retry_limit: number
  /** When an item from the store is due, in ms since 1970. */
  next_run_time: number
  status_check: string
}

const LONGEST_BACKOFF = 24 * 3600 * 1000
const SHORTEST_BACKOFF = 500

/** The options that are stored, in this order. */
const defaults = {
  item_class: 'QueueItem',
  method: 'POST',
  url: false as string | false,
  data: {} as Record<string, unknown>,
  shared_properties: [] as string[],
  dataType: 'json',
  success: false as Callback | false,
  success_static: false as string | false,
  error: false as Callback | false,
  error_static: false as string | false,
  delay: 0,
  backoff_delay: 500,
  group: false as string | boolean,
  retry: true,
  retry_attempts: 0,
  retry_limit: 100,
  status_check: 'reply_is_object',
}

const statusChecks: Record<string, (reply: unknown) => boolean> = {
  reply_is_object: (reply) => typeof reply === 'object',
}

/** Functions that items name in `success_static` and `error_static`, so that they are called after a restart too. */
const namedCallbacks: Record<string, NamedCallback> = {}

/** One request that waits to be sent. */
export class QueueItem {
  readonly options: typeof defaults
  readonly datetime: Date
  nextRunTime: number

  constructor(options: Partial<QueueItemOptions> = {}) {
    const { datetime = new Date(), next_run_time, ...rest } = options
    this.options = { ...defaults, ...rest }
    this.datetime = datetime
    this.nextRunTime = next_run_time ?? datetime.getTime() + this.options.delay
  }

  getNextRunTime(): number {
    return this.nextRunTime
  }

  getMethod(): string {
    return this.options.method
  }

  getUrl(): string | false {
    return this.options.url
  }

  getDataType(): string {
    return this.options.dataType
  }

  getGroup(): string | false {
    const { group, url } = this.options
    return group === true ? url : group
  }

  /** The fields of this item alone, with the moment it was made. */
  getData(): Record<string, unknown> {
    const data: Record<string, unknown> = { ...this.options.data }
    if (this.getGroup() !== false) for (const name of this.options.shared_properties) delete data[name]
    return { ...data, datetime: Math.floor(this.datetime.getTime() / 1000) }
  }

  /** The fields that a batch sends once. */
  getSharedData(): Record<string, unknown> {
    const { data, shared_properties } = this.options
    if (this.getGroup() === false) return {}
    return Object.fromEntries(
      shared_properties.filter((name) => Object.hasOwn(data, name)).map((name) => [name, data[name]]),
    )
  }

  getBackoffDelay(): number {
    const delay = 2 ** this.options.retry_attempts * this.options.backoff_delay
    return Math.min(Math.max(delay, SHORTEST_BACKOFF), LONGEST_BACKOFF)
  }

  failure(): void {
    this.options.retry_attempts++
    // The item goes back into the queue this once, for the last time.
    if (this.options.retry_attempts > this.options.retry_limit) this.options.retry = false
    this.nextRunTime = Date.now() + this.getBackoffDelay()
  }

  addRetryToQueue(queue: Queue): Queue {
    if (!this.options.retry) return queue
    this.failure()
    queue.items.push(this)
    return queue
  }

  successFn(reply: unknown): void {
    this.call(this.options.success, this.options.success_static, reply)
  }

  errorFn(error: Reply): void {
    this.call(this.options.error, this.options.error_static, error)
  }

  statusCheckFn(reply: unknown): boolean {
    const check = own(statusChecks, this.options.status_check) ?? statusChecks[defaults.status_check]
    return check?.(reply) ?? false
  }

  /** The stored form. Callback functions drop out of it. */
  toJSON(): Record<string, unknown> {
    return {
      ...Object.fromEntries(Object.keys(defaults).map((name) => [`_${name}`, this.options[name as 'url']])),
      _nextRunTime: this.nextRunTime,
      _datetime: this.datetime.toISOString(),
    }
  }

  private call(callback: Callback | false, name: string | false, answer: unknown): void {
    if (callback) callback(answer)
    else if (name) own(namedCallbacks, name)?.(this, answer)
  }
}

/** Items of one group, sent as one request: a list of their own fields, and once the fields that they share. */
export class QueueItemBatch extends QueueItem {
  readonly queue_items: QueueItem[]

  constructor({ queue_items }: { queue_items: QueueItem[] }) {
    super()
    this.queue_items = queue_items
    this.setup()
  }

  setup(): void {
    const entries: Record<string, unknown>[] = []
    this.options.data = { data_array: entries }
    for (const item of this.queue_items) {
      this.options.method = item.getMethod()
      this.options.url = item.getUrl()
      this.options.dataType = item.getDataType()
      entries.push(item.getData())
      Object.assign(this.options.data, item.getSharedData())
    }
  }

  override getData(): Record<string, unknown> {
    return this.options.data
  }

  /** Each item counts its own failures. */
  override addRetryToQueue(queue: Queue): Queue {
    for (const item of this.queue_items) item.addRetryToQueue(queue)
    return queue
  }
}

/** The options of an item in its stored form. Members that are missing or of the wrong kind take their defaults. */
export function storedOptions(stored: Record<string, unknown>): Partial<QueueItemOptions> {
  const options: Record<string, unknown> = {}
  for (const [name, usual] of Object.entries(defaults)) {
    const value = stored[`_${name}`]
    if (kindOf(value) === kindOf(usual) || (usual === false && typeof value === 'string'))
      options[name] = value
  }
  const datetime = new Date(String(stored._datetime))
  if (!Number.isNaN(datetime.getTime())) options.datetime = datetime
  if (typeof stored._nextRunTime === 'number') options.next_run_time = stored._nextRunTime
  // Functions are never stored.
  return { ...options, success: false, error: false, delay: 0 }
}

function kindOf(value: unknown): string {
  if (value === null) return 'null'
  return Array.isArray(value) ? 'list' : typeof value
}
