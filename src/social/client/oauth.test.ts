import { expect, test } from 'vitest'
import { sign } from './oauth.ts'

test('the secrets of the app and of the user sign a request, whatever signs its values hold', async () => {
  const keys = { consumerKey: 'app', consumerSecret: 'app secret', accessTokenSecret: 'ann-secret' }
  const values = {
    status: "Bread's out (warm) + tea! 10 * 2",
    oauth_consumer_key: 'app',
    oauth_nonce: 'once',
    oauth_signature_method: 'HMAC-SHA1',
    oauth_timestamp: '1700000000',
    oauth_token: 'ann',
    oauth_version: '1.0',
  }
  const signature = await sign(keys, 'POST', 'https://network.example/1.1/statuses/update.json', values)
  // As Python's hmac module has it.
  expect(signature).toBe('cFUDzeIDtbv7+dyAiamFPELuHrM=')
})
