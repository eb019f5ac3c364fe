import type { Feature } from '../core/feature.ts'
import { publish } from '../core/publish.ts'
import { leaving } from './leaving.ts'

/** What every app needs that may be opened in the preview player: a way out of it, and into the next one. */
export const feature: Feature = {
  publish: () => publish(leaving),
  calls: {
    exitAppPreview: () => leaving.exitAppPreview(),
    watchForShake: (threshold) => leaving.watchForShake(threshold),
    openOtherApp(appcode, login) {
      import('./tab/logins.ts').then(
        ({ logins }) => logins.openOtherApp(appcode, login),
        (error: unknown) => console.warn('The login to another app could not be loaded', error),
      )
    },
  },
}
