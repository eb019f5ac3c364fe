import { request, type Reply } from '../../core/request.ts'

export interface OAuthKeys {
  consumerKey: string
  consumerSecret: string
  /** Of the user; missing while nobody has signed in. */
  accessTokenKey?: string
  accessTokenSecret?: string
}

type Values = Record<string, string>

/** Sends a request that is signed as OAuth 1.0a asks for. Values of a POST go in its body. */
export async function signedRequest(
  keys: OAuthKeys,
  method: 'GET' | 'POST',
  address: string,
  values: Values = {},
  oauthValues: Values = {},
): Promise<Reply> {
  const oauth: Values = {
    oauth_consumer_key: keys.consumerKey,
    oauth_nonce: crypto.randomUUID().replaceAll('-', ''),
    oauth_signature_method: 'HMAC-SHA1',
    oauth_timestamp: String(Math.floor(Date.now() / 1000)),
    oauth_version: '1.0',
    ...(keys.accessTokenKey && { oauth_token: keys.accessTokenKey }),
    ...oauthValues,
  }
  oauth.oauth_signature = await sign(keys, method, address, { ...values, ...oauth })
  const header = Object.entries(oauth).map(([name, value]) => `${encode(name)}="${encode(value)}"`)
  return request(address, {
    method,
    headers: { Authorization: `OAuth ${header.join(', ')}` },
    ...(method === 'GET' ? { query: values } : { form: values }),
  })
}

export async function sign(
  { consumerSecret, accessTokenSecret = '' }: OAuthKeys,
  method: string,
  address: string,
  values: Values,
): Promise<string> {
  const pairs = Object.entries(values).map(([name, value]) => `${encode(name)}=${encode(value)}`)
  const text = [method, address, pairs.sort().join('&')].map(encode).join('&')
  const secret = `${encode(consumerSecret)}&${encode(accessTokenSecret)}`
  const bytes = (part: string) => new TextEncoder().encode(part)
  const algorithm = { name: 'HMAC', hash: 'SHA-1' }
  const key = await crypto.subtle.importKey('raw', bytes(secret), algorithm, false, ['sign'])
  const signature = await crypto.subtle.sign('HMAC', key, bytes(text))
  return btoa(String.fromCharCode(...new Uint8Array(signature)))
}

/** Stricter than the browser's own encoding. */
function encode(text: string): string {
  return encodeURIComponent(text).replace(
    /[!'()*]/g,
    (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
  )
}
