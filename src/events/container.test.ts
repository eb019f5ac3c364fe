import { expect, test } from 'vitest'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { EventsContainer } from './container.ts'
import { feature } from './feature.ts'

test('a card on the bar shows its own events, not those of a namesake before it', () => {
  const tab = (tab_id: string, name: string, pages?: Tab[]): Tab => ({
    tab_id,
    tab_parent_id: '0',
    name,
    label: 'Events',
    pages,
  })
  const other = tab('4', 'event')
  state.json_TabInfo = { tabs: [tab('1', 'tier', [tab('2', 'event')]), tab('3', 'event'), other] }
  expect(new EventsContainer('Events', ['List']).tab?.tab_id).toBe('3')
  feature.tabTypes?.event?.bar?.(other)
  expect(state.widgets.Eventsevent).toMatchObject({ tab: { tab_id: '4' } })
})
