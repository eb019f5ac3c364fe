import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { areaFolder, areaJson } from '../areas.mjs'

export const endpoints = {
  /** Somebody else's page, for the tabs that show one. */
  'GET outside/tides.html': async () => ({
    type: 'text/html; charset=utf-8',
    body: await readFile(join(areaFolder('content'), 'pages', 'tides.html'), 'utf8'),
  }),

  'GET services/getGallery.php': async ({ address }) => ({
    body: await areaJson('content', 'gallery.json', address),
  }),

  'POST services/getRssFeedJson.php': async ({ address }) => ({
    body: await areaJson('content', 'news.json', address),
  }),

  'POST services/getQuiz.php': async ({ form, address }) => {
    const questions = await areaJson('content', 'quiz.json', address)
    return {
      body: { quiz: questions.filter(({ quiz_type }) => quiz_type === form.Qtype).slice(0, form.numQ) },
    }
  },

  'GET services/getDynContent.php': async ({ query, address }) => {
    const topics = await areaJson('content', 'topics.json', address)
    return { body: { content: topics[query.item_id] ?? [] } }
  },

  'GET services/sendPrefs.php': () => ({ body: { success: true } }),
}
