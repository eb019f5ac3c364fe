import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { brotliCompressSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'
import { defineConfig } from 'vitest/config'
import { countryOutlines } from './scripts/countryOutlines.mjs'

export default defineConfig(({ mode }) => ({
  plugins: [
    countryOutlines(),
    previewBuild(mode),
    loadLateCode(),
    preloadFirstScreens(),
    paintBeforeStyles(),
    compileEarly(),
    compressAhead(),
  ],
  base: './',
  build: {
    // The oldest web views that must work.
    target: ['safari15.4', 'chrome99'],
    // The loader has to know the file itself, too.
    modulePreload: {
      polyfill: false,
      resolveDependencies: (file, others) => [...new Set([file, ...others])],
    },
    assetsInlineLimit: 2048,
    rolldownOptions: {
      // A busy machine is no news to somebody who starts the sample.
      checks: { bundlerTimings: false },
      output: { codeSplitting: { includeDependenciesRecursively: false, groups: [chunks()] } },
    },
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'builder/**/*.test.ts'],
    setupFiles: ['tests/unitSetup.ts'],
    // Newer versions of Node.js have a store of their own, which would stand in front of the page's.
    execArgv: process.allowedNodeEnvironmentFlags.has('--experimental-webstorage')
      ? ['--no-experimental-webstorage']
      : [],
    // A machine that does other work, too, takes its time to load all features.
    testTimeout: 30_000,
    restoreMocks: true,
    unstubGlobals: true,
  },
}))

/** What comes together, in one file: on a slow line each file costs a wait of its own. */
function chunks(): Rolldown.CodeSplittingGroup {
  let chunkOf: Map<string, string> | undefined
  return {
    debugName: 'chunks',
    name: (id, modules) => (chunkOf ??= chooseChunks(modules)).get(id) ?? null,
  }
}

/** The chunk of each module, by id. Those that are missing here are left to the bundler. */
function chooseChunks(modules: Rolldown.ChunkingContext): Map<string, string> {
  const idOf = (file: string) => fileURLToPath(new URL(file, import.meta.url))
  /** A module and all that it imports, without what it fetches later. */
  const withImports = (root: string) => {
    const found = new Set([root])
    for (const id of found) for (const next of modules.getModuleInfo(id)?.importedIds ?? []) found.add(next)
    return found
  }
  const chunkOf = new Map<string, string>()

  const common = withImports(idOf('src/common.ts'))
  for (const id of common) chunkOf.set(id, 'common')
  const seen = new Set<string>()
  for (const feature of modules.getModuleInfo(idOf('src/features.ts'))?.dynamicallyImportedIds ?? []) {
    for (const id of withImports(feature)) {
      const isOfUpperStorey = /\/src\/(screen|core|ui|services|shell)\//.test(id)
      const isFetchedAlone = modules.getModuleInfo(id)?.dynamicImporters.length
      if (id.endsWith('.css')) chunkOf.set(id, chunkOf.get(id) ?? 'sheets')
      // Several features use it. Those that every app can reach don't wait for the rest of it.
      else if (isOfUpperStorey && seen.has(id) && !isFetchedAlone)
        chunkOf.set(id, common.has(id) ? 'tools' : 'controls')
      seen.add(id)
    }
  }

  // What comes earlier anyway goes with that: the last word is the start's.
  for (const id of withImports(idOf('src/startData.ts'))) chunkOf.set(id, 'data')
  for (const id of withImports(idOf('src/firstScreens.ts'))) chunkOf.set(id, 'firstScreens')
  for (const id of withImports(idOf('src/main.ts'))) chunkOf.set(id, 'start')
  return chunkOf
}

/** `vite build --mode preview` makes the player of the builder's preview. */
function previewBuild(mode: string): Plugin {
  return {
    name: 'preview-build',
    transformIndexHtml: {
      order: 'pre',
      handler: (html) => (mode === 'preview' ? html.replace('src/main.ts', 'src/preview.ts') : html),
    },
  }
}

/** What Vite puts around each `import()` of a build gives way to the project's own loader. */
function loadLateCode(): Plugin {
  const loader = fileURLToPath(new URL('src/core/lateCode.ts', import.meta.url))
  return {
    name: 'load-late-code',
    enforce: 'pre',
    load: {
      filter: { id: /vite\/preload-helper/ },
      handler: () => `export { loadLateCode as __vitePreload } from ${JSON.stringify(loader)}`,
    },
  }
}

/** The page's own first picture must not wait for the style sheet: what stands before the sheet is drawn at once. */
function paintBeforeStyles(): Plugin {
  return {
    name: 'paint-before-styles',
    transformIndexHtml: {
      order: 'post',
      handler: (html) => {
        const sheet = /\s*<link rel="stylesheet"[^>]*>/.exec(html)?.[0] ?? ''
        return html.replace(sheet, '').replace('</body>', `${sheet.trim()}</body>`)
      },
    },
  }
}

/** Chromium compiles a script that begins with this comment while it arrives, not function by function at first calls. */
function compileEarly(): Plugin {
  return {
    name: 'compile-early',
    generateBundle: {
      order: 'post',
      handler: (_options, bundle) => {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk') file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
        }
      },
    },
  }
}

/** Puts a compressed copy beside each script and style sheet: no server has the time to compress them so well. */
function compressAhead(): Plugin {
  return {
    name: 'compress-ahead',
    writeBundle({ dir = '' }, bundle) {
      for (const name of Object.keys(bundle).filter((one) => /\.(css|js)$/.test(one))) {
        const file = join(dir, name)
        writeFileSync(`${file}.br`, brotliCompressSync(readFileSync(file)))
      }
    },
  }
}

/**
 * What first screens are made of is asked for while the line is idle: after the first answer of the services, but before
 * the start's own code asks for it. See index.html.
 */
function preloadFirstScreens(): Plugin {
  return {
    name: 'preload-first-screens',
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle = {} }) => {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const first = chunks.find(({ name }) => name === 'firstScreens')
        const needed = chunks.filter((chunk) => {
          return (
            chunk === first || (first?.imports.includes(chunk.fileName) && !html.includes(chunk.fileName))
          )
        })
        const link = (attrs: Record<string, string | boolean>) => ({ tag: 'link', attrs })
        const children = needed.flatMap(({ fileName, viteMetadata }) => [
          link({ rel: 'modulepreload', href: `./${fileName}` }),
          ...[...(viteMetadata?.importedCss ?? [])].map((href) =>
            link({ rel: 'preload', as: 'style', crossorigin: true, href: `./${href}` }),
          ),
        ])
        return [{ tag: 'template', attrs: { id: 'next' }, children, injectTo: 'body' }]
      },
    },
  }
}
