import { publish } from '../core/publish.ts'
import { contentAudio } from './contentAudio.ts'
import { contentHtml } from './contentHtml.ts'
import { contentPage } from './contentPage.ts'
import { favourites } from './favourites.ts'

/** What content of a single customer's app calls. */
const forms = {
  showPopupSelectLevel(alertLevel?: number): void {
    void import('./levelForm.ts').then(({ showLevelForm }) => showLevelForm(Number(alertLevel)))
  },
}

export function publishNames(): void {
  for (const record of [contentPage, contentHtml, contentAudio, favourites, forms]) publish(record)
}
