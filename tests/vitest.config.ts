import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'

/** What a person does in a browser, on the built player: needs `npm run build` first. */
export default defineConfig({
  test: {
    dir: import.meta.dirname,
    include: ['**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 30_000,
    // A busy machine takes its time.
    expect: { poll: { timeout: 15_000 } },
    // Every file has a browser of its own, and often waits for it.
    maxWorkers: Math.ceil(availableParallelism() * 1.5),
  },
})
