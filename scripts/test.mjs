// Everything that must hold before a change goes in: `npm test`. Installs what is missing, the browser included.

import { fileURLToPath } from 'node:url'
import { installBrowser, installPackages, installWebKit, run, runTool } from './install.mjs'

installPackages()
const env = { PLAYER_BROWSER: installBrowser() }
const leftOut = installWebKit() ? [] : ['--exclude', '**/iPhone.test.ts']
const vitest = (...parameters) => runTool('vitest/vitest.mjs', ['run', ...parameters], env)

const steps = {
  'Style, types and layers': () =>
    run(process.execPath, [fileURLToPath(new URL('check.mjs', import.meta.url))]),
  Build: () => runTool('vite/bin/vite.js', ['build', '--logLevel', 'warn']),
  'Unit tests': () => vitest('--silent=passed-only'),
  'Browser tests': () => vitest('--config', 'tests/vitest.config.ts', ...leftOut),
}

const failed = []
for (const [name, step] of Object.entries(steps)) {
  console.log(`\n— ${name}`)
  if (name === 'Browser tests' && failed.includes('Build')) {
    console.log('Left out: there is no build to test.')
  } else if (!step()) {
    failed.push(name)
  }
}
if (leftOut.length) {
  console.log('\nThe tests on WebKit were left out: they need the packages "webkit2gtk-driver" and "xvfb".')
  if (process.env.CI) failed.push('WebKit')
}
console.log(failed.length ? `\nFailed: ${failed.join(', ')}` : '\nAll passed')
process.exit(failed.length ? 1 : 0)
