import { areaJson } from '../areas.mjs'

export const endpoints = {
  'POST services/getRssFeedJson.php': async ({ address }) => ({
    body: await areaJson('content', 'news.json', address),
  }),
}
