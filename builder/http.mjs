import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { pipeline, Readable } from 'node:stream'
import { brotliCompressSync, constants } from 'node:zlib'

const types = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mp4': 'video/mp4',
  '.map': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.woff2': 'font/woff2',
}

/** Starts on the loopback address, on a free port when the given one is taken; gives the address without a slash. */
export function listen(server, port) {
  // Only the other side ends a connection: a request that meets the end of one would be lost.
  server.keepAliveTimeout = 0
  return new Promise((resolve, reject) => {
    server.on('error', (error) => {
      if (error.code === 'EADDRINUSE' && port) server.listen((port = 0), '127.0.0.1')
      else reject(error)
    })
    server.on('listening', () => resolve(`http://127.0.0.1:${server.address().port}`))
    server.listen(port, '127.0.0.1')
  })
}

export async function readBody(request) {
  const parts = []
  for await (const part of request) parts.push(part)
  return Buffer.concat(parts).toString('utf8')
}

/** The query and the form-encoded body, nested names like `a[0][b]` as nested records. */
export async function readFields(request, url) {
  const body = await readBody(request)
  const isForm = /x-www-form-urlencoded/.test(request.headers['content-type'] ?? '')
  return { query: nested(url.searchParams), form: isForm ? nested(new URLSearchParams(body)) : nested([]) }
}

function nested(pairs) {
  const result = Object.create(null)
  for (const [name, value] of pairs) {
    const path = [name.replace(/\[.*/s, ''), ...[...name.matchAll(/\[([^\]]*)\]/g)].map((match) => match[1])]
    let record = result
    path.forEach((part, depth) => {
      const key = part === '' && depth > 0 ? String(Object.keys(record).length) : part
      if (depth === path.length - 1) record[key] = value
      else record = typeof record[key] === 'object' ? record[key] : (record[key] = Object.create(null))
    })
  }
  return result
}

/**
 * A reply is `{ status?, type?, body?, headers? }`; a body that isn't text or bytes is sent as JSON, a stream as it
 * comes.
 */
export function send(request, response, reply) {
  const { status = 200, headers = {} } = reply
  if (reply.body instanceof Readable) {
    response.writeHead(status, { 'Content-Type': reply.type, ...headers })
    // Whoever ends it, the other side is told.
    return void pipeline(reply.body, response, () => {})
  }
  const raw = typeof reply.body === 'string' || Buffer.isBuffer(reply.body)
  let body = Buffer.from(raw ? reply.body : reply.body === undefined ? '' : JSON.stringify(reply.body))
  const type = reply.type ?? (raw ? 'text/plain; charset=utf-8' : types['.json'])
  response.setHeader('Content-Type', type)
  response.setHeader('Cache-Control', 'no-cache')
  const isCompressed = response.hasHeader('Content-Encoding')
  if (!isCompressed && body.length > 1024 && /text|json|svg/.test(type) && takesBrotli(request)) {
    body = brotliCompressSync(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } })
    response.setHeader('Content-Encoding', 'br')
  }
  if (status !== 204) response.setHeader('Content-Length', body.length)
  response.writeHead(status, headers)
  response.end(request.method === 'HEAD' ? undefined : body)
}

/** Sends a file, or its compressed copy where there is one, or "not found". */
export async function sendFile(request, response, file, headers) {
  const read = (path) => readFile(path).catch(() => undefined)
  const compressed = file && takesBrotli(request) ? await read(`${file}.br`) : undefined
  const body = compressed ?? (file && (await read(file)))
  if (!body) return send(request, response, { status: 404, body: 'Not found' })
  if (compressed) response.setHeader('Content-Encoding', 'br')
  return send(request, response, { type: types[extname(file)] ?? 'application/octet-stream', body, headers })
}

function takesBrotli({ headers }) {
  return /\bbr\b/.test(headers['accept-encoding'])
}

/** Text for a place inside HTML, attributes included. */
export function escapeHtml(text) {
  return String(text).replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
}
