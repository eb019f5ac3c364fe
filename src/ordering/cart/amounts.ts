/** An amount of the configuration or of a line, which may hold thousands separators; undefined when it is none. */
export function readAmount(value: unknown): number | undefined {
  const amount = parseFloat(String(value ?? '').replaceAll(',', ''))
  return Number.isFinite(amount) ? amount : undefined
}

/** The number of hundredths, as card gateways take amounts. */
export function hundredths(amount: number): number {
  return Math.round(amount * 100)
}

/** Rounded to hundredths. */
export function inCents(amount: number): number {
  return hundredths(amount) / 100
}
