/**
 * Signs live patches.
 *
 *   node scripts/signPatch.mjs keys <private key file>
 *     makes a key pair, keeps the private key in a new file and prints the public key for `patchPublicKey`
 *   node scripts/signPatch.mjs <private key file> <patch document>
 *     prints the document with its signature. Its `from` and `to` are the first and the last player version that it is
 *     for; the entry in the patch list must name the same
 */
import { createPrivateKey, generateKeyPairSync, sign } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'

const [first, second] = process.argv.slice(2)
if (!first || !second) {
  console.error(
    'Usage: signPatch.mjs keys <private key file> | signPatch.mjs <private key file> <patch document>',
  )
  process.exit(1)
}

if (first === 'keys') {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519')
  writeFileSync(second, privateKey.export({ type: 'pkcs8', format: 'pem' }), { flag: 'wx', mode: 0o600 })
  console.log(Buffer.from(publicKey.export({ format: 'jwk' }).x, 'base64url').toString('hex'))
} else {
  const patch = JSON.parse(readFileSync(second, 'utf8'))
  const covered = ['name', 'js', 'run_at', 'from', 'to'].map((key) => {
    if (typeof patch[key] === 'string') return patch[key]
    console.error(`The patch document has no "${key}"`)
    return process.exit(1)
  })
  const signed = Buffer.from(JSON.stringify(covered))
  const signature = sign(null, signed, createPrivateKey(readFileSync(first))).toString('hex')
  console.log(JSON.stringify({ ...patch, signature }, null, 2))
}
