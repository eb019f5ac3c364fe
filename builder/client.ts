import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'

/** How the stand-in answers a path until told otherwise. With nothing but a delay the usual answer follows. */
interface Order {
  /** The end of the path, such as "getTabs.php"; "*" for every request. */
  path: string
  /** Only for requests that name this app. */
  appcode?: string
  /** Only for requests with this text in one of their fields. */
  sent?: string
  status?: number
  /** JSON or, as it stands, text. */
  body?: unknown
  /** In ms; or until `restore` is called for the path. */
  delay?: number | 'restored'
  /** Close the connection without an answer. */
  drop?: boolean
  /** Do what is asked, but let the connection break in the middle of the answer. */
  lose?: boolean
  /** Do what is asked, but answer so many ms later. */
  hold?: number
  /** How often; always when left out. */
  times?: number
}

/** A tab as the builder sends it. What is left out is that of a plain open tab on the bar. */
export interface SampleTab {
  tab_id: string
  name: string
  label?: string
  [member: string]: unknown
}

/** What differs from an app's own documents. */
export interface AppChanges {
  /** All tabs; a plain home comes first when there is none among them. */
  tabs?: SampleTab[]
  about?: Record<string, unknown>
  appearance?: Record<string, unknown>
}

/** A request as the stand-in got it. */
interface Received {
  method: string
  path: string
  query: Record<string, unknown>
  form: Record<string, unknown>
  headers: Record<string, string>
  /** When, in ms since 1970. */
  at: number
}

/** The stand-in services in a process of their own, as tests see them. */
export interface Services {
  address: string
  /** Address of the served player, without a slash at its end; empty when it serves none. */
  player: string
  answer(order: Order): Promise<void>
  /** Forgets the orders, or those for one path and perhaps one app; users and requests stay. */
  restore(path?: string, appcode?: string): Promise<void>
  /** Gives an app other documents until the test ends; the ones left out stay as they are. */
  change(appcode: string, documents: AppChanges): Promise<void>
  /** Back to the state after the start. Throws when the player has asked for something that no endpoint answers. */
  reset(): Promise<void>
  /** Changes how long the tokens last that are given out from now on, and what a sent message is answered with. */
  rules(rules: { accessSeconds?: number; refreshSeconds?: number; tellsOnlyLastId?: boolean }): Promise<void>
  /** The requests so far, oldest first, whose path ends so. */
  requests(path?: string): Promise<Received[]>
  /** The orders and bookings that have arrived, each with the number of its payments. Status 0 needs none. */
  books(): Promise<{ id: string; status: number; payments: number }[]>
  /** The usage events that arrived. */
  events(): Promise<Record<string, unknown>[]>
  /** A document of an app as the player gets it, to change it and hand it to `answer`. */
  document(appcode: string, name: 'appearance' | 'about'): Promise<Record<string, unknown>>
  document(appcode: string, name: 'tabs'): Promise<{ tabs: SampleTab[] }>
  stop(): Promise<void>
}

/** Starts the stand-in on free ports; with a folder it also serves the player built there. */
export async function startServices(playerFolder?: string): Promise<Services> {
  const program = fileURLToPath(new URL('server.mjs', import.meta.url))
  const parameters = playerFolder ? ['--player', playerFolder] : []
  // "--attached": the process ends with this one, also when this one is killed.
  const child = spawn(process.execPath, [program, '--attached', ...parameters], {
    stdio: ['pipe', 'pipe', 'inherit'],
    // The phones of the tests are there, too: both must have the same day.
    env: { ...process.env, TZ: 'Europe/London' },
  })
  const [line] = (await once(child.stdout, 'data')) as [Buffer]
  const [address = '', player = ''] = line.toString().trim().split(' ')

  const call = async (path: string, body?: object): Promise<unknown> => {
    const reply = await fetch(`${address}/${path}`, body && { method: 'POST', body: JSON.stringify(body) })
    if (!reply.ok) throw new Error(`${path}: ${reply.status} ${await reply.text()}`)
    return reply.json()
  }
  const files = { appearance: 'getAppearance.php', about: 'getAbout.php', tabs: 'getTabs.php' }

  return {
    address,
    player,
    answer: async (order) => void (await call('control/answer', order)),
    restore: async (path, appcode) => void (await call('control/restore', { path, appcode })),
    change: async (appcode, documents) => void (await call('control/change', { appcode, ...documents })),
    reset: async () => {
      const missing = (await call('control/reset', {})) as string[]
      if (missing.length > 0) throw new Error(`No endpoint answers ${missing.join(', ')}`)
    },
    rules: async (rules) => void (await call('control/rules', rules)),
    requests: async (path = '') =>
      (await call(`control/requests?path=${encodeURIComponent(path)}`)) as Received[],
    books: async () => (await call('control/books')) as never,
    events: async () => (await call('control/events')) as Record<string, unknown>[],
    document: async (appcode: string, name: keyof typeof files) =>
      (await call(`services/${files[name]}?appcode=${encodeURIComponent(appcode)}`)) as never,
    stop: async () => {
      if (child.exitCode !== null) return
      const ended = once(child, 'exit')
      child.kill()
      await ended
    },
  }
}
