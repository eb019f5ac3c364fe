import { areaJson } from '../areas.mjs'

/** `actions`: what the player has sent to be kept, such as shop orders. `sold`: what the stock service was told of. */
export const remember = () => ({ actions: [], sold: [] })

const productCount = 5000
const colours = ['Cream', 'Duck Egg', 'Rust']

/** The catalogue, made from the words in shop.json: the same each time. */
async function shop(address) {
  const { departments, words, brands, descriptions } = await areaJson('shop', 'shop.json', address)
  const leaves = departments.flatMap((one) => one.ChildCats ?? one).filter(({ things }) => things)
  const products = Array.from({ length: productCount }, (_, at) => {
    const { Name: department, picture, things } = leaves[at % leaves.length]
    const round = Math.floor(at / leaves.length)
    const title = `${words[round % words.length]} ${things[Math.floor(round / words.length) % things.length]}`
    const series = Math.floor(round / words.length / things.length)
    return {
      sku: `W${1000 + at}`,
      title: series > 0 ? `${title} No. ${series + 1}` : title,
      department,
      brand: brands[(at + round) % brands.length],
      description: descriptions[at % descriptions.length],
      picture,
      price: 3 + ((at * 7) % 90) / 2 - 0.05,
      stock: at % 11 === 9 ? 0 : 2 + (at % 20),
      hasColours: picture === 'cup' && round % 3 === 1,
    }
  })
  return { departments, brands, products }
}

const variantsOf = (product) => {
  const variant = (name, at) => ({
    SKU: name ? `${product.sku}-${at}` : product.sku,
    Price: (product.price + at).toFixed(2),
    RRP: at === 0 && product.price > 20 ? (product.price * 1.2).toFixed(2) : '',
    Quantity: String(product.stock),
    Size: product.picture === 'tin' ? '450 g' : '',
    ListingImageURL: `${product.picture}.svg`,
    ...(name && { Colour: name, LeadTime: '2 days' }),
  })
  return product.hasColours ? { Multi: colours.map(variant) } : { Single: variant('', 0) }
}

const listed = (product) => ({
  Title: product.title,
  Brand: product.brand,
  Description: product.description,
  ...(product.hasColours && { Bullets: ['Holds 350 ml', 'Safe in the dishwasher'] }),
  ...variantsOf(product),
})

const pictures = (address) => `${address}/cdn/apps/wrenfold-shop/images/`

/** An endpoint with one page of the products that fit. */
const page =
  (fits) =>
  async ({ form, address }) => {
    const found = (await shop(address)).products.filter((product) => fits(product, form))
    const size = Number(form.pageSize)
    const start = (Number(form.page) - 1) * size
    const Products = found.slice(start, start + size).map(listed)
    const Pages = String(Math.ceil(found.length / size))
    return { body: { Record: { Products, Page: form.page, Pages, ListingBaseDir: pictures(address) } } }
  }

const hasWords = ({ title, brand }, { search }) =>
  search
    .toLowerCase()
    .split(/\s+/)
    .every((word) => `${title} ${brand}`.toLowerCase().includes(word))

async function fullProduct({ form, address }) {
  const [sku, colour] = form.productcode.split('-')
  const product = (await shop(address)).products.find((one) => one.sku === sku)
  if (!product) return { body: { error: 'Unknown product' } }
  const { title, department, description, picture, stock } = product
  const Record = {
    Title: colour ? `${title}, ${colours[colour]}` : title,
    department_id: department,
    Images: [`${pictures(address)}${picture}.svg`, `${pictures(address)}towel.svg`],
    ImageURL: `${pictures(address)}${picture}.svg`,
    ProductCode: `WF-${sku.slice(1)}`,
    LeadTime: '2 days',
    StockLevel: String(stock),
    ...(stock === 2 && { OfferIconURL: `${pictures(address)}offer.svg` }),
    HtmlDescription: `<p>${description}</p><p>Comes in a box that you can use again.</p>`,
    ...(picture === 'towel' && { options: embroidery }),
  }
  return { body: { Record } }
}

const embroidery = [
  {
    label: 'Edge',
    required: true,
    items: [
      { name: 'Plain', price: 0 },
      { name: 'Blue stitch', price: '1.5' },
    ],
  },
  {
    label: 'Initials',
    required: false,
    items: [
      { name: 'One letter', price: 2 },
      { name: 'Two letters', price: 3 },
    ],
  },
]

async function offers({ address }) {
  const { products } = await shop(address)
  const group = (Name, fits) => ({ Name, OfferItems: products.filter(fits).slice(0, 12).map(listed) })
  return {
    body: {
      Header: { ListingBaseDir: pictures(address) },
      Record: [
        group('Breakfast in bed', ({ picture }) => picture === 'cup'),
        group('Presents under £10', ({ price }) => price < 10),
        group('The last ones', ({ stock }) => stock === 2),
      ],
    },
  }
}

/** What is left, by SKU: the sample never runs out by selling. */
async function stock({ form, address, world }) {
  if (form.a === 'set') {
    world.sold.push(form)
    return { body: { success: true } }
  }
  const { products } = await shop(address)
  const levels = new Map(products.map(({ sku, stock }) => [sku, stock]))
  const skus = Object.values(form.items ?? {}).map(({ sku }) => sku)
  return { body: Object.fromEntries(skus.map((sku) => [sku, levels.get(sku.split('-')[0])])) }
}

export const endpoints = {
  'POST services/GetCategories.php': async ({ address }) => ({
    body: { Header: { RootURL: `${address}/` }, Record: (await shop(address)).departments },
  }),
  'POST services/GetBrands.php': async ({ address }) => ({ body: { Record: (await shop(address)).brands } }),
  'POST services/GetOffers.php': offers,
  'POST services/getOffers.php': offers,
  'POST services/GetByCategory.php': page(({ department }, { category }) => department === category),
  'POST services/GetByBrand.php': page(({ brand }, form) => brand === form.brand),
  'POST services/GetBySearch.php': page(hasWords),
  'POST services/GetProductFull.php': fullProduct,
  'POST services/stock.php': stock,
  'POST api/action/add_action.php': ({ form, world }) => {
    const id = String(5501 + world.actions.length)
    world.actions.push({ ...form, id })
    return { body: { action_id: id } }
  },
  'GET shop/page.php': () => ({
    type: 'text/html; charset=utf-8',
    body: '<!doctype html><title>How we deliver</title><p>By bicycle, twice a week.</p>',
  }),
}
