import { withAddresses } from '../areas.mjs'

export const settings = (address) => ({ mapPictureURL: `${address}/map-picture` })

/** Categories by id: a name, a picture or an icon, the categories inside. Those without hold listings. */
const categories = {
  10: { name: 'Eat and drink', picture: 'eat', inside: [11, 12, 13] },
  11: { name: 'Cafés', icon: 'cup' },
  12: { name: 'Pubs', picture: 'eat' },
  13: { name: 'Bakeries', icon: 'bread' },
  20: { name: 'Stay', picture: 'stay', inside: [21, 22] },
  21: { name: 'Guest houses', picture: 'stay' },
  22: { name: 'Camp sites', picture: 'stay' },
  30: { name: 'Shops', picture: 'shops', inside: [31, 32] },
  31: { name: 'Farm shops', picture: 'shops' },
  32: { name: 'Bookshops', picture: 'shops' },
  40: { name: 'Walks', picture: 'walks' },
  50: { name: 'Sights', picture: 'see', inside: [51, 52] },
  51: { name: 'Museums', picture: 'see' },
  52: { name: 'Gardens', picture: 'see' },
  60: { name: 'Services', picture: 'help', inside: [61, 62] },
  61: { name: 'Bicycle repairs', picture: 'help' },
  // One place only: its page opens at once.
  62: { name: 'Tourist office', picture: 'help' },
}

const villages = ['Little Harrowby', 'Lower Lock', 'Oxgate', 'Fenwick End']
const first = [
  'Old',
  'Red',
  'Quiet',
  'Blue',
  'Long',
  'Green',
  'Merry',
  'Upper',
  'Hidden',
  'Honest',
  'Crooked',
]
const second = ['Heron', 'Mill', 'Orchard', 'Lantern', 'Bridge', 'Barn', 'Otter', 'Willow', 'Kettle', 'Wren']
const words = {
  11: 'Café',
  12: 'Inn',
  13: 'Bakery',
  21: 'Guest House',
  22: 'Meadow Camping',
  31: 'Farm Shop',
  32: 'Books',
  40: 'Walk',
  51: 'Museum',
  52: 'Garden',
  61: 'Cycles',
}
const leaves = Object.keys(words)

/** The valley has three thousand places. */
const places = [office(), ...Array.from({ length: 2999 }, (_, at) => place(at))]

function office() {
  return {
    ...place(0),
    location_id: '1',
    location_name: 'Tourist Office',
    location_icon: '{{images}}/help.svg',
    location_description: '<p>Maps, tickets and dry socks. Ask us anything about the valley.</p>',
    location_directory_id: '62',
    location_latitude: '53.96',
    location_longitude: '-1.08',
  }
}

function place(at) {
  const category = leaves[at % leaves.length]
  const round = Math.floor(at / leaves.length)
  const name = `The ${first[round % first.length]} ${second[(round * 3 + at) % second.length]} ${words[category]}`
  const village = villages[at % villages.length]
  // Turning by this angle, places never fall into rows.
  const angle = at * 2.4
  const distance = 0.0035 * Math.sqrt(at)
  return {
    location_id: String(at + 2),
    location_name: name,
    location_address: `${(at % 90) + 1} ${second[at % second.length]} Lane, ${village}`,
    location_address_postcode: `HY${(at % 9) + 1} 2WR`,
    location_phone: `01632 960${String(at % 1000).padStart(3, '0')}`,
    location_icon: iconOf(categories[category]),
    location_description: `<p><b>${name}</b> is in ${village}, a short way from the river. Come for the view, stay for the company, and bring a friend when the sun is out.</p>`,
    location_events_tab_id: '0',
    location_latitude: (53.96 + distance * Math.sin(angle)).toFixed(5),
    location_longitude: (-1.08 + 1.6 * distance * Math.cos(angle)).toFixed(5),
    location_voucher_flag: String(at % 7 === 3),
    location_price: ['£', '££', '£££', ''][at % 4],
    location_website: 'https://places.example/',
    location_directory_id: category,
    location_new: at % 11 === 5 ? '1' : '0',
    location_featured: at % 13 === 2 ? '1' : '0',
    location_function: at % 2 ? '' : '[{"id":"2706","label":"Ask at the office"}]',
  }
}

/** Its page; lists of thousands send it too, as the builder does. */
function withPage(place, reviews) {
  return {
    ...place,
    location_rating: average(reviews.filter(({ objectID }) => objectID === place.location_id)),
    location_blob: `<div style="padding:16px"><h1 style="margin:0 0 4px">${place.location_name}</h1>
<div class="ratingContainer"></div><p>${place.location_address}</p>${place.location_description}
<p>Open every day from ten to five. Dogs are welcome.</p></div>`,
  }
}

function average(reviews) {
  const sum = reviews.reduce((total, { rating }) => total + Number(rating), 0)
  return reviews.length > 0 ? String(Math.round(sum / reviews.length)) : ''
}

/** In miles, as the crow flies. */
function distanceTo(place, { lat, long }) {
  if (lat === undefined) return 0
  const north = (Number(place.location_latitude) - lat) * 69
  const east = (Number(place.location_longitude) - long) * 69 * Math.cos((lat * Math.PI) / 180)
  return Math.hypot(north, east)
}

function find({ location_id, directory_id, keyword = '', category = '' }) {
  if (location_id !== undefined) return places.filter((one) => one.location_id === location_id)
  if (directory_id === undefined) {
    const wanted = keyword.toLowerCase()
    const inside = leavesOf(category)
    return places.filter(
      (one) =>
        one.location_name.toLowerCase().includes(wanted) &&
        (!category || inside.includes(one.location_directory_id)),
    )
  }
  const [id, only] = directory_id.split('_')
  if (only) return places.filter((one) => one.location_id === only)
  if (id === '1') return places
  // What the featured bar shows.
  if (id === '90') return places.slice(1, 13)
  const [, village, kind] = /^(\d{3})(\d\d)?$/.exec(id) ?? []
  if (village)
    return places.filter((one) => isIn(one, village) && leavesOf(kind).includes(one.location_directory_id))
  return places.filter((one) => one.location_directory_id === id)
}

const isIn = (one, village) => one.location_address.endsWith(villages[Number(village) - 100])

/** A picture of the owner's, or an icon out of the builder's own set. */
function iconOf({ icon, picture }) {
  return icon ? `/icons/${icon}.svg` : `{{images}}/${picture}.svg`
}

function leavesOf(category) {
  return (categories[category]?.inside ?? [category]).map(String)
}

function categoryList(parent, ids) {
  return ids.map((id) => {
    const category = categories[String(id).slice(-2)]
    return {
      directory_id: String(id),
      directory_name: category.name,
      directory_icon: iconOf(category),
      directory_parent_id: parent,
      directory_type: 'standard',
    }
  })
}

function answer(query, reviews) {
  const { directory_id: id } = query
  if (categories[id]?.inside) return { directory: categoryList(id, categories[id].inside) }
  // Each village has the main categories.
  if (/^10\d$/.test(id))
    return {
      directory: categoryList(
        id,
        [10, 20, 30, 40, 50, 60].map((kind) => `${id}${kind}`),
      ),
    }
  const found = find(query)
    .map((one) => ({ ...one, miles: distanceTo(one, query) }))
    .filter(({ miles }) => !query.range || miles <= Number(query.range))
    .sort((one, other) => one.miles - other.miles)
  return {
    location: found.map(({ miles, ...one }) =>
      withPage({ ...one, location_range: miles.toFixed(2) }, reviews),
    ),
  }
}

export const remember = () => ({
  reviews: [
    {
      objectID: '1',
      name: 'Ann',
      rating: '45',
      review: 'They knew every path by heart.',
      timestamp: '2026-03-05 08:41:00',
      device_id: 'another',
    },
  ],
})

export const endpoints = {
  'GET services/getDirectory_new.php': ({ query, world, address }) => ({
    body: withAddresses(answer(query, world.reviews), 'wrenfold-directory', address),
  }),

  'POST api/review/review.php': ({ form, world }) => {
    if (form.a !== 'add') return { body: world.reviews.filter(({ objectID }) => objectID === form.objectID) }
    const { name, rating, review, device_uuid } = form.review
    world.reviews = world.reviews.filter(
      (one) => one.objectID !== form.objectID || one.device_id !== device_uuid,
    )
    const timestamp = new Date().toISOString().slice(0, 19).replace('T', ' ')
    world.reviews.unshift({
      objectID: form.objectID,
      name: name || null,
      rating: String(Number(rating) * 10),
      review,
      timestamp,
      device_id: device_uuid,
    })
    return { body: { success: true } }
  },

  'GET map-picture': () => ({
    type: 'image/svg+xml',
    body: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 200"><path fill="#f2efe9" d="M0 0h300v200H0z"/>
<path d="M0 60h300M90 0v200M210 0v200" stroke="#fff" stroke-width="12"/><path d="M0 150q150-60 300 0" stroke="#a9d3de" stroke-width="18" fill="none"/>
<path d="M150 118s-18-20-18-34a18 18 0 0 1 36 0c0 14-18 34-18 34z" fill="#c0392b"/></svg>`,
  }),
}
