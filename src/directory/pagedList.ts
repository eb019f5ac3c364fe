import { patience } from '../core/request.ts'
import { position } from '../services/position.ts'
import { alerts } from '../ui/alerts.ts'
import { LoadedList, type LoadedListConfig } from '../ui/loadedList.ts'
import { askDirectory, positionKnown } from './service.ts'
import type { DirectoryReply } from './service.ts'

/** Rows that come at once; "Load More..." brings as many again. */
const pageSize = 10

interface PagedListConfig<T extends object> extends Omit<LoadedListConfig<T>, 'load' | 'hasMore'> {
  records: readonly T[]
  /** A pull asks for all records anew; undefined leaves those on show. Only who still looks at the list hears of a failure. */
  renew: (isWatched: () => boolean) => Promise<readonly T[] | undefined>
  /** Hands over records that come by themselves, until the function that it gives is called. */
  follow?: (take: (records: readonly T[]) => void) => () => void
}

/** A list of records that are all there: it shows them page by page, and all at once after a pull. */
export function pagedList<T extends object>({
  records,
  renew,
  follow,
  ...config
}: PagedListConfig<T>): LoadedList<T> {
  let all = records
  let isShown = false
  const list: LoadedList<T> = new LoadedList<T>({
    isPublic: true,
    cls: 'oddevenlist leads-on',
    ...config,
    async load(from) {
      const isPull = isShown && from === 0
      isShown = true
      if (!isPull) return all.slice(from, from + pageSize)
      const renewed = await renew(() => list.isVisible())
      if (renewed) all = renewed
      return renewed ?? list.store.all()
    },
    hasMore: (count) => count < all.length,
  })
  const unfollow = follow?.((records) => {
    const count = list.store.getCount()
    const isPart = count < all.length
    all = records
    // As many as before stay on show.
    list.take(isPart ? records.slice(0, count) : records)
  })
  if (unfollow) list.on('destroy', unfollow)
  return list
}

interface Question {
  query: () => Record<string, unknown>
  isWatched: () => boolean
  /** How long to wait for the phone's position, in ms. */
  positionTime?: number | undefined
}

/** What a pull on a list asks for. The phone is asked where it is, too. */
export async function askAgain({ query, isWatched, positionTime }: Question): Promise<DirectoryReply> {
  await findPhone(positionTime)
  const answer = await askDirectory(query())
  if (answer.kind === 'failed' && isWatched()) alerts.alert('Sorry', 'Can`t get data')
  return answer
}

/** Asks the phone where it is. It may never say so, while its question to the user stands there. */
export async function findPhone(time = patience): Promise<void> {
  position.getLocation()
  await positionKnown(time)
}
