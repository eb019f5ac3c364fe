import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import type { PanelConfig } from '../../screen/index.ts'
import { simulatorWarning } from '../../services/simulator.ts'
import { openPage, pageBackground } from '../../shell/page.ts'
import { video } from '../video.ts'
import { searchList, type Entry } from './searchList.ts'
import { videoData, type VideoRecord } from './videoData.ts'

/** The shortest text that searches all videos. */
const shortestSearch = 2

/** The tab with the videos of the business, by category. */
export const videoDirectory = {
  video_base_url: '[CDN_ROOT_URL]/apps/[appcode]/videos/',

  /** The description of the tab: its categories, and a search through all videos. */
  createVideoDirectory(_name: string, title: string, _more: 0 | 1, tab: Tab): PanelConfig {
    const open = (category: string) => videoDirectory.createVideoListByCategory(category, tab)
    const find = (text: string): Entry[] | undefined => {
      const videos = videoData.json_VideoDirectory
      if (!videos) return undefined
      if (text.length >= shortestSearch) return matches(text, videos)
      return categoriesOf(videos).map((category) => ({ title: category, open: () => open(category) }))
    }
    return { title, cls: 'page', bodyStyle: pageBackground(tab), ...searchList(find, reload) }
  },

  /** Opens the videos of one category, wherever they stand in the directory. */
  createVideoListByCategory(category: string, tab?: Tab): void {
    const videos = () =>
      (videoData.json_VideoDirectory ?? []).filter((one) => (one.category ?? '') === category)
    openPage({ tab, title: category, ...searchList((text) => matches(text, videos()), reload) })
  },

  showVideoDirectoryPlayer(_name: string, file: string, _description?: string): void {
    if (simulatorWarning.show()) return
    const folder = videoDirectory.video_base_url
      .replace('[appcode]', settings.appcode)
      .replace('[CDN_ROOT_URL]', String(state.json_AppearanceInfo?.CDN_ROOT_URL))
    // "Part #1.mp4", "100% yoga.mp4": in an address, these signs mean something else.
    const name = file.replace(/%(?![\da-f]{2})|[#?](?=.*\.\w*[a-z]\w*$)/gi, encodeURIComponent)
    video.show({ videoUrl: file.startsWith('http') ? file : folder + name })
  },
}

const reload = () => videoData.getVideoDirectoryJSON()

/** The categories in the order of their videos. One whose videos stand apart comes once for each group. */
function categoriesOf(videos: readonly VideoRecord[]): string[] {
  const categories = videos.map(({ category }) => category ?? '')
  return categories.filter((category, position) => position === 0 || category !== categories[position - 1])
}

function matches(text: string, videos: readonly VideoRecord[]): Entry[] {
  return videos
    .filter(({ name }) => `${name ?? ''}`.toLowerCase().includes(text.toLowerCase()))
    .map(({ name, video_file, description }) => ({
      title: name ?? '',
      open: () => videoDirectory.showVideoDirectoryPlayer(name ?? '', video_file ?? '', description ?? ''),
    }))
}
