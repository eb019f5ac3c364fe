import { whileBlocked } from '../core/blocked.ts'
import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'
import { Analytics } from '../services/analytics.ts'
import { listRow } from '../ui/listRow.ts'
import type { LoadedList } from '../ui/loadedList.ts'
import { mask } from '../ui/mask.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { keepAnswer, keepWhenIdle, keptList, tellNothingCame } from './directoryStore.ts'
import { openDirectoryPage } from './listingPage.ts'
import { openListings } from './listings.ts'
import { askAgain, pagedList } from './pagedList.ts'
import { plainText } from './plainText.ts'
import { askDirectory, here, isPositionAwaited, positionKnown } from './service.ts'
import type { DirectorySkin } from './skin.ts'
import type { DirectoryCategory, Id } from './types.ts'

interface Category {
  id: Id
  title: string
}

interface OpenCategoryOptions {
  /** How long to wait for the phone's position, in ms. */
  positionTime?: number
  /** False asks the service also when the category is kept. */
  useCopy?: boolean
}

const loading = { msg: 'Loading...' }

/** Opens what a category holds: further categories, or listings. */
export async function openCategory(
  skin: DirectorySkin,
  { id, title }: Category,
  { positionTime = 0, useCopy = state.directory_cacheResults }: OpenCategoryOptions = {},
): Promise<void> {
  const kept = useCopy ? keptList(id) : undefined
  if (kept?.items?.length) {
    if (kept.type === 'simple') openCategories(skin, { categories: kept.items, id, title })
    else openListings(skin, { listings: kept.items, id, title })
    return
  }
  if (positionTime && isPositionAwaited()) {
    mask.show(loading)
    await whileBlocked(positionKnown(positionTime))
  }
  const answer = await askDirectory({ directory_id: id, ...here() }, loading)
  if (answer.kind === 'listings') openListings(skin, { listings: answer.listings, id, title })
  else if (answer.kind === 'categories') openCategories(skin, { categories: answer.categories, id, title })
  else tellNothingCame(answer)
  keepWhenIdle(id, answer)
}

interface CategoriesOptions extends Category {
  categories: readonly DirectoryCategory[]
}

function openCategories(skin: DirectorySkin, options: CategoriesOptions): Panel {
  return openDirectoryPage({
    tab: skin.tab,
    title: plainText(options.title),
    items: [categoryList(skin, options)],
  })
}

/** The list alone. */
function categoryList(
  skin: DirectorySkin,
  { categories, id }: CategoriesOptions,
): LoadedList<DirectoryCategory> {
  return pagedList({
    records: categories,
    renew: (isWatched) => renewCategories(skin, id, isWatched),
    row: ({ directory_icon, directory_name }) =>
      listRow({
        cls: 'directory_item',
        icon: directory_icon ? ownerHtml(directory_icon) : undefined,
        title: plainText(directory_name),
      }),
    emptyText: skin.noCategories,
    onTap: (category) => {
      const { directory_id = '', directory_name = '', directory_parent_id } = category
      if (skin.reportsCategories) {
        Analytics.trackDirectoryCategoryView(directory_name, directory_id, directory_parent_id)
      }
      void openCategory(skin, { id: directory_id, title: directory_name }, { positionTime: 2000 })
    },
  })
}

async function renewCategories(
  skin: DirectorySkin,
  id: Id,
  isWatched: () => boolean,
): Promise<DirectoryCategory[] | undefined> {
  const query = () => ({ ...here(), directory_id: id })
  const answer = await askAgain({ query, isWatched, positionTime: skin.awaitsPosition ? undefined : 0 })
  keepAnswer(id, answer)
  return answer.kind === 'categories' ? answer.categories : undefined
}
