/** The address service and the maps. */
export const settings = (address) => ({ mapTileURL: `${address}/tiles?z={z}&x={x}&y={y}` })

const village = { lat: 53.96, lng: -1.08 }

const part = (type, long_name, short_name = long_name) => ({ long_name, short_name, types: [type] })

/** Knows every street of the village, and nothing that is "nowhere". */
function geocode({ address = '2 Towpath Row, Little Harrowby, HY4 2WR', latlng }) {
  if (/nowhere/i.test(address)) return { status: 'ZERO_RESULTS', results: [] }
  const [lat, lng] = latlng ? latlng.split(',').map(Number) : [village.lat, village.lng]
  const [, number, street] = /^\s*(\d+\w?)?\s*([^,]*)/.exec(address)
  const [postcode = 'HY4 2WR'] = /\b[A-Z]{1,2}\d\w? ?\d[A-Z]{2}\b/i.exec(address) ?? []
  const result = {
    formatted_address: address,
    address_components: [
      ...(number ? [part('street_number', number)] : []),
      ...(street ? [part('route', street)] : []),
      part('postal_town', 'Little Harrowby'),
      part('administrative_area_level_2', 'Harrowshire'),
      part('country', 'United Kingdom', 'GB'),
      part('postal_code', postcode),
    ],
    geometry: { location: { lat, lng } },
  }
  return { status: 'OK', results: [result] }
}

/** A piece of an invented map: streets that meet at the edges, a park, some houses and the canal. */
function tile({ x, y }) {
  const seed = Math.abs((Number(x) * 7 + Number(y) * 13) % 11)
  const houses = Array.from({ length: 6 }, (_, at) => {
    const left = 20 + ((seed * 31 + at * 67) % 200)
    const top = 20 + ((seed * 53 + at * 41) % 200)
    return `<rect x="${left}" y="${top}" width="18" height="14" fill="#d9d0c9"/>`
  })
  const park = seed % 3 === 0 ? '<rect x="24" y="24" width="88" height="80" rx="8" fill="#c8e2b8"/>' : ''
  const canal = Number(y) % 4 === 0 ? '<path d="M0 190h256" stroke="#a9d3de" stroke-width="22"/>' : ''
  return `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><rect width="256" height="256" fill="#f2efe9"/>
${park}${canal}${houses.join('')}<path d="M128 0v256M0 128h256" stroke="#fff" stroke-width="12"/></svg>`
}

export const endpoints = {
  'GET services/geocodeApi.php': ({ query }) => ({ body: geocode(query) }),
  'GET tiles': ({ query }) => ({ type: 'image/svg+xml', body: tile(query) }),
}
