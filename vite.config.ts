import { defineConfig } from 'vitest/config'

export default defineConfig(({ mode }) => ({
  plugins: [
    {
      // What every app needs comes right behind the first download, before that one asks for it.
      name: 'preload-everywhere',
      transformIndexHtml: {
        order: 'post',
        handler: (_html, { bundle }) => {
          const files = Object.values(bundle ?? {})
          const chunk = files.find((file) => file.type === 'chunk' && file.name === 'everywhere')
          const styles = files.filter((file) => /everywhere.*\.css$/.test(file.fileName))
          return [
            ...(chunk ? [{ tag: 'link', attrs: { rel: 'modulepreload', href: `./${chunk.fileName}` } }] : []),
            ...styles.map(({ fileName }) => ({
              tag: 'link',
              attrs: { rel: 'preload', as: 'style', crossorigin: true, href: `./${fileName}` },
            })),
          ]
        },
      },
    },
    {
      // `vite build --mode preview` makes the player of the builder's preview.
      name: 'preview-build',
      transformIndexHtml: {
        order: 'pre',
        handler: (html) => (mode === 'preview' ? html.replace('src/main.ts', 'src/preview.ts') : html),
      },
    },
  ],
  base: './',
  build: {
    // The oldest web views that must work.
    target: ['safari15.4', 'chrome99'],
    modulePreload: { polyfill: false },
    assetsInlineLimit: 2048,
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'builder/**/*.test.ts'],
    restoreMocks: true,
    unstubGlobals: true,
  },
}))
