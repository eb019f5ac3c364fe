/** The features that first screens are made of, in one file: a phone gets them right behind the first download. */
export { feature as dates } from './ui/lateNames.ts'
export { feature as share } from './services/shareNames.ts'
export { feature as home } from './home/feature.ts'
export { feature as about } from './about/feature.ts'
export { feature as content } from './content/feature.ts'
export { feature as media } from './media/feature.ts'
