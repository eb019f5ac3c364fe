/** An amount of the configuration or of a line, which may hold thousands separators; undefined when it is none. */
export function readAmount(value: unknown): number | undefined {
  const amount = parseFloat(String(value ?? '').replaceAll(',', ''))
  return Number.isFinite(amount) ? amount : undefined
}

/** Rounded to hundredths. */
export function inCents(amount: number): number {
  return Math.round(amount * 100) / 100
}
