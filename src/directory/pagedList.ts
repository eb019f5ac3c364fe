import { patience } from '../core/request.ts'
import { wait } from '../core/wait.ts'
import { position } from '../services/position.ts'
import { alerts } from '../ui/alerts.ts'
import { LoadedList, type LoadedListConfig } from '../ui/loadedList.ts'
import { askDirectory } from './service.ts'
import type { DirectoryReply } from './service.ts'

/** Rows that come at once; "Load More..." brings as many again. */
const pageSize = 10

interface PagedListConfig<T extends object> extends Omit<LoadedListConfig<T>, 'load' | 'hasMore'> {
  records: readonly T[]
  /** A pull asks for all records anew; undefined leaves those on show. */
  renew: () => Promise<readonly T[] | undefined>
}

/** A list of records that are all there: it shows them page by page, and all at once after a pull. */
export function pagedList<T extends object>({
  records,
  renew,
  ...config
}: PagedListConfig<T>): LoadedList<T> {
  let all = records
  let isShown = false
  const list: LoadedList<T> = new LoadedList<T>({
    cls: 'oddevenlist leads-on',
    ...config,
    async load(from) {
      const isPull = isShown && from === 0
      isShown = true
      if (!isPull) return all.slice(from, from + pageSize)
      const renewed = await renew()
      if (renewed) all = renewed
      return renewed ?? list.store.all()
    },
    hasMore: (count) => count < all.length,
  })
  return list
}

/** What a pull on a list asks for. The phone is asked where it is, too; who doesn't wait for that gives a time in ms. */
export async function askAgain(
  query: () => Record<string, unknown>,
  waitingTime: number | undefined,
): Promise<DirectoryReply> {
  const located = findPhone()
  await (waitingTime === undefined ? located : wait(waitingTime))
  const answer = await askDirectory(query())
  if (answer.kind === 'failed') alerts.alert('Sorry', 'Can`t get data')
  return answer
}

/** Asks the phone where it is. It may never say so, while its question to the user stands there. */
export async function findPhone(): Promise<void> {
  const located = new Promise<void>((resolve) => position.getLocation(resolve, resolve))
  await Promise.race([located, wait(patience)])
}
