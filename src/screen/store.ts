/** The record at a position has changed inside, some have been added at the end, or all may be others. */
export type StoreChange = { updated: number } | 'added' | 'all'

/**
 * An ordered list of records that lists show. The records are the given objects themselves, with all their keys: whoever
 * shares them sees the same.
 */
export class Store<T extends object = Record<string, unknown>> {
  private records: T[]
  private readonly followers = new Set<(change: StoreChange) => void>()

  constructor(records: readonly T[] = []) {
    this.records = [...records]
  }

  getCount(): number {
    return this.records.length
  }

  getAt(position: number): T | undefined {
    return this.records[position]
  }

  indexOf(record: T): number {
    return this.records.indexOf(record)
  }

  each(visit: (record: T, position: number) => void): void {
    this.records.forEach((record, position) => visit(record, position))
  }

  all(): readonly T[] {
    return this.records
  }

  /** Position of the first record with that value, or -1. */
  find<K extends keyof T>(field: K, value: T[K]): number {
    return this.records.findIndex((record) => record[field] === value)
  }

  add(...records: T[]): void {
    this.records = [...this.records, ...records]
    this.tell('added')
  }

  /** Draws the row of a record anew, after a change inside the record. The row keeps its place. */
  update(record: T): void {
    const position = this.records.indexOf(record)
    if (position >= 0) this.tell({ updated: position })
  }

  remove(record: T): void {
    if (this.records.includes(record)) this.load(this.records.filter((one) => one !== record))
  }

  removeAt(position: number): void {
    const record = this.records[position]
    if (record) this.remove(record)
  }

  /** Replaces all records. */
  load(records: readonly T[]): void {
    this.records = [...records]
    this.tell('all')
  }

  /** Told after every change, until the returned function is called. */
  follow(follower: (change: StoreChange) => void): () => void {
    this.followers.add(follower)
    return () => this.followers.delete(follower)
  }

  private tell(change: StoreChange): void {
    for (const follower of this.followers) follower(change)
  }
}
