import { appcodes } from '../apps/apps.mjs'

/** `messages`: each with its thread, which is named by the customer or, before a login, by the device. */
export const remember = () => ({ messages: [], phonePushes: [] })

/** The player leaves the first id to threads that nobody has written in. */
const firstId = 2

export const endpoints = {
  'GET services/getMessage.php': ({ query, world }) => {
    const thread = query.user_id || query.device_uuid
    const known = Number(query.last_message_id) || 0
    const unseen = world.messages.filter((one) => one.thread === thread && Number(one.message_id) > known)
    if (!query.user_message) return { body: { messages: unseen } }
    const sent = {
      thread,
      message_id: String(world.messages.length + firstId),
      message_body: query.user_message,
      message_type: query.message_type,
      message_attachment: 'null',
    }
    world.messages.push(sent)
    // Besides, the service may tell only how far the thread is: what lies between comes with the next question.
    return unseen.length > 0 && !world.rules.tellsOnlyLastId
      ? { body: { messages: [...unseen, sent] } }
      : { body: { last_message_id: sent.message_id, messages: [] } }
  },

  'GET services/pushAPI.php': ({ query, world }) => {
    world.phonePushes.push(query)
    return { body: { success: true } }
  },

  'POST services/getAppAuth.php': ({ form, address }) => ({ body: [logIn(form, address)] }),
}

/** The owner of the café has two apps. Anybody may look at an app whose code they know. */
function logIn({ action, username, password, token, appcode }, address) {
  const owner = { auth_status: 'success', user_id: '7' }
  if (action === 'session') {
    if (token !== 'once') return { auth_status: 'fail' }
    return { ...owner, app_code: `actionlist::${appcode}`, admin_appcode: appcode }
  }
  if (username === 'owner@wrenfold.example' && password === 'kettle') {
    const app = (app_code, status) => ({ app_code, status, icon: `${address}/cdn/app/icons/cup.svg` })
    return { ...owner, account_apps: [app('wrenfold', 'Live'), app('wrenfold-events', 'Draft')] }
  }
  if (!password && appcodes().includes(username)) return { auth_status: 'appcodepass', app_code: username }
  return { auth_status: 'fail' }
}
