import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { manyTabs } from './manyTabs.mjs'

const here = import.meta.dirname

/** The dark look of the side-menu variant. */
const dark = {
  header_bar: '#16241f',
  header_bar_text: '#f4efe4',
  header_button_text: '#f4efe4',
  page_colour: '#1d2e28',
  page_text_colour: '#f4efe4',
  category_section: '#2a4038',
  odd_row: '#1d2e28',
  even_row: '#233830',
  odd_text: '#f4efe4',
  even_text: '#f4efe4',
  sep_line: '#35504a',
  button_bg: '#e8b27d',
  button_text: '#16241f',
  icon_bg: '#e8b27d',
  tabbar: '#16241f',
  tabbar_active: '#e8b27d',
  tabbar_inactive: '#b9c6bd',
  nav_side_text: '#f4efe4',
  nav_side_line_colour: '#5a756c',
  lower_panel_background: '#16241f',
}

const introSlides = [
  {
    id: '1',
    content:
      '<h1>Hello, and come in</h1><p>This week’s menu, suppers by the water and the recipes you asked for.</p>',
    background: '#f6e7cc',
    mask: false,
  },
  {
    id: '2',
    content: '<h1>Keep what you like</h1><p>Tap the star on a page and find it again under Favourites.</p>',
    background: '{{images}}/backdrop.svg',
    mask: true,
  },
]

/** Every appcode with the folder of its documents and what differs from them. */
const apps = {
  wrenfold: {},
  'wrenfold-side': { appearance: { navigation_type: 'side', ...dark } },
  'wrenfold-external': { appearance: { navigation_type: 'external' } },
  'wrenfold-intro': {
    about: {
      intro_auth_content: introSlides,
      disclaimer:
        '<p>Our kitchen handles nuts, milk, eggs and gluten every day. Please tell us about allergies.</p>',
    },
  },
  'wrenfold-locked': {
    tabs: (tabs) => tabs.map((tab) => (tab.name === 'index' ? { ...tab, tab_locked: '1' } : tab)),
  },
  'many-tabs': { tabs: manyTabs },
}

export function appcodes() {
  return Object.keys(apps)
}

/** The folder of an app's documents and pictures, or nothing for an unknown appcode. */
export function folderOf(appcode) {
  return Object.hasOwn(apps, appcode) ? join(here, 'wrenfold') : undefined
}

/**
 * "appearance", "about" or "tabs" of an app as the builder sends it. Files are read at each request, so a change
 * shows on the next start of the app.
 */
export async function appDocument(sentAppcode, name, address) {
  const appcode = String(sentAppcode ?? '')
    .split('::')
    .at(-1)
  const folder = folderOf(appcode)
  if (!folder) return undefined
  const document = JSON.parse(await readFile(join(folder, `${name}.json`), 'utf8'))
  if (name === 'tabs') {
    // Pages are files of their own: HTML inside JSON is no fun to write.
    for (const tab of document.tabs) {
      const [, page] = /^page:([\w-]+)$/.exec(tab.tab_blob) ?? []
      if (page) tab.tab_blob = await readFile(join(folder, 'pages', `${page}.html`), 'utf8')
    }
  }
  const changes = apps[appcode][name]
  const changed =
    typeof changes === 'function' ? { tabs: changes(document.tabs) } : { ...document, ...changes }
  const cdn = `${address}/cdn`
  const text = JSON.stringify(changed)
    .replaceAll('{{cdn}}', cdn)
    .replaceAll('{{icons}}', `${cdn}/app/icons`)
    .replaceAll('{{images}}', `${cdn}/apps/${appcode}/images`)
  return JSON.parse(text)
}
