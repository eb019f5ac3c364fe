const first = '[A-PR-UWYZ]'
const second = '[A-HK-Y]'
const inward = '(\\d[ABD-HJLNP-UW-Z]{2})'

/** Every kind of British postcode, as its outward and its inward part. */
const forms = [
  ['(BF1)', '([0-6][ABD-HJLNP-T][ABD-HJLNP-UWYZ])'],
  [`(${first}${second}?\\d\\d?)`, inward],
  [`(${first}\\d[A-HJKMNPR-Y])`, inward],
  [`(${first}${second}\\d[ABEHMNPRVWXY])`, inward],
  ['(GIR)', '(0AA)'],
  // The forces, by number or care of an address.
  ['(BFPO)', '(\\d{1,4})'],
  ['(BFPO)', '(c/o\\s*\\d{1,3})'],
  // Overseas territories.
  ['([A-Z]{4})', '(1ZZ)'],
].map((parts) => new RegExp(`^${parts.join('\\s*')}$`, 'i'))

const anguilla = 'AI-2640'

/** The normal form of a British postcode; false for any other text. */
function checkPostcodeGb(text: string): string | false {
  for (const form of forms) {
    const [, outward, inward] = form.exec(text) ?? []
    if (outward && inward) {
      return `${outward.toUpperCase()} ${inward.toUpperCase().replace(/C\/O\s*/, 'c/o ')}`
    }
  }
  return text.toUpperCase() === anguilla && anguilla
}

function verifyPostcode<Text extends string | null | undefined>(text: Text): Text | string {
  return (text && checkPostcodeGb(text)) || text
}

export const postcodes = {
  /** "m11ae" as "M1 1AE"; a text that is no British postcode stays as it is. */
  verifyPostcode: Object.assign(verifyPostcode, { checkPostcodeGb }),
}
