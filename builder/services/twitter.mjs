import { areaJson } from '../areas.mjs'

export const settings = (address) => ({
  twitterApiURL: `${address}/twitter/`,
  twitterTweetPageURL: `${address}/viewer`,
  facebookSharePageURL: `${address}/viewer`,
})

/** Where the page of the sign-in leads, as the phone has said before. */
export const remember = () => ({ twitterCallback: '' })

const tokens = (part) => `oauth_token=${part}-token&oauth_token_secret=${part}-secret`

/** What people do there in their own name. Everybody is signed in as Ann, without a password. */
export const endpoints = {
  'POST twitter/oauth/request_token': ({ headers, world }) => {
    const [, callback = ''] = /oauth_callback="([^"]*)"/.exec(headers.authorization) ?? []
    world.twitterCallback = decodeURIComponent(callback)
    return { body: tokens('request') }
  },
  'GET twitter/oauth/authorize': ({ query, world }) => ({
    status: 302,
    headers: {
      Location: `${world.twitterCallback}?oauth_token=${encodeURIComponent(query.oauth_token)}&oauth_verifier=7`,
    },
  }),
  'POST twitter/oauth/access_token': () => ({ body: `${tokens('access')}&user_id=41&screen_name=ann` }),
  'GET twitter/1.1/account/verify_credentials.json': () => ({ body: { id: 41, screen_name: 'ann' } }),
  'POST twitter/1.1/statuses/update.json': ({ form }) => ({ body: { id: 1, text: form.status } }),
  'POST twitter/1.1/friendships/create.json': async ({ form, address }) => {
    const accounts = await areaJson('media', 'accounts.json', address)
    return Object.hasOwn(accounts, form.screen_name)
      ? { body: accounts[form.screen_name] }
      : { status: 404, body: { errors: [{ message: 'User not found.' }] } }
  },
}
