import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { expect } from 'vitest'
import { noteErrors, touch } from './pageScripts.ts'
import { agents, pictures, titleInFront } from './player.ts'

/** The engine's own browser is wider than a phone, and its question for the position takes room from the page. */
const look = '* { min-width: 0; padding: 0 } infobar { margin-top: -200px }'

/** What has just opened is looked at first. */
const lookTime = 500

/** How long a browser may take to start, in ms. */
const longestStart = 20_000

/** A window of WebKit, the engine of iPhones, and what a person does in it. */
export class IPhone {
  private readonly folder: string
  private readonly programs: ChildProcess[]
  private readonly driver: string
  private session = ''

  private constructor(folder: string, programs: ChildProcess[], driver: string) {
    this.folder = folder
    this.programs = programs
    this.driver = driver
  }

  static async start(): Promise<IPhone> {
    const folder = mkdtempSync(join(tmpdir(), 'player-iphone-'))
    mkdirSync(join(folder, 'gtk-3.0'))
    writeFileSync(join(folder, 'gtk-3.0/gtk.css'), look)
    const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '800x800x24'], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    })
    const [line] = (await once(screen.stdio[3] as Readable, 'data')) as [Buffer]
    // Nobody else has this display, nor the port of its number.
    const display = Number(line)
    const port = 17_000 + display
    const driver = spawn('WebKitWebDriver', [`--port=${port}`, '--replace-on-new-session'], {
      env: {
        ...process.env,
        DISPLAY: `:${display}`,
        XDG_CONFIG_HOME: folder,
        LANG: 'en_GB.UTF-8',
        // Machines without a graphics card have a driver that plays one, and now and then that ends the browser.
        WEBKIT_SKIA_ENABLE_CPU_RENDERING: '1',
      },
      stdio: 'ignore',
    })
    const phone = new IPhone(folder, [driver, screen], `http://127.0.0.1:${port}`)
    while (!(await fetch(`${phone.driver}/status`).catch(() => false))) await wait(50)
    return phone
  }

  /** Opens an address on a new phone. */
  async open(address: string): Promise<void> {
    await this.close()
    const { sessionId } = await this.startBrowser()
    this.session = `/session/${sessionId}`
    await this.call('POST', '/window/rect', { width: 375, height: 768 })
    await this.call('POST', '/url', { url: address })
    await this.evaluate(noteErrors)
  }

  async close(): Promise<void> {
    if (this.session) await this.call('DELETE', '')
    this.session = ''
  }

  async stop(): Promise<void> {
    await this.close()
    for (const program of this.programs) program.kill()
    rmSync(this.folder, { recursive: true })
  }

  /** Runs a function in the page, with values that JSON can hold. */
  async evaluate<Values extends unknown[], Result>(
    step: (...values: Values) => Result | Promise<Result>,
    ...args: Values
  ): Promise<Result> {
    return (await this.call('POST', '/execute/sync', {
      script: `return (${step})(...arguments)`,
      args,
    })) as Result
  }

  /** Waits until something with this name or text can be touched, and taps it. */
  async tap(name: string): Promise<void> {
    await wait(lookTime)
    await expect.poll(() => this.evaluate(touch, name), { message: name, interval: 100 }).toBe('touched')
  }

  /** Types into the field that has the focus. */
  async type(text: string): Promise<void> {
    const keys = [...text].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value })))
    await this.call('POST', '/actions', { actions: [{ type: 'key', id: 'keyboard', actions: keys }] })
  }

  /** The title of the page in front. */
  title(): Promise<string | undefined> {
    return this.evaluate(titleInFront)
  }

  /** All that can be read. */
  text(): Promise<string> {
    return this.evaluate(() => document.body.innerText)
  }

  /** The errors that the page has thrown since it was opened. */
  errors(): Promise<string[]> {
    return this.evaluate(() => globalThis.pageErrors ?? [])
  }

  /** Saves what the screen shows to test-results/. */
  async picture(name: string): Promise<void> {
    const picture = (await this.call('GET', '/screenshot')) as string
    mkdirSync(pictures, { recursive: true })
    writeFileSync(join(pictures, `${name}.png`), Buffer.from(picture, 'base64'))
  }

  /** The driver waits for ever for a browser whose port another program has taken first: then it starts another one. */
  private async startBrowser(): Promise<{ sessionId: string }> {
    const args = ['--automation', '--full-screen', '--time-zone=Europe/London', `--user-agent=${agents.iOS}`]
    const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': { args } } }
    try {
      const limit = AbortSignal.timeout(longestStart)
      return (await this.call('POST', '/session', { capabilities }, limit)) as { sessionId: string }
    } catch (error) {
      if ((error as Error).name !== 'TimeoutError') throw error
      return this.startBrowser()
    }
  }

  private async call(method: string, path: string, body?: object, signal?: AbortSignal): Promise<unknown> {
    const reply = await fetch(this.driver + this.session + path, {
      method,
      body: body && JSON.stringify(body),
      signal,
    })
    const { value } = (await reply.json()) as { value: unknown }
    if (!reply.ok) throw new Error(JSON.stringify(value))
    return value
  }
}
