import type { Feature } from '../../core/feature.ts'
import { publish } from '../../core/publish.ts'
import { showMore } from '../../shell/showMore.ts'
import { videoData } from './videoData.ts'
import { videoDirectory } from './videoDirectory.ts'
import './videos.css'

export const feature: Feature = {
  publish() {
    publish(videoData)
    publish(videoDirectory)
  },
  tabTypes: {
    videodirectory: {
      bar: (tab) => videoDirectory.createVideoDirectory(tab.name, tab.label, 0, tab),
      list: (tab) =>
        showMore(videoDirectory.createVideoDirectory(tab.name, tab.label, 1, tab), {
          tab,
          variable: 'overlay_VideoDirectory',
        }),
    },
  },
}
