import { appDocument } from '../apps/apps.mjs'

/** What the services remember of the e-mails that they sent. */
export const remember = () => ({ emails: [] })

const rooms = [
  {
    name: 'Miller’s Room',
    about: 'Two beds, and a view of the lock.',
    basis: 'night',
    price: 60,
    currency: 'GBP',
    free: 2,
    pictures: [{ picture: 'morning.svg', text: 'In the morning' }],
  },
  {
    name: 'Loft',
    about: 'Mattresses for a whole party.',
    basis: 'guest',
    price: 18.5,
    currency: 'GBP',
    free: 8,
    pictures: [{ picture: 'backdrop.svg', text: 'The stairs are steep' }],
  },
]

const suppliers = [
  { name: 'Harrowby Mill', about: 'Flour, every Monday' },
  { name: 'Lock Farm', about: 'Milk, butter and eggs' },
  { name: 'The Green Cart', about: 'Vegetables in season' },
]

/** What forms ask of the builder's services, and of those of others. */
export const endpoints = {
  'POST services/rooms.php': ({ address }) => {
    const withPictures = ({ pictures, ...room }) => ({
      ...room,
      pictures: pictures.map(({ picture, text }) => ({
        url: `${address}/cdn/apps/wrenfold/images/${picture}`,
        text,
      })),
    })
    return { body: { rooms: rooms.map(withPictures) } }
  },

  /** The fields of a form that the tab list has left out. */
  'GET services/getTabForm.php': async ({ query, address, world }) => {
    const list = await appDocument(query.appcode, 'tabs', address, world.changedApps)
    return { body: { tab: list?.tabs.find(({ tab_id }) => tab_id === query.tab_id) ?? null } }
  },

  'POST services/suppliers.php': () => ({ body: suppliers }),

  'POST services/bookTable.php': ({ form }) =>
    Number(form.guests) > 8
      ? { body: { status: 'no', reason: 'We have no table for so many. Please call us.' } }
      : { body: { status: 'ok', table: 4 } },

  'POST services/sendEmail.php': ({ form, world }) => {
    const { to = '' } = form.email ?? {}
    if (!to.includes('@')) return { body: { error: 'This is no e-mail address.' } }
    world.emails.push(form)
    return { body: { success: `Sent to ${to}` } }
  },
}
