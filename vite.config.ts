import { defineConfig } from 'vitest/config'

export default defineConfig({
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
})
