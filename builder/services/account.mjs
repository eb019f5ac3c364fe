import { appDocument } from '../apps/apps.mjs'
import { billOf, creditOf, recentActions } from '../actions.mjs'
import { escapeHtml } from '../http.mjs'
import { areaOf } from './ordering.mjs'
import { addUser, authorised, issueToken, sampleUsers, userByEmail, userOf, userOfToken } from '../users.mjs'
import { customerAction, customerActions } from './ownerTools.mjs'

const verificationCode = '2468'

/** `accessSeconds` and `refreshSeconds` are how long tokens last; tests change them. */
export const remember = () => ({
  users: sampleUsers(),
  /** Token → { user, kind: 'access' or 'refresh', expires in ms }. */
  tokens: new Map(),
  /** Verification code asked for → the e-mail address it was sent to. */
  codes: new Map(),
  rules: { accessSeconds: 3600, refreshSeconds: 90 * 24 * 3600 },
  /** What forms have sent, besides those that register somebody. */
  forms: [],
})

export const settings = (address) => ({
  facebookKitURL: '',
  facebookLoginSuccessURL: `${address}/connect/login_success.html`,
})

function accountDetails(user, world) {
  return {
    user_username: user.email,
    user_fullname: user.name,
    user_email: user.email,
    user_phone: user.phone,
    user_loyalty_available: creditOf(world, user).toFixed(2),
    user_total_spend: user.spent,
  }
}

function updateUser({ form, world, ...request }) {
  const taken = userByEmail(world, form.user_email)
  if (form.submissionType === 'create') {
    if (!form.user_email || !form.user_password) {
      return { body: { status: 'error', message: 'Please fill in your e-mail address and a password' } }
    }
    if (taken) return { body: { status: 'error', message: 'E-mail already used' } }
    const addresses = form.addressData
      ? [{ ...form.addressData, address_id: 1, type: 'delivery', sort: 0 }]
      : []
    addUser(world, form.user_fullname ?? '', form.user_email, form.user_password, {
      phone: form.user_phone ?? '',
      addresses,
    })
    return { body: { status: 'success' } }
  }
  const user = userOf({ form, world, ...request })
  if (!user) return { body: { status: 'error', message: 'Please log in again' } }
  if (taken && taken !== user) return { body: { status: 'error', message: 'E-mail already used' } }
  user.name = form.user_fullname ?? user.name
  user.email = form.user_email || user.email
  user.phone = form.user_phone ?? user.phone
  user.password = form.user_password || user.password
  return { body: { status: 'success', details: accountDetails(user, world) } }
}

/** An order as the player has sent it. */
const order = (more) =>
  JSON.stringify({
    items: [
      { id: '5', name: 'Roast tomato soup', ordered_price: '6.50', note: '' },
      { id: '12', name: 'Cheese scone', ordered_price: '3.20', note: '' },
    ],
    note: 'No bowl lids, please',
    total_price: 9.7,
    ...more,
  })

/** What the sample users did before this run, the latest first. */
const pastActions = [
  {
    action_id: 9,
    action_type: 'takeaway',
    action_datetime: '2026-03-12 12:05:00',
    action_blob: order({ delivery_price: 2.5, discounts: [{ value: '1.20' }] }),
    order_status: 'on its way',
  },
  {
    action_id: 7,
    action_type: 'form',
    action_subtype: 'booking',
    action_datetime: '2026-03-05 14:30:00',
    action_blob: '{"note":"A table by the window, please"}',
  },
  {
    action_id: 6,
    action_type: 'takeaway',
    action_datetime: '2026-02-27 18:40:00',
    action_blob: order({ note: '' }),
    order_status: 'refused',
    order_status_is_warning: true,
  },
  {
    action_id: 4,
    action_type: 'shoporder',
    action_datetime: '2026-02-14 09:12:00',
    action_blob: '{"note":"Two bags of house blend"}',
  },
  {
    action_id: 3,
    action_type: 'form',
    action_subtype: '',
    action_datetime: '2026-01-30 16:01:00',
    action_blob: '{"note":"A cake for forty, with a heron on it"}',
    tab_name: 'Cakes & catering',
  },
]

/** An action as the builder's server writes it for customers and staff. */
function actionPage({ action_blob, action_datetime, order_status, order_status_is_warning }) {
  const order = JSON.parse(action_blob)
  const { note } = order
  const bill = order.items ? billOf(order) : []
  const rows = bill.map(([name, price]) => `<tr><td>${escapeHtml(name)}</td><td>${pounds(price)}</td></tr>`)
  const total = bill.reduce((sum, [, price]) => sum + Number(price), 0)
  const status = `<div class="action_blob_status_container"><span class="action_blob_order_status ${
    order_status_is_warning ? 'error' : ''
  }">${escapeHtml(order_status ?? '')}</span></div>`
  return `<div class="action_blob">${order_status ? status : ''}
<table class="action_blob_details"><tr><th>Date</th><td>${action_datetime}</td></tr></table>
${rows.length ? `<table class="action_blob_order">${rows.join('')}<tr><th>Total</th><th>${pounds(total)}</th></tr></table>` : ''}
${note ? `<table class="action_blob_notes"><tr><th>Note</th></tr><tr><td>${escapeHtml(note)}</td></tr></table>` : ''}
<div class="action_blob_complete">Tap here to set as complete</div></div>`
}

const pounds = (amount) => `${amount < 0 ? '-' : ''}£${Math.abs(amount).toFixed(2)}`

/** The title of the first field that a form needs and has come without. */
async function missingIn(form, { appcode, tab_id }, { changedApps }) {
  const { tabs = [] } = (await appDocument(appcode, 'tabs', '', changedApps)) ?? {}
  const fields = Object.values(tabs.find((tab) => tab.tab_id === tab_id)?.tab_blob ?? {})
  return fields.find(({ name, req }) => req && !form[name])?.title
}

function actionsOf(request) {
  const user = userOf(request)
  if (!user) return []
  return [
    ...recentActions(request.world).filter(({ user_id }) => user_id === String(user.id)),
    ...(sampleUsers().some(({ id }) => id === user.id) ? pastActions : []),
  ]
}

/** Login, registration and everything that belongs to one user. */
export const endpoints = {
  'POST services/login/submitLogin.php': ({ form, world }) => {
    const user = userByEmail(world, form.username)
    if (!user || user.password !== form.password) return { body: { success: false, error: 'invalid_login' } }
    const access = issueToken(world, user, 'access')
    const refresh = issueToken(world, user, 'refresh')
    return {
      body: {
        success: true,
        userId: user.id,
        userAccessToken: access.token,
        userAccessTokenExpiry: access.expiry,
        userRefreshToken: refresh.token,
        userRefreshTokenExpiry: refresh.expiry,
      },
    }
  },
  'POST services/login/refreshAccessToken.php': ({ form, world }) => {
    const user = userOfToken(world, form.userRefreshToken, 'refresh', form.userId)
    if (!user) return { body: { success: false } }
    const access = issueToken(world, user, 'access')
    return { body: { success: true, userAccessToken: access.token, userAccessTokenExpiry: access.expiry } }
  },
  'GET services/login/validateSession.php': ({ query, world }) => {
    const isValid = userOfToken(world, query.userAccessToken, 'access', query.userId) !== undefined
    return { body: { success: true, isValid } }
  },

  // The page of another provider's login ends at the success page with a code, which the player exchanges.
  'GET services/facebook/app_user_login.php': () => ({
    status: 302,
    headers: { Location: '/connect/login_success.html?code=C1' },
  }),
  'GET connect/login_success.html': () => ({
    type: 'text/html; charset=utf-8',
    body: '<p>You are logged in.</p>',
  }),
  'GET services/facebook/receive_app_auth.php': ({ query, world }) =>
    query.code === 'C1'
      ? { body: { success: true, user_id: world.users[0].id, user: {} } }
      : { body: { success: false } },
  'POST services/login/authExternalLogin.php': ({ form, world }) => {
    if (!form.externalId || !form.authData?.identityToken) return { body: { success: false } }
    const user =
      world.users.find(({ externalId }) => externalId === form.externalId) ??
      addUser(world, `${form.firstname ?? ''} ${form.lastname ?? ''}`.trim(), form.email ?? '', undefined, {
        externalId: form.externalId,
      })
    return {
      body: { success: true, userId: user.id, userSessionToken: issueToken(world, user, 'access').token },
    }
  },

  'POST services/appUserPasswordReset.php': ({ form, world }) => ({
    body: { status: userByEmail(world, form.user_email) ? 'success' : 'unknown_user' },
  }),
  'POST services/user/requestAccountDeletion.php': authorised(({ form, user, world }) => {
    if (form.password_confirm !== user.password) {
      return { body: { success: false, error_code: 'invalid_confirmation_code', error_uid: 31 } }
    }
    world.users = world.users.filter((one) => one !== user)
    return { body: { success: true } }
  }),

  'GET services/user/getUserAccountDetails.php': authorised(({ user, world }) => ({
    body: { success: true, accountDetails: accountDetails(user, world) },
  })),
  'GET services/getUserAddresses.php': authorised(({ user }) => ({
    body: { success: true, user_addresses: user.addresses },
  })),
  'POST services/saveUserAddress.php': authorised(({ form, user }) => {
    const { appcode: _, authString: __, ...address } = form
    const known = user.addresses.find(({ address_id }) => String(address_id) === form.address_id)
    const address_id = known?.address_id ?? Math.max(0, ...user.addresses.map((one) => one.address_id)) + 1
    if (known) Object.assign(known, address, { address_id })
    else user.addresses.push({ ...address, address_id })
    return { body: { success: true, address_id } }
  }),
  'GET services/getDeliveryArea.php': authorised(({ user }) => ({
    body: { success: true, area: areaOf(user.addresses[0]?.postal_code) },
  })),

  'POST services/userActions.php': (request) => {
    if (request.form.action === 'update_user') return updateUser(request)
    if (request.form.action === 'get_many_user_actions') return { body: customerActions(request.world) }
    return { body: actionsOf(request) }
  },
  'POST services/getAction.php': (request) => {
    if (!request.form.authString) {
      return { type: 'text/html; charset=utf-8', body: customerAction(request.form, request.world) }
    }
    const action = actionsOf(request).find(({ action_id }) => String(action_id) === request.form.action_id)
    if (!action) return { status: 404, body: 'Not found' }
    return { type: 'text/html; charset=utf-8', body: actionPage(action) }
  },

  'POST services/sendForm.php': async ({ form, query, world }) => {
    const result = (form_submit_status, form_submit_message) => ({
      body: [
        {
          form_submit_status,
          form_submit_message,
          form_submit_icon: `images/${form_submit_status === 'success' ? 'success' : 'error'}.png`,
        },
      ],
    })
    if (query.tab_id !== '900') {
      const missing = await missingIn(form, query, world)
      if (missing) return result('Sorry', `Please fill in "${missing}".`)
      const { user_id: user, device_token, device_uuid, tab_id, appcode, ...fields } = form
      world.forms.push({ action_id: `form-${world.forms.length + 1}`, user, at: Date.now(), fields })
      return result('success', 'Thank you, we will be in touch.')
    }
    if (!form.Email || !form.Password)
      return result('Sorry', 'Please fill in your e-mail address and a password.')
    if (userByEmail(world, form.Email)) return result('Sorry', 'This e-mail address has an account already.')
    addUser(world, form.Name ?? '', form.Email, form.Password)
    return result('success', 'Welcome')
  },

  'POST services/crmIntegration/sendVerificationCode.php': ({ form, world }) => {
    const email = Object.values(form.userData ?? {}).find((value) => userByEmail(world, value))
    if (!email) return { body: { error: 'no_external_user' } }
    world.codes.set(verificationCode, email)
    return { body: { success: true } }
  },
  'POST services/crmIntegration/validateVerificationCode.php': ({ form, world }) => {
    const user = userByEmail(world, world.codes.get(form.code))
    if (!user) return { body: {} }
    return { body: { success: { existingUser: { id: user.id, email: user.email, fullname: user.name } } } }
  },
}
