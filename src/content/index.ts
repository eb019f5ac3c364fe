export { contentAudio } from './contentAudio.ts'
export { contentHtml } from './contentHtml.ts'
export { contentPage } from './contentPage.ts'
