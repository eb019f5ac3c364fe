import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

/** What a person does in a browser, on the built player: needs `npm run build` first. */
export default defineConfig({
  test: {
    dir: import.meta.dirname,
    include: ['**/*.test.ts'],
    // Every wait for the page has a limit of its own. On a busy machine many that are in time add up.
    testTimeout: 240_000,
    hookTimeout: 60_000,
    // A busy machine takes its time.
    expect: { poll: { timeout: 15_000 } },
    // Every file has a browser of its own, which keeps two processors busy: with more at once all only wait longer.
    maxWorkers: Math.ceil(availableParallelism() / 2),
  },
})
