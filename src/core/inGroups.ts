/** Brings records of the same group together; the groups stand in the order of their first records. */
export function inGroups<T, Group>(records: readonly T[], groupOf: (record: T) => Group): T[] {
  const groups = new Map<Group, T[]>()
  for (const record of records) {
    const group = groupOf(record)
    const others = groups.get(group)
    if (others) others.push(record)
    else groups.set(group, [record])
  }
  return [...groups.values()].flat()
}
