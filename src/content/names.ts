import { publish } from '../core/publish.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { contentAudio } from './contentAudio.ts'
import { contentHtml } from './contentHtml.ts'
import { contentPage } from './contentPage.ts'
import { favourites } from './favourites.ts'

/** What content of a single customer's app calls. */
const forms = {
  async showPopupSelectLevel(alertLevel?: number): Promise<void> {
    const screen = await fetchScreen(import('./levelForm.ts'))
    screen?.showLevelForm(Number(alertLevel))
  },
}

export function publishNames(): void {
  for (const record of [contentPage, contentHtml, contentAudio, favourites, forms]) publish(record)
}
