import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { leaving } from './leaving.ts'

/** What every app needs that may be opened in the preview player: a way out of it, and into the next one. */
export const feature: Feature = {
  publish: () => publish(leaving),
  calls: {
    exitAppPreview: () => leaving.exitAppPreview(),
    watchForShake: (threshold) => leaving.watchForShake(threshold),
    openOtherApp(appcode, login) {
      void fetchScreen(import('./tab/logins.ts')).then((screen) =>
        screen?.logins.openOtherApp(appcode, login),
      )
    },
  },
}
