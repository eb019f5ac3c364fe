// Style, types, lint and layers. Runs all of them, so that one look shows everything.

import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { root } from './install.mjs'

const tools = [
  ['node_modules/prettier/bin/prettier.cjs', '--check', '--log-level', 'warn', '.'],
  ['node_modules/typescript/bin/tsc', '--project', '.'],
  ['node_modules/eslint/bin/eslint.js', '.'],
  ['scripts/checkLayers.mjs'],
]

/** Prints what a tool says in one piece; tells whether it is content. */
function check([file, ...parameters]) {
  return new Promise((resolve) => {
    execFile(
      process.execPath,
      [join(root, file), ...parameters],
      { cwd: root, maxBuffer: Infinity },
      (error, output, errors) => {
        process.stdout.write(output + errors)
        resolve(!error)
      },
    )
  })
}

const results = await Promise.all(tools.map(check))
process.exitCode = results.every(Boolean) ? 0 : 1
