import { areaJson } from '../areas.mjs'

export const endpoints = {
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
}
