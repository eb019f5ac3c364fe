import { createServer } from 'node:http'
import { join, resolve, sep } from 'node:path'
import { appcodes } from './apps/apps.mjs'
import { escapeHtml, send, sendFile } from './http.mjs'
import { playerSettings } from './services.mjs'

/**
 * Serves the built player once for each app: "/wrenfold/" plays the app "wrenfold". "/" shows it at the size of a
 * phone, for desktop browsers.
 */
export function createPlayerServer({ folder, services }) {
  const root = resolve(folder)
  return createServer((request, response) => {
    const url = new URL(request.url, 'http://player')
    const [, appcode, path] = /^\/([^/]*)(?:\/(.*))?$/.exec(url.pathname) ?? []
    if (!appcode) {
      return send(request, response, { type: 'text/html; charset=utf-8', body: framePage(url) })
    }
    if (!appcodes().includes(appcode)) return send(request, response, { status: 404, body: 'No such app' })
    if (path === undefined) {
      return send(request, response, { status: 302, headers: { Location: `/${appcode}/${url.search}` } })
    }
    if (path === 'settings.js') {
      const settings = JSON.stringify({
        ...playerSettings(services),
        appcode,
        previewOrigins: [`http://${request.headers.host}`],
      })
      return send(request, response, {
        type: 'text/javascript; charset=utf-8',
        body: `globalThis.playerSettings = ${settings}\n`,
      })
    }
    const file = join(root, decoded(path) || 'index.html')
    // Names under assets/ carry a hash of their content.
    const headers = path.startsWith('assets/') ? { 'Cache-Control': 'max-age=31536000, immutable' } : {}
    return void sendFile(request, response, file.startsWith(root + sep) ? file : undefined, headers)
  })
}

function decoded(path) {
  try {
    return decodeURIComponent(path)
  } catch {
    return path
  }
}

const shown = { cafe: 'Tab bar', 'cafe-side': 'Side menu, dark' }

function framePage(url) {
  const asked = url.searchParams.get('app')
  const appcode = appcodes().includes(asked) ? asked : 'cafe'
  const links = Object.entries(shown).map(
    ([code, label]) =>
      `<a href="/?app=${code}"${code === appcode ? ' aria-current="page"' : ''}>${escapeHtml(label)}</a>`,
  )
  const others = appcodes().filter((code) => !Object.hasOwn(shown, code))
  const options = ['', ...others].map(
    (code) =>
      `<option${code === appcode ? ' selected' : ''} value="${code}">${code || 'Other samples …'}</option>`,
  )
  return `<!doctype html>
<html lang="en-GB">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>App player</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-content: center; justify-items: center; gap: 20px;
    background: #e6e2d9; color: #2d3531; font: 15px/1.4 system-ui, sans-serif }
  iframe { width: 375px; height: clamp(480px, 100vh - 110px, 667px); border: 10px solid #20302b;
    border-radius: 34px; background: #fff; box-shadow: 0 24px 60px #20302b40 }
  nav { display: flex; gap: 4px }
  a { color: inherit; padding: 10px 16px; border-radius: 22px; text-decoration: none }
  a:hover { background: #0001 }
  select { color: inherit; font: inherit; padding: 0 8px; border: 0; background: none }
  a[aria-current] { background: #20302b; color: #fff }
  /* On a phone the player itself fills the screen. */
  @media (max-width: 500px) {
    body { display: block }
    iframe { position: fixed; inset: 0; width: 100%; height: 100%; border: 0; border-radius: 0 }
    nav { display: none }
  }
</style>
<iframe src="/${appcode}/" title="The app" allow="geolocation; web-share"></iframe>
<nav>${links.join('')}<select aria-label="Other samples" onchange="if (value) location.search = '?app=' + value">${options.join('')}</select></nav>
</html>`
}
