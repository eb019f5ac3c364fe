/** The ways out of the player: every link and page that leaves it goes through here. */
export const leave = {
  /** Sends this window to an address: a call, a message, or a page that takes the player's place. */
  go(address: string): void {
    location.href = address
  },

  /** Opens an address in a window of its own. Browsers allow it only from a tap. */
  open(address: string): void {
    window.open(address, '_blank', 'noopener')
  },
}
