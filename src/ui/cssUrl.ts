/** An address as a CSS value, whatever characters it has. */
export function cssUrl(address: string): string {
  const escaped = address.replace(/["\\]|[\n\r\f]/g, (character) =>
    character === '"' || character === '\\' ? `\\${character}` : `\\${character.charCodeAt(0).toString(16)} `,
  )
  return `url("${escaped}")`
}
