import { defineConfig } from 'vitest/config'

export default defineConfig(({ mode }) => ({
  plugins: [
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
