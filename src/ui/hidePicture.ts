/** For the `@error` of a picture: one that can't be had takes no room. */
export function hidePicture({ target }: Event): void {
  ;(target as HTMLElement).hidden = true
}
