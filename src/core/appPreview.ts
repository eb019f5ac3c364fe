import { local } from './local.ts'
import { platformInfo } from './platformInfo.ts'

export const appPreview = {
  /** The app is shown in the builder's simulator, or by the preview player. */
  get is_app_preview(): boolean {
    return platformInfo.isSimulator() || local.getItem('last_appcode') === 'changer'
  },
}
