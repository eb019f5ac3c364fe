import { escapeHtml } from '../http.mjs'

const page = (title, text) => ({
  type: 'text/html; charset=utf-8',
  body: `<!doctype html><html lang="en-GB"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<body style="font:16px/1.5 system-ui,sans-serif;margin:24px;color:#2d3531"><h1 style="font-size:22px">${escapeHtml(title)}</h1>
<p style="overflow-wrap:anywhere">${escapeHtml(text)}</p></body></html>`,
})

export const settings = (address) => ({
  pdfViewerURL: `${address}/viewer`,
  documentViewerURL: `${address}/viewer`,
})

/** Pages and services of other providers, as far as the player opens them. */
export const endpoints = {
  'GET viewer': ({ query }) => page('Document', query.url ?? ''),

  /** Only pictures of this server: fetching any address for anybody is no job for a stand-in. */
  'GET services/proxies/imageProxy.php': ({ query, address }) =>
    query.url?.startsWith(`${address}/cdn/`)
      ? { status: 302, headers: { Location: query.url } }
      : { status: 404, body: 'Not found' },

  /** A tab's own login at the service of another provider. */
  'POST outside/login': ({ form }) =>
    form.user === 'ann' && form.pass === 'teacake'
      ? { body: { success: true } }
      : { body: { message: 'Unknown user' } },
}
