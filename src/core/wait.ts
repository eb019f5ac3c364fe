/** Resolves after a time in ms. */
export function wait(time: number): Promise<undefined> {
  return new Promise((resolve) => setTimeout(resolve, time))
}

/** A timer that is later than this has slept with the phone. What came meanwhile is read after it, within this time. In ms. */
const [longestDelay, readingTime] = [1000, 3000]

/**
 * Gives up on an answer after a time in ms, but not on one that came while the phone slept. What it returns is to be called
 * when the answer is there.
 */
export function giveUpAfter(time: number, giveUp: () => void): () => void {
  const end = Date.now() + time
  let timer = setTimeout(() => {
    if (Date.now() - end < longestDelay) giveUp()
    else timer = setTimeout(giveUp, readingTime)
  }, time)
  return () => clearTimeout(timer)
}
