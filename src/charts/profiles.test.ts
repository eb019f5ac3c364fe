import { beforeEach, expect, test, vi } from 'vitest'
import { person } from '../core/person.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { profileRows, profiles } from './profiles.ts'
import { variables } from './variables.ts'

const list = [{ id: '5', profilename: 'Shop', type: 'web' }]
let answers: Record<string, string | undefined> = {}

beforeEach(() => {
  vi.spyOn(userSession, 'getUserId').mockReturnValue(41)
  answers = {
    showprofiles: JSON.stringify({ introduction: list }),
    getactiveprofile: '{"introduction":[{"id":"5"}]}',
  }
  vi.stubGlobal('fetch', (address: string) => {
    const text = answers[/(\w+)\.php5/.exec(address)?.[1] ?? '']
    return text === undefined ? Promise.reject(new TypeError()) : Promise.resolve(new Response(text))
  })
})

test.each([
  ['key missing', { introduction: [], activeProfile: '0' }],
  ['none chosen', { introduction: list }],
  [[], { introduction: list }],
  [[{ id: 5 }], { introduction: list, activeProfile: 5 }],
])('the active profile may be %j', async (introduction, known) => {
  answers.getactiveprofile = JSON.stringify({ introduction })
  await profiles.getAnalyticsProfileData()
  expect(variables.jsonAnalyticsProfile).toEqual(known)
})

test.each([
  ['{"introduction":"{"result":"1"}"}', '6'],
  ['{"introduction":[{"result":1}]}', '6'],
  ['{"introduction":"{"result":"0"}"}', '5'],
  ['', '5'],
])('after %j the active profile is %s', async (answer, active) => {
  await profiles.getAnalyticsProfileData()
  variables.activeProfileID = '6'
  answers.updateprofile = answer
  // The lists mark the active one anew: the user has tapped another.
  const marked = vi.fn()
  profileRows.follow(marked)
  await profiles.updateActiveAnalyticsProfile()
  expect(variables.jsonAnalyticsProfile?.activeProfile).toBe(active)
  expect(marked).toHaveBeenCalledOnce()
})

test('a refresh that fails half-way keeps the rows; another user never sees them', async () => {
  const alert = vi.spyOn(alerts, 'alertConnectionError').mockReturnValue(undefined as never)
  await profiles.getAnalyticsProfileData()
  answers = { showprofiles: '{"introduction":[]}' }
  await profiles.refresh()
  expect(alert).toHaveBeenCalledWith(218)
  expect(profileRows.all()).toEqual(list)

  vi.spyOn(userSession, 'getUserId').mockReturnValue(null)
  person.changed()
  await profiles.followUser()
  expect(profileRows.all()).toEqual([])
})

test('what comes for somebody who has left takes no part in the profiles of the next user', async () => {
  answers.getactiveprofile = '{"introduction":[]}'
  await profiles.getAnalyticsProfileData()
  answers.getactiveprofile = '{"introduction":[{"id":"7"}]}'
  for (const load of ['getAnalyticsProfileData', 'refresh'] as const) {
    const late = profiles[load]()
    person.changed()
    const own = [{ id: '7', profilename: 'Stall', type: 'web' }]
    answers.showprofiles = JSON.stringify({ introduction: own })
    await late
    await profiles.followUser()
    expect(profileRows.all()).toEqual(own)
  }
})
