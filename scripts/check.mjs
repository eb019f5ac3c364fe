// Style, types, lint and layers. Runs all of them, so that one look shows everything.

import { fileURLToPath } from 'node:url'
import { run, runTool } from './install.mjs'

const results = [
  runTool('prettier/bin/prettier.cjs', ['--check', '--log-level', 'warn', '.']),
  runTool('typescript/bin/tsc', ['--project', '.']),
  runTool('eslint/bin/eslint.js', ['.']),
  run(process.execPath, [fileURLToPath(new URL('checkLayers.mjs', import.meta.url))]),
]
process.exit(results.every(Boolean) ? 0 : 1)
