// Plays the sample app: installs what is missing, builds the player and serves it with the stand-in services.
// PORT chooses the port of the player, 4000 by default; the services take the next one.
// Where a port is taken they take a free one.

import { spawn } from 'node:child_process'
import { installPackages, root, runTool } from './install.mjs'

installPackages()
if (!runTool('vite/bin/vite.js', ['build', '--logLevel', 'warn'])) process.exit(1)

const port = Number(process.env.PORT ?? 4000)
const ports = ['--player-port', String(port), '--port', String(port && port + 1)]
const services = spawn(process.execPath, ['builder/server.mjs', '--attached', '--player', 'dist', ...ports], {
  cwd: root,
  stdio: ['pipe', 'pipe', 'inherit'],
})
services.stdout.once('data', (line) => {
  const [, player] = String(line).trim().split(' ')
  console.log(`
  The sample app:  ${player}/
  Without frame:   ${player}/cafe/  (in a window that is higher than wide)

  Ctrl-C ends it.
`)
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => services.kill())
services.on('exit', (code) => process.exit(code ?? 0))
