import { isRecord } from '../../core/isRecord.ts'
import { keptAnswer } from '../../core/keptAnswer.ts'
import { settings } from '../../core/settings.ts'

/** A video as the service sends it. */
export interface VideoRecord {
  id?: string
  name?: string | null
  category?: string | null
  /** A file in the app's video folder, or a full address. */
  video_file?: string | null
  description?: string | null
}

/** The videos of the business. */
export const videoData = {
  /** Null: it could not be had. */
  json_VideoDirectory: undefined as VideoRecord[] | null | undefined,

  /** Downloads the directory, for which the last one stands in. True when it came. */
  async getVideoDirectoryJSON(): Promise<boolean> {
    const address = `${settings.serviceURL}getVideoDirectory.php`
    const query = { appcode: settings.appcode }
    const { value, isFresh } = await keptAnswer('videodirectory', address, readDirectory, {
      query,
      isPublic: true,
    })
    videoData.json_VideoDirectory = value ?? videoData.json_VideoDirectory ?? null
    return isFresh
  },
}

function readDirectory(json: unknown): VideoRecord[] | undefined {
  return Array.isArray(json) ? json.filter(isRecord) : undefined
}
