/** The features that every app can reach, in one file: a phone gets them in one go, right behind the first download. */
export { feature as dates } from './ui/dateFeature.ts'
export { feature as browser } from './services/browserFeature.ts'
export { feature as account } from './account/feature.ts'
export { feature as home } from './home/feature.ts'
export { feature as about } from './about/feature.ts'
export { feature as preferences } from './preferences/feature.ts'
export { feature as content } from './content/feature.ts'
