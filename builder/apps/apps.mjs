import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { areaFolder, areaNames, readJson, withAddresses } from '../areas.mjs'
import { manyTabs } from './manyTabs.mjs'

const cafe = join(import.meta.dirname, 'wrenfold')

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

/**
 * The whole café, as its guests have it and `npm start` shows it: these tabs out of the areas' samples and the café's own,
 * in this order.
 */
const wholeCafe = {
  areas: ['ordering', 'events', 'messages', 'loyalty', 'vouchers', 'content', 'forms', 'media', 'shop'],
  order: [
    ...['101', '2201', '2202', '2501'],
    ...['2203', '3901', '2601', '3302', '3301', '2101', '102', '103', '106', '2020', '2010', '2011', '2801'],
    ...['2901', '2903', '105', '109', '107', '104', '2030'],
  ],
  labels: { 2501: 'Events', 2030: 'Settings' },
}

/** What differs from the café's documents, or makes a list of tabs. */
const variants = {
  wrenfold: {},
  cafe: wholeCafe,
  'cafe-side': { ...wholeCafe, appearance: { navigation_type: 'side', ...dark } },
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
  'many-tabs': { tabs: (tabs) => manyTabs(tabs.find(isHome)) },
}

const isHome = ({ name }) => name === 'index'

/** A home for apps without the pages that the café's own leads to. */
const plainHome = {
  tab_id: '101',
  name: 'index',
  label: 'Home',
  image: '/www/icons/home.svg',
  tab_blob:
    '<div style="padding: 24px; color: #20302b; text-wrap: balance"><h1>Hello, and come in</h1><p>All else is in the menu.</p></div>',
}

/** Every appcode with its record. Each area has an app of its own, and the same in the dark. */
function apps() {
  const side = variants['wrenfold-side']
  const ofAreas = areaNames().flatMap((area) => [
    [`wrenfold-${area}`, { area }],
    [`wrenfold-${area}-side`, { ...side, area }],
  ])
  return { ...Object.fromEntries(ofAreas), ...variants }
}

export function appcodes() {
  return Object.keys(apps())
}

/** The folders that hold an app's pictures, first choice first; none for an unknown appcode. */
export function foldersOf(appcode) {
  const known = apps()
  if (!Object.hasOwn(known, appcode)) return []
  const { area, areas = area ? [area] : [] } = known[appcode]
  return [...areas.map(areaFolder), cafe]
}

/**
 * "appearance", "about" or "tabs" of an app as the builder sends it, with the changes that a test has made to some
 * apps. Files are read at each request, so a change shows on the next start of the app.
 */
export async function appDocument(sentAppcode, name, address, changedApps = {}) {
  const [kind, appcode = kind] = String(sentAppcode ?? '').split('::')
  const known = apps()
  if (!Object.hasOwn(known, appcode)) return undefined
  // With "actionlist::" before its code comes what its owner has for it.
  const app = kind === 'actionlist' && name === 'tabs' ? { area: 'owner' } : known[appcode]
  const change = Object.hasOwn(changedApps, appcode) ? changedApps[appcode][name] : undefined
  const document =
    name === 'tabs'
      ? { tabs: (change ? withHome(change) : await tabsOf(app)).map(completeTab) }
      : { ...(await readJson(join(cafe, `${name}.json`))), ...(await differences(app, name)), ...change }
  return withAddresses(document, appcode, address)
}

/** What the file of an app's (first) area says of "appearance" or "about", and over it the app's record. */
async function differences(app, name) {
  const area = app.area ?? app.areas?.[0]
  const file = area && join(areaFolder(area), `${name}.json`)
  return { ...(file && existsSync(file) ? await readJson(file) : {}), ...app[name] }
}

async function tabsOf(app) {
  if (app.area) return withHome(await readTabs(areaFolder(app.area)))
  const lists = await Promise.all([cafe, ...(app.areas ?? []).map(areaFolder)].map(readTabs))
  const tabs = lists.flat()
  if (app.order) return inOrder(tabs, app)
  return app.tabs ? app.tabs(tabs) : tabs
}

/** The tabs of an app's `order`, each with the tabs inside it, under the app's own labels. */
function inOrder(tabs, { order, labels }) {
  const withInner = (tab) => [
    tab,
    ...tabs.filter((one) => one.tab_parent_id === tab.tab_id).flatMap(withInner),
  ]
  return order
    .flatMap((id) => withInner(tabs.find(({ tab_id }) => tab_id === id)))
    .map((tab) => ({ ...tab, label: labels[tab.tab_id] ?? tab.label }))
}

function withHome(tabs) {
  return tabs.some(isHome) ? tabs : [plainHome, ...tabs]
}

async function readTabs(folder) {
  const { tabs } = await readJson(join(folder, 'tabs.json'))
  // Pages are files of their own: HTML inside JSON is no fun to write.
  for (const tab of tabs) {
    const [, page] = /^page:([\w-]+)$/.exec(tab.tab_blob) ?? []
    if (page) tab.tab_blob = await readFile(join(folder, 'pages', `${page}.html`), 'utf8')
  }
  return tabs
}

/** The builder sends every member, those of a plain open tab on the bar too. */
function completeTab(tab) {
  return {
    tab_parent_id: '0',
    label: tab.name,
    link: `#${tab.name}`,
    image: '/www/icons/leaf.svg',
    url: null,
    tab_blob: '',
    tab_locked: '0',
    tab_ads: 'none',
    ...tab,
  }
}
