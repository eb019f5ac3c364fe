/** The data that the start of some apps waits for, without the screens that show it: a phone gets it right behind `common.ts`. */
export { feature as menuData } from './ordering/startData.ts'
export { feature as galleryData } from './gallery/startData.ts'
export { feature as newsData } from './news/startData.ts'
export { feature as videoData } from './media/videos/startData.ts'
export { feature as loyaltyData } from './loyalty/startData.ts'
export { feature as directoryData } from './directory/startData.ts'
export { feature as shopData } from './shop/startData.ts'
export { feature as chartData } from './charts/startData.ts'
