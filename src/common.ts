/** What else every app can reach, in one file: a new phone gets it while it draws the first screen. */
export { feature as tools } from './core/lateNames.ts'
export { feature as browser } from './services/browserNames.ts'
export { feature as login } from './account/feature.ts'
export { feature as preferences } from './preferences/feature.ts'
export { feature as notifications } from './notifications/feature.ts'
export { feature as addresses } from './addresses/feature.ts'
export { feature as preview } from './appSwitcher/feature.ts'
