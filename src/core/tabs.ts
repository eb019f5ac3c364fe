import { recordsIn } from './isRecord.ts'
import type { Tab } from './types.ts'

const texts = ['tab_id', 'tab_parent_id', 'name', 'label'] as const

/** The tabs of a downloaded list. What names them is a text, also when the service has sent a number, null or nothing. */
export function readTabs(list: unknown): Tab[] {
  return recordsIn<Tab>(list).map((tab) => {
    for (const key of texts) tab[key] = String(tab[key] ?? '')
    return tab
  })
}

export function isTopLevel({ tab_parent_id: parent }: Tab): boolean {
  return ['0', ''].includes(String(parent))
}
