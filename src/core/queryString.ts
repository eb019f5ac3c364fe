type Value = string | string[] | undefined
type Params = Record<string, Value>

interface Options {
  /** The address to read; the page's own by default. */
  url?: string | undefined
  name?: string | undefined
  value?: string | number | undefined
}

/** Reads and rewrites the query of an address. Values stay as they are written, without decoding. */
export class QueryString {
  /** The parameters by name; a repeated name gives a list. */
  getAllParams({ url = location.href }: Options = {}): Params {
    const at = url.indexOf('?')
    // A second "=" ends the value here; the rewriting operations keep it.
    return at < 0 ? {} : collect(url.slice(at + 1), (piece) => piece.split('=') as [string, string?])
  }

  getParam({ url, name }: Options): Value | false {
    if (!name) return false
    const params = this.getAllParams({ url })
    return Object.hasOwn(params, name) ? params[name] : false
  }

  addParam({ url, name, value }: Options): string | false {
    if (!name || value === undefined || value === null || value === '') return false
    return this.rewrite(url, (params) => ({ ...params, [name]: String(value) }))
  }

  removeParam({ url, name }: Options): string | false {
    if (!name) return false
    return this.rewrite(url, (params) =>
      Object.fromEntries(Object.entries(params).filter(([one]) => one !== name)),
    )
  }

  /** Changes a parameter only if the address has it. */
  replaceParamValue({ url, name, value }: Options): string | false {
    if (!name || value === undefined || value === null || value === '') return false
    return this.rewrite(url, (params) =>
      Object.hasOwn(params, name) ? { ...params, [name]: String(value) } : params,
    )
  }

  /** The query as text: "?" and each parameter followed by "&"; the values of a list are joined by commas. */
  buildQueryString(params: Params): string {
    const pairs = Object.entries(params).map(([name, value]) =>
      value === undefined ? `${name}&` : `${name}=${String(value)}&`,
    )
    return `?${pairs.join('')}`
  }

  private rewrite(url = location.href, change: (params: Params) => Params): string {
    const [, base = '', query = '', fragment = ''] = addressParts.exec(url) ?? []
    const params = collect(query, (piece) => {
      const at = piece.indexOf('=')
      return at < 0 ? [piece] : [piece.slice(0, at), piece.slice(at + 1)]
    })
    return base + this.buildQueryString(change(params)) + fragment
  }
}

export const queryString = new QueryString()

/** What stands before the query, the query, and the fragment. Some sites have their query inside that: "#/book?day=2". */
const addressParts = /^([^?#]*(?:#[^?]*(?=\?))?)\??([^#]*)(.*)$/s

function collect(query: string, split: (piece: string) => [string, string?]): Params {
  const params = new Map<string, Value>()
  for (const piece of query.split('&')) {
    const [name, value] = split(piece)
    if (!name) continue
    const before = params.get(name)
    params.set(name, params.has(name) ? [before ?? '', value ?? ''].flat() : value)
  }
  return Object.fromEntries(params)
}
