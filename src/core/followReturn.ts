import { registry } from './registry.ts'

const followers = new Set<() => void>()

/**
 * Tells when somebody looks at the app again, or it has a connection again, until the returned function is called. The same
 * function again is no second follower.
 */
export function followReturn(follower: () => void): () => void {
  followers.add(follower)
  for (const event of ['visibilitychange', 'online']) window.addEventListener(event, tellAll)
  return () => followers.delete(follower)
}

function tellAll(): void {
  if (document.hidden) return
  for (const follower of followers) registry.ask(follower)
}
