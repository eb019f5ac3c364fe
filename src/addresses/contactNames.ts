/** The first word is the first name, the others are the last name. */
export function splitFullName(name: unknown): { firstname: string; lastname: string } {
  const [firstname = '', ...others] = typeof name === 'string' ? name.split(' ') : []
  return { firstname: firstname.trim(), lastname: others.join(' ') }
}

export function joinFullName(firstname?: string, lastname?: string): string {
  return [firstname, lastname].filter(Boolean).join(' ')
}
