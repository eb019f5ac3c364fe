import type { Feature } from '../../core/feature.ts'
import { state } from '../../core/state.ts'
import { videoData } from './videoData.ts'

/** What the start of an app with a video directory waits for. */
export const feature: Feature = {
  prefetch: () => videoData.getVideoDirectoryJSON(),
  missing: () =>
    state.videodirectory_is_in_app && !videoData.json_VideoDirectory ? 'loading video d' : undefined,
}
