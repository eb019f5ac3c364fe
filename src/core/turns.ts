/**
 * Orders answers by when they were asked for: one that was overtaken by a later answer, or by something that the user has
 * done, is old news.
 *
 *     const asked = turns.ask()
 *     const reply = await request(address)
 *     if (turns.isNews(asked)) show(reply)
 */
export class Turns {
  private last = 0
  private newest = 0

  ask(): number {
    return ++this.last
  }

  /** Whether nothing newer is known. From now on, this is the newest. */
  isNews(asked: number): boolean {
    if (asked <= this.newest) return false
    this.newest = asked
    return true
  }

  /** The user has changed what the answers tell of. */
  changed(): void {
    this.newest = ++this.last
  }
}
