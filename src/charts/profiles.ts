import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { person } from '../core/person.ts'
import { request } from '../core/request.ts'
import { storedJson } from '../core/storedJson.ts'
import { Store } from '../screen/index.ts'
import { userSession } from '../services/session.ts'
import { alerts } from '../ui/alerts.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { analyticsAddress, analyticsQuery, startPatience, userKey } from './service.ts'
import type { AnalyticsProfile, AnalyticsProfiles } from './types.ts'
import { variables } from './variables.ts'

/** The user's profiles, for the lists that show them. */
export const profileRows = new Store<AnalyticsProfile>()

/** What the service says to somebody it doesn't know. */
const refusals: readonly unknown[] = ['key incorrect', 'key missing']

/** For whom they were loaded, as `person` counts. */
let loadedFor = person.changes
let loading = Promise.resolve()

/** The profiles that the user has at the analytics service. Questions are about the active one. */
export const profiles = {
  /** Loads them for the start. */
  getAnalyticsProfileData(): Promise<void> {
    return (loading = loadAll())
  },

  async getActiveAnalyticsProfile(): Promise<void> {
    if ((await loadActive()) === false) take(storedProfiles())
  },

  /** Loads them anew. Those on show stay when that fails; the user is told. */
  async refresh(): Promise<void> {
    const before = variables.jsonAnalyticsProfile
    const isListed = await loadList()
    if (isListed === undefined) return
    const error = !isListed ? 222 : (await loadActive()) === false ? 218 : undefined
    if (!error) return
    if (before) take(before)
    alerts.alertConnectionError(error)
  },

  onSuccessGetAnalyticsProfileData(text: string): void {
    take(readProfiles(readJson(text)))
  },

  onSuccessGetActiveAnalyticsProfile(text: string): void {
    const answer = readJson(text)
    const active = isRecord(answer) ? answer.introduction : undefined
    if (!isRecord(answer) || refusals.includes(active)) {
      take({ introduction: [], activeProfile: '0' })
      return
    }
    const id = firstOf(active)?.id as AnalyticsProfile['id'] | undefined
    const known = variables.jsonAnalyticsProfile ?? { introduction: [] }
    if (id != null && !known.activeProfile) take({ ...known, activeProfile: id })
  },

  /** Makes the profile that the user has tapped the active one. */
  async updateActiveAnalyticsProfile(): Promise<void> {
    const id = variables.activeProfileID
    if (id === undefined) return
    const query = analyticsQuery({ key: userKey(), id })
    const reply = await person.ifStillHere(waitingRequest(analyticsAddress('updateprofile'), query, ''))
    if (!reply) return
    const known = { introduction: [], ...variables.jsonAnalyticsProfile }
    const isActive = reply.ended === 'answer' && String(resultIn(reply.text)) === '1'
    // Where it has not become the active one, the mark goes back: questions are still about the one before.
    take(isActive ? { ...known, activeProfile: id } : known)
  },

  /** Those of whoever is at the phone. Resolves once they are here: the start may still be loading them. */
  async followUser(): Promise<void> {
    if (loadedFor === person.changes) return loading
    take({ introduction: [] })
    if (userSession.getUserId() !== null) await profiles.getAnalyticsProfileData()
  },
}

async function loadAll(): Promise<void> {
  const isListed = await loadList()
  if (isListed) await profiles.getActiveAnalyticsProfile()
  else if (isListed === false) take(storedProfiles())
  // The start may be waiting for those of whoever has come.
  else void profiles.followUser()
}

async function loadList(): Promise<boolean | undefined> {
  return load('showprofiles', (text) => profiles.onSuccessGetAnalyticsProfileData(text))
}

async function loadActive(): Promise<boolean | undefined> {
  return load('getactiveprofile', (text) => profiles.onSuccessGetActiveAnalyticsProfile(text))
}

/** False when there was no answer; undefined when somebody else is at the phone by then. */
async function load(endpoint: string, use: (text: string) => void): Promise<boolean | undefined> {
  const options = { ...analyticsQuery({ key: userKey() }), timeout: startPatience }
  const reply = await person.ifStillHere(request(analyticsAddress(endpoint), options))
  if (reply?.ended === 'answer') use(reply.text)
  return reply && reply.ended === 'answer'
}

function take(answer: AnalyticsProfiles): void {
  loadedFor = person.changes
  variables.jsonAnalyticsProfile = answer
  profileRows.load(answer.introduction)
}

function storedProfiles(): AnalyticsProfiles {
  return readProfiles(storedJson('AnalyticsProfile'))
}

function readProfiles(answer: unknown): AnalyticsProfiles {
  if (!isRecord(answer) || !Array.isArray(answer.introduction)) return { introduction: [] }
  return { ...answer, introduction: answer.introduction.filter(isRecord) as unknown as AnalyticsProfile[] }
}

/** What became of a change. The service writes a record into a text without marking its quotes. */
function resultIn(text: string): unknown {
  const answer = readJson(text.replace(/\{"introduction":"/i, '{"introduction":[').replace('}"}', '}]}'))
  return firstOf(isRecord(answer) ? answer.introduction : undefined)?.result
}

function firstOf(list: unknown): Record<string, unknown> | undefined {
  const first: unknown = Array.isArray(list) ? list[0] : undefined
  return isRecord(first) ? first : undefined
}
