import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Starts a browser for measuring. The driver of the tests would have it note which line of code has made each request, and
 * that alone delays a start by a tenth of a second. `openPhone` opens a page like a new phone, with an empty cache.
 */
export function startPhoneBrowser(program) {
  const profile = mkdtempSync(join(tmpdir(), 'player-bench-'))
  const parameters = ['--headless', '--remote-debugging-pipe', '--no-sandbox', `--user-data-dir=${profile}`]
  const browser = spawn(program, parameters, { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] })
  const [toBrowser, fromBrowser] = browser.stdio.slice(3)
  const asked = new Map()
  /** By page: what to call once it has left for another address. */
  const leaving = new Map()
  let [count, rest] = [0, '']
  fromBrowser.setEncoding('utf8').on('data', (text) => {
    const messages = (rest + text).split('\0')
    rest = messages.pop()
    for (const { id, result, error, method, sessionId } of messages.map((message) => JSON.parse(message))) {
      if (method === 'Page.frameNavigated') leaving.get(sessionId)?.()
      const [resolve, reject] = asked.get(id) ?? []
      if (error) reject?.(new Error(error.message))
      else resolve?.(result)
      asked.delete(id)
    }
  })
  const ask = (method, params = {}, sessionId = undefined) =>
    new Promise((resolve, reject) => {
      asked.set(++count, [resolve, reject])
      toBrowser.write(`${JSON.stringify({ id: count, method, params, sessionId })}\0`)
    })

  return {
    async openPhone({ cpu, latency = 0, bytesPerSecond = -1 }) {
      const { browserContextId } = await ask('Target.createBrowserContext')
      const { targetId } = await ask('Target.createTarget', { url: 'about:blank', browserContextId })
      const { sessionId } = await ask('Target.attachToTarget', { targetId, flatten: true })
      const tell = (method, params) => ask(method, params, sessionId)
      const size = { width: 375, height: 667, deviceScaleFactor: 1, mobile: true }
      await tell('Emulation.setDeviceMetricsOverride', size)
      await tell('Emulation.setTouchEmulationEnabled', { enabled: true })
      await tell('Emulation.setCPUThrottlingRate', { rate: cpu })
      await tell('Network.enable')
      await tell('Network.emulateNetworkConditions', {
        offline: false,
        latency,
        downloadThroughput: bytesPerSecond,
        uploadThroughput: bytesPerSecond,
      })
      await tell('Page.enable')

      /** Runs a function in the page, with values that JSON can hold. */
      const evaluate = async (step, ...values) => {
        const expression = `(${step})(${values.map((value) => JSON.stringify(value)).join()})`
        const options = { expression, awaitPromise: true, returnByValue: true }
        const { result, exceptionDetails } = await tell('Runtime.evaluate', options)
        if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
        return result.value
      }
      return {
        /** Runs a script in each page before the page's own. */
        prepare: (source) => tell('Page.addScriptToEvaluateOnNewDocument', { source }),
        /** Ends when the first bytes of the page are there. */
        async go(url) {
          const left = new Promise((resolve) => leaving.set(sessionId, resolve))
          await tell('Page.navigate', { url })
          await left
        },
        evaluate,
        close: () => ask('Target.disposeBrowserContext', { browserContextId }),
      }
    },

    async stop() {
      const ended = new Promise((resolve) => browser.once('exit', resolve))
      // Debian starts the browser by a script, which could be ended without it.
      void ask('Browser.close')
      await ended
      rmSync(profile, { recursive: true, force: true })
    },
  }
}
