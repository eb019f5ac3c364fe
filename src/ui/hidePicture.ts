/** For the `@error` of a picture: one that can't be had takes no room. */
export function hidePicture({ target }: Event): void {
  ;(target as HTMLElement).hidden = true
}

/** For one whose place is to stay free, so that what stands around it stays in line. Works on what holds the picture, too. */
export const clearPicture = {
  capture: true,
  handleEvent({ target }: Event): void {
    ;(target as HTMLElement).style.visibility = 'hidden'
  },
}
