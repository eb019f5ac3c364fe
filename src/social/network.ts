import { isRecord } from '../core/isRecord.ts'
import { hasError, jsonOf, request } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { socialFeeds, type FeedPart } from './socialHelper.ts'

interface Question {
  /** Of the builder's service, which asks the network. */
  path: string
  query: Record<string, unknown>
}

interface Answer {
  value: unknown
  text: string
}

/** Time in ms for an answer. */
const patience = 20_000

/** Gives the answer, null when the network has refused it, or undefined without a connection. */
export async function askNetwork({ path, query }: Question): Promise<Answer | null | undefined> {
  const reply = await request(`${settings.serviceURL}${path}`, {
    query: { appcode: settings.appcode, ...query },
    timeout: patience,
  })
  if (reply.ended !== 'answer') return undefined
  const value = jsonOf(reply)
  const isGiven = Array.isArray(value) || (isRecord(value) && !hasError(value) && !value.errors)
  if (isGiven) return { value, text: reply.text }
  console.warn(`No answer from ${path}`, value)
  return null
}

/**
 * Fetches profile and posts of a tab side by side; its masthead shows each step. `take` gets what the network has sent, or
 * null: without a connection, what is known stays. False when the posts could not be had.
 */
export async function fetchParts(
  tabId: string,
  questions: Record<FeedPart, Question>,
  take: Record<FeedPart, (answer: Answer | null) => void>,
): Promise<boolean> {
  const fetchPart = async (part: FeedPart) => {
    const answer = await askNetwork(questions[part])
    socialFeeds.stopLoading(tabId, part)
    if (answer !== undefined) take[part](answer)
    socialFeeds.updateSocialPanels([tabId])
    return Boolean(answer)
  }
  socialFeeds.startLoading(tabId)
  socialFeeds.updateSocialPanels([tabId])
  const [hasPosts] = await Promise.all([fetchPart('feed'), fetchPart('info')])
  return hasPosts
}
