import { wait } from './wait.ts'

/** Resolves once the browser has drawn what is there now. It draws nothing in a hidden window: then it does so soon. */
export function drawn(): Promise<unknown> {
  const frame = new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  return Promise.race([frame, wait(500)])
}
