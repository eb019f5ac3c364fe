/** Home, then forty pages and tiers three levels deep: more than any bar or screen holds. */
export function manyTabs(home) {
  const tab = (id, parent, name, label) => ({
    tab_id: String(id),
    tab_parent_id: String(parent),
    name,
    label,
    tab_blob: name === 'blobview' ? `<h1>${label}</h1><p>The text of ${label}.</p>` : '',
  })
  const made = [home]
  for (let number = 1; number <= 40; number++) {
    const id = 1000 + number * 10
    if (number % 5) {
      made.push(tab(id, 0, 'blobview', `Page ${number}`))
      continue
    }
    made.push(
      tab(id, 0, 'tier', `Group ${number}`),
      tab(id + 1, id, 'blobview', `Page ${number} a`),
      tab(id + 2, id, 'tier', `Group ${number} b`),
      tab(id + 3, id + 2, 'blobview', `Page ${number} b 1`),
    )
  }
  return made
}
