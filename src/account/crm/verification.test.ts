import { expect, test } from 'vitest'
import type { CrmIntegration } from './integrations.ts'
import { verify } from './verification.ts'

const asks = (operator: string, ...types: string[]): CrmIntegration => ({
  integration_app_id: 3,
  verification_fields: { operator, fields: types.map((type) => ({ id: type, name: type, type })) },
})

test.each([
  ['and', { email: 'ann@x.test', number: '' }, 'Please complete all fields.'],
  ['and', { email: 'ann@x.test', number: '12' }, { email: 'ann@x.test', number: '12' }],
  ['or', { email: 'ann@x', number: '12' }, { number: '12' }],
  ['or', { email: '', number: '' }, 'Please completed at least one field.'],
  ['any', { email: '', number: 'x' }, ''],
])('with "%s", %j gives %j', (operator, entered, expected) => {
  const { values, problem } = verify(asks(operator, 'email', 'number'), entered)
  expect(values ?? problem).toEqual(expected)
})

test('one field alone is asked for by itself', () => {
  expect(verify(asks('or', 'email'), { email: 'ann' }).problem).toBe('Please complete the field.')
  expect(verify(asks('and', 'member'), { member: '7' }).values).toEqual({ member: '7' })
})
