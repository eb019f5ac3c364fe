import { savedCopies } from '../core/savedCopies.ts'
import { settings } from '../core/settings.ts'
import { obtain } from '../core/documents.ts'

/** The photos of all gallery tabs. */
export const galleryData = {
  /** Null: they could not be had. */
  json_GalleryInfo: undefined as unknown[] | null | undefined,

  async getJsonGalleryInfo(forceLocalJSON = false): Promise<void> {
    const source = await obtain({
      path: 'getGallery.php',
      query: { appcode: settings.appcode },
      savedAs: 'gallery',
      packaged: 'app/gallery.json',
      forceLocal: forceLocalJSON,
      isValid: (value): value is unknown[] => Array.isArray(value),
    })
    galleryData.json_GalleryInfo = source.value
    if (source.from === 'reply') savedCopies.saveAppConfInfo('gallery', source.text)
  },
}
