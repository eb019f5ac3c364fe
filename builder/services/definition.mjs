import { appDocument } from '../apps/apps.mjs'

const registrationForm = {
  tabs: [
    {
      tab_id: '900',
      label: 'Join us',
      name: 'form',
      tab_blob: {
        1: { name: 'Name', type: 'input', title: 'Name', order: 1, req: true },
        2: { name: 'Email', type: 'email', title: 'E-mail', order: 2, req: true },
        3: { name: 'Password', type: 'password', title: 'Password', order: 3, req: true },
        4: { name: 'Send', type: 'submitButton', title: 'Join', order: 4 },
      },
    },
  ],
}

/** Appcode → the documents that a test has changed. */
export const remember = () => ({ changedApps: {} })

export const settings = (address) => ({
  serviceURL: `${address}/services/`,
  serviceURL2: `${address}/`,
  patchURL: `${address}/services/patch/`,
  neutralBannerURL: `${address}/cdn/app/icons/banner_blank.png`,
})

async function reply(name, { query, address, world }) {
  const body = await appDocument(query.appcode, name, address, world.changedApps)
  return body === undefined ? { status: 404, body: 'No such app' } : { body }
}

/** The app's definition and what else the player asks for while it starts. */
export const endpoints = {
  'GET services/getAppearance.php': (request) => reply('appearance', request),
  'GET services/getAbout.php': (request) => reply('about', request),
  'GET services/getTabs.php': (request) =>
    request.query.tab_form_type === 'create_user' ? { body: registrationForm } : reply('tabs', request),
  // From the first list of a directory tab, when it is pulled.
  'POST services/getTabs.php': (request) => reply('tabs', request),
  'GET services/getLanguageStrings.php': () => ({ body: { success: false } }),
  'POST services/temporaryClientData/fetchData.php': () => ({ body: { success: false } }),
  'GET services/patch/app-v6.json': () => ({ body: { patches: [] } }),
  'GET cms/ajax/preview/getAppcodeCache.php': () => ({ body: { appcode: 'NO_APPCODE' } }),
}
