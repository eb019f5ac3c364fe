import { fileURLToPath } from 'node:url'
import type { Plugin, Rolldown } from 'vite'
import { defineConfig } from 'vitest/config'
import { countryOutlines } from './scripts/countryOutlines.mjs'

export default defineConfig(({ mode }) => ({
  plugins: [
    countryOutlines(),
    previewBuild(mode),
    preloadCommonFeatures(),
    paintBeforeStyles(),
    compileEarly(),
  ],
  base: './',
  build: {
    // The oldest web views that must work.
    target: ['safari15.4', 'chrome99'],
    modulePreload: { polyfill: false },
    assetsInlineLimit: 2048,
    rolldownOptions: {
      output: { codeSplitting: { includeDependenciesRecursively: false, groups: [chunks()] } },
    },
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'builder/**/*.test.ts'],
    setupFiles: ['tests/unitSetup.ts'],
    // A machine that does other work, too, takes its time to load all features.
    testTimeout: 30_000,
    restoreMocks: true,
    unstubGlobals: true,
  },
}))

/**
 * What comes together, in one file: on a slow line each file costs a wait of its own. That is the start, what every app
 * can reach, and what the upper storeys hold for several features, with the style sheets of them all.
 */
function chunks(): Rolldown.CodeSplittingGroup {
  const chunkOf = new Map<string, string>()
  return {
    debugName: 'chunks',
    name: (id, modules) => {
      if (chunkOf.size === 0) {
        const file = (name: string) => fileURLToPath(new URL(name, import.meta.url))
        const drawnIn = (root: string) => {
          const found = new Set([root])
          for (const one of found)
            for (const next of modules.getModuleInfo(one)?.importedIds ?? []) found.add(next)
          return found
        }
        const isFetchedAlone = (one: string) => modules.getModuleInfo(one)?.dynamicImporters.length
        const features = modules.getModuleInfo(file('src/features.ts'))?.dynamicallyImportedIds ?? []
        const upper = /\/src\/(screen|core|ui|services|shell)\//
        const seen = new Set<string>()
        for (const feature of features) {
          for (const one of drawnIn(feature)) {
            if (one.endsWith('.css')) chunkOf.set(one, 'sheets')
            else if (upper.test(one) && seen.has(one) && !isFetchedAlone(one)) chunkOf.set(one, 'controls')
            seen.add(one)
          }
        }
        for (const one of drawnIn(file('src/common.ts'))) chunkOf.set(one, 'common')
        for (const one of drawnIn(file('src/main.ts'))) chunkOf.set(one, 'start')
      }
      return chunkOf.get(id) ?? null
    },
  }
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

/** What every app can reach comes right behind the first download, before that one asks for it. */
function preloadCommonFeatures(): Plugin {
  return {
    name: 'preload-common-features',
    transformIndexHtml: {
      order: 'post',
      handler: (_html, { bundle = {} }) => {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const common = chunks.find(({ name }) => name === 'common')
        const needed = chunks.filter((chunk) => {
          return chunk === common || (!chunk.isEntry && common?.imports.includes(chunk.fileName))
        })
        // After the settings and the script of the start: a browser asks for six files at a time.
        const link = (attrs: Record<string, string | boolean>) => ({
          tag: 'link',
          attrs,
          injectTo: 'body' as const,
        })
        return needed.flatMap(({ fileName, viteMetadata }) => [
          link({ rel: 'modulepreload', href: `./${fileName}` }),
          ...[...(viteMetadata?.importedCss ?? [])].map((href) =>
            link({ rel: 'preload', as: 'style', crossorigin: true, href: `./${href}` }),
          ),
        ])
      },
    },
  }
}
