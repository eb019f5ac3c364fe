/** Resolves after a time in ms. */
export function wait(time: number): Promise<undefined> {
  return new Promise((resolve) => setTimeout(resolve, time))
}
