// A small stand-in for the builder's services, for `npm start` and the tests.
//
//   node builder/server.mjs [--port 4000] [--player dist] [--player-port 4001] [--attached]
//
// Listens on 127.0.0.1, on a free port unless one is given, and prints its address as one line. With `--player`
// it also serves the built player on a second origin and prints both addresses, separated by a blank. With
// `--attached` it ends with the process that started it. README.md in this folder describes the rest.

import { createServer } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { careless } from './careless.mjs'
import { createControl } from './control.mjs'
import { listen, readFields, send, sendFile } from './http.mjs'
import { pictureFile } from './pictures.mjs'
import { createPlayerServer } from './player.mjs'
import { createWorld, endpoints } from './services.mjs'

const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '0' },
    player: { type: 'string' },
    'player-port': { type: 'string', default: '0' },
    attached: { type: 'boolean', default: false },
  },
})

let address = ''
let world = createWorld()
const control = createControl({
  world: () => world,
  reset: () => {
    world = createWorld()
  },
})

const server = createServer((request, response) => {
  answer(request, response).catch((error) => {
    console.error(`${request.method} ${request.url}:`, error)
    if (response.headersSent) response.destroy()
    else send(request, response, { status: 500, body: 'The stand-in failed; see its console.' })
  })
})

async function answer(request, response) {
  const url = new URL(request.url, address)
  const path = url.pathname.slice(1)
  if (path === 'control' || path.startsWith('control/')) {
    return send(request, response, await control.command(request, url))
  }

  // The player comes from another origin, with any header it likes.
  response.setHeader('Access-Control-Allow-Origin', '*')
  if (request.method === 'OPTIONS') {
    response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, DELETE')
    response.setHeader(
      'Access-Control-Allow-Headers',
      request.headers['access-control-request-headers'] ?? '',
    )
    return send(request, response, { status: 204 })
  }

  const { query, form } = await readFields(request, url)
  const received = { method: request.method, path, query, form, headers: request.headers }
  const told = await control.answerFor(received)
  if (told?.drop) return request.socket.destroy()
  const name = `${request.method} ${path}`
  // A test that looks what the services have is no page, and gets it as it is.
  const written = (reply) => (request.headers.origin === undefined ? reply : careless(reply, name))
  if (told?.reply) return send(request, response, written(told.reply))

  // Kept for a while, as from a content network: a start without a connection has its pictures.
  const kept = { 'Cache-Control': 'max-age=600' }
  if (path.startsWith('cdn/')) return sendFile(request, response, pictureFile(path.slice(4)), kept)
  const endpoint = Object.hasOwn(endpoints, name) ? endpoints[name] : undefined
  if (!endpoint) {
    control.unknown.add(name)
    return send(request, response, { status: 404, body: 'Not found' })
  }
  const reply = await endpoint({ ...received, fields: { ...query, ...form }, world, address })
  if (told?.hold) await wait(told.hold)
  if (told?.lose) return breakOff(response)
  return send(request, response, written(reply))
}

/** With a part of the answer there, no browser asks once more by itself. */
function breakOff(response) {
  response.writeHead(200, { 'Content-Length': 1000 })
  response.write(' ', () => response.destroy())
}

address = await listen(server, Number(options.port))
if (options.player === undefined) {
  console.log(address)
} else {
  const player = createPlayerServer({ folder: options.player, services: address })
  console.log(address, await listen(player, Number(options['player-port'])))
}
if (options.attached) process.stdin.on('end', () => process.exit()).resume()
