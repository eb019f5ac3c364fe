import { isRecord } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { local } from '../../core/local.ts'
import { takeTurns } from '../../core/person.ts'
import { protectedStore } from '../../core/protectedStore.ts'
import { jsonOf, type Reply } from '../../core/request.ts'
import { savedCopies } from '../../core/savedCopies.ts'
import { settings } from '../../core/settings.ts'
import { browser } from '../../services/browser.ts'
import { userSession } from '../../services/session.ts'
import { contentHooks } from '../../shell/contentActions.ts'
import { alerts } from '../../ui/alerts.ts'
import { mask } from '../../ui/mask.ts'
import { twitter } from '../twitter.ts'
import { signedRequest, type OAuthKeys } from './oauth.ts'

type Callback = (answer: unknown) => void

/** Time in ms between the end of a message box and what follows it. */
const afterBox = 100

/** Talks to Twitter as the user: signs in, sends a tweet, follows an account. */
export const Twitter = {
  /** Those of the app come from its about document, those of the user from the sign-in. */
  options: { consumerKey: '', consumerSecret: '', callbackUrl: '' } as OAuthKeys & { callbackUrl: string },
  /** The token that a sign-in has begun with, and its secret. */
  requestParams: new URLSearchParams(),

  /** Signs the user in, and then sends a message if there is one. */
  async init(message?: string, callback?: Callback): Promise<void> {
    if (!takeAppKeys()) return refuse("Can't get Twitter key for this app, please try again later")
    if (await takeUserKeys()) {
      if (!(await isVerified())) refuse("Can't connect to twitter - #1")
      return
    }
    mask.show({ msg: 'Loading...' })
    setUserKeys('', '')
    const reply = await call(
      'POST',
      'oauth/request_token',
      {},
      { oauth_callback: Twitter.options.callbackUrl },
    )
    if (reply?.ended !== 'answer') return refuse("Can't connect to twitter #2")
    Twitter.requestParams = new URLSearchParams(reply.text)
    const token = encodeURIComponent(Twitter.requestParams.get('oauth_token') ?? '')
    contentHooks.openChildBrowser(
      `${settings.twitterApiURL}oauth/authorize?oauth_token=${token}`,
      (address) => void Twitter.success(address, message, callback),
      () => mask.hide(),
    )
  },

  /** The browser has reached a page: the callback address ends the sign-in. */
  async success(address: string, message?: string, callback?: Callback): Promise<void> {
    const { options, requestParams } = Twitter
    const answer = address.startsWith(options.callbackUrl) ? new URL(address).searchParams : undefined
    const token = requestParams.get('oauth_token')
    // Another page may lead to the same address, but it doesn't know the token.
    if (!answer || !token || answer.get('oauth_token') !== token) {
      mask.hide()
      return
    }
    // The browser may tell of the page twice: the message is sent once.
    Twitter.requestParams = new URLSearchParams()
    setUserKeys(token, requestParams.get('oauth_token_secret'))
    const verifier = { oauth_verifier: answer.get('oauth_verifier') ?? '' }
    const reply = await call('POST', 'oauth/access_token', {}, verifier)
    if (reply?.ended !== 'answer') {
      mask.hide()
      return
    }
    const user = new URLSearchParams(reply.text)
    setUserKeys(user.get('oauth_token'), user.get('oauth_token_secret'))
    const { accessTokenKey, accessTokenSecret } = options
    await protectedStore.setItem('twttrKey', JSON.stringify({ accessTokenKey, accessTokenSecret }))
    local.keep('twt_user_id', user.get('user_id') ?? '')
    local.keep('twt_app_id', aboutText('app_twitter_key'))
    if (!(await isVerified())) alerts.alert('Sorry', "Can't connect to twitter #3")
    mask.hide()
    browser.close()
    if (message) await Twitter.tweet(message, undefined, callback)
  },

  /** Sends a message, or else follows an account, for a user who has signed in before. */
  async tweet(message?: string, followedName?: string, callback?: Callback): Promise<void> {
    mask.show({ msg: 'Loading...' })
    const isSignedIn = await takeUserKeys()
    if (!takeAppKeys()) return refuse("Can't get Twitter key for this app")
    if (!isSignedIn || !(await isVerified())) return refuse("Can't connect to twitter #5")
    if (message) await Twitter.post(message, callback)
    else if (followedName) await Twitter.follow(followedName)
    else mask.hide()
  },

  async post(message: string, callback?: Callback): Promise<void> {
    const reply = await call('POST', '1.1/statuses/update.json', { status: message, trim_user: 'true' })
    if (reply?.ended !== 'answer') {
      return refuse("Message couldn't be sent to twitter, please try again later. #6")
    }
    mask.hide()
    alerts.alert('Thanks', 'Tweet was posted to twitter', () => {
      setTimeout(() => callback?.(jsonOf(reply)), afterBox)
    })
  },

  async follow(screen_name: string): Promise<void> {
    const user_id = local.getItem('twt_user_id') ?? ''
    const reply = await call('POST', '1.1/friendships/create.json', { screen_name, user_id, follow: 'true' })
    mask.hide()
    const account = reply && jsonOf(reply)
    if (!isRecord(account)) {
      console.warn('The account could not be followed', reply)
      return
    }
    const tabId = twitter.tappedButton.split('-')[1] ?? ''
    // The network counts the new follower later.
    const isNew = twitter.users[tabId]?.followers_count === account.followers_count
    const count = document.getElementById(`TWT_Likes_Count-${tabId}`)
    if (isNew && count) count.textContent = String(Number(account.followers_count) + 1)
    alerts.alert('Thanks', isNew ? 'Thanks for your following!' : 'You already followed it!')
  },

  /** Whether the sign-in belongs to the app's present key. One for another key is forgotten. */
  checkTwitterApp(): boolean {
    takeOwnSignIn()
    if (local.getItem('twt_app_id') === aboutText('app_twitter_key')) return true
    protectedStore.removeItem('twttrKey')
    for (const key of ['twt_user_id', 'twt_app_id']) local.removeItem(key)
    return false
  },
}

/** A request in the user's name. Undefined where the browser can't sign it. */
async function call(
  method: 'GET' | 'POST',
  path: string,
  values?: Record<string, string>,
  oauthValues?: Record<string, string>,
): Promise<Reply | undefined> {
  try {
    return await signedRequest(Twitter.options, method, settings.twitterApiURL + path, values, oauthValues)
  } catch (error) {
    console.warn('The request could not be signed', error)
    return undefined
  }
}

async function isVerified(): Promise<boolean> {
  const reply = await call('GET', '1.1/account/verify_credentials.json', { skip_status: 'true' })
  return reply?.ended === 'answer'
}

/** Completes the app's own keys from its about document. False when one is missing. */
function takeAppKeys(): boolean {
  const { options } = Twitter
  if (!options.consumerKey || !options.consumerSecret || !options.callbackUrl) {
    options.consumerKey = aboutText('app_twitter_key')
    options.consumerSecret = aboutText('app_twitter_secret')
    options.callbackUrl = aboutText('app_twitter_callback_url')
  }
  return Boolean(options.consumerKey && options.consumerSecret && options.callbackUrl)
}

/** Who is logged in to the app writes in their own name only. */
function takeOwnSignIn(): void {
  takeTurns('twt_owner', ['twttrKey', 'twt_user_id', 'twt_app_id'], String(userSession.getUserId()))
}

/** Takes the keys of the last sign-in. False when there are none. */
async function takeUserKeys(): Promise<boolean> {
  takeOwnSignIn()
  await protectedStore.load('twttrKey')
  const keys = readJson(protectedStore.getItem('twttrKey'))
  if (!isRecord(keys)) return false
  setUserKeys(keys.accessTokenKey, keys.accessTokenSecret)
  return true
}

function setUserKeys(key: unknown, secret: unknown): void {
  Object.assign(Twitter.options, { accessTokenKey: key ?? '', accessTokenSecret: secret ?? '' })
}

function aboutText(name: string): string {
  const about = readJson(savedCopies.getAppConfInfoSaved('about'))
  const text = isRecord(about) ? about[name] : undefined
  return typeof text === 'string' ? text : ''
}

function refuse(message: string): void {
  mask.hide()
  alerts.alert('Sorry', message)
}
