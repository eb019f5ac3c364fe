export const printable = {
  /** Only the characters from the blank to "~": some services send others between the parts of their JSON. */
  removeInvalidChar(text: string | null | undefined): string {
    return (text ?? '').replace(/[^ -~]/g, '')
  },
}
