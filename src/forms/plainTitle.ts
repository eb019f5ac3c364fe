/** The words of a title, whose markup not every place can show. */
export function plainTitle(title = ''): string {
  if (!/[<&]/.test(title)) return title
  return new DOMParser().parseFromString(title, 'text/html').body.textContent ?? ''
}
