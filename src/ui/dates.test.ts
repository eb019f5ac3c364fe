import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { state } from '../core/state.ts'
import { dates } from './dates.ts'
import { dateTools } from './dateTools.ts'
import { localiseText } from './localiseText.ts'
import { localTime } from './localTime.ts'

const field = 'YYYY-MM-DD HH:mm'

beforeEach(() => {
  state.json_AboutInfo = { app_timezone: 'Europe/Paris' }
})

afterEach(() => {
  vi.useRealTimers()
  dates.setLocale('en')
  localiseText.setCountry('US')
  vi.unstubAllEnvs()
})

describe('time zones', () => {
  // The nights in which the clocks of these places change, each in half hours, on phones in each of them.
  const zones = ['Europe/London', 'America/New_York', 'Australia/Sydney']
  const nights = ['2024-03-10', '2024-03-31', '2024-04-07', '2024-10-06', '2024-10-27', '2024-11-03']

  it.each(zones)('tells the wall clocks of all zones on a phone in %s', (phone) => {
    vi.stubEnv('TZ', phone)
    for (const zone of zones) {
      const platform = new Intl.DateTimeFormat('sv', {
        timeZone: zone,
        dateStyle: 'short',
        timeStyle: 'short',
      })
      for (const night of nights) {
        const start = Date.parse(`${night}T00:00:00Z`) - 43_200_000
        for (let at = start; at < start + 129_600_000; at += 1_800_000) {
          const wall = platform.format(at)
          const zoned = localTime.applyTimezone({ date: at, timezone: zone })
          expect(localTime.getTime(zoned, field)).toBe(wall)
          // Read back, it is the same time on that clock, though perhaps the other of two equal hours.
          const back = localTime.applyTimezone({ date: wall, timezone: zone, format: field })
          expect(localTime.getTime(back, field)).toBe(wall)
          expect(Math.abs(Number(back) - at) % 3_600_000).toBe(0)
          expect(Math.abs(Number(back) - at)).toBeLessThanOrEqual(3_600_000)
        }
      }
    }
  })

  it('moves a date that it is given to the other zone', () => {
    vi.stubEnv('TZ', 'America/New_York')
    const date = localTime.applyTimezone({ date: '2024-01-10 12:00' })
    expect(date.toISOString()).toBe('2024-01-10T11:00:00.000Z')
    expect(localTime.momentApplyLocalTimezone(date)).toBe(date)
    expect(localTime.getTime(date, field)).toBe('2024-01-10 06:00')
    expect(localTime.getTime(localTime.momentApplyAppTimezone(date), field)).toBe('2024-01-10 12:00')
    expect(localTime.formatDateWithAppTimezone(date)).toBe('2024/01/10 12:00:00')
  })

  it('names the zone of the times to people elsewhere only', () => {
    vi.useFakeTimers({ now: Date.parse('2024-01-10T12:00:00Z') })
    vi.stubEnv('TZ', 'Europe/Berlin')
    expect(localTime.timezoneNoticeString()).toBe('Times shown in CET (GMT+01:00)')
    expect(localTime.timezoneString({ timezone: 'America/New_York' })).toBe('EST')
    vi.stubEnv('TZ', 'Europe/Paris')
    expect(localTime.timezoneNoticeString()).toBe('')
    state.json_AboutInfo = { app_timezone: 'Nowhere/Land' }
    expect(localTime.isAppLocal()).toBe(true)
    // The platform knows both names of the zone and uses one.
    for (const name of ['Asia/Kolkata', 'Asia/Calcutta']) {
      vi.stubEnv('TZ', name)
      state.json_AboutInfo = { app_timezone: 'Asia/Kolkata' }
      expect(localTime.isAppLocal()).toBe(true)
    }
  })

  it('does without the zone of a phone that does not know it', () => {
    const unknown = { timeZone: 'Etc/Unknown' } as Intl.ResolvedDateTimeFormatOptions
    vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValueOnce(unknown)
    expect(dates.phoneZone()).toBe('UTC')
  })

  it('writes a time without a zone as it is, also when the clocks of the phone skip it', () => {
    vi.useFakeTimers({ now: Date.parse('2027-03-28T12:00:00Z') })
    vi.stubEnv('TZ', 'Europe/London')
    expect(localTime.getTime('01:00', 'HH:mm')).toBe('01:00')
    expect(localTime.getTime('2027-03-28 01:30:00', 'DD/MM HH:mm')).toBe('28/03 01:30')
    expect(localTime.getTime('2027-03-28T01:30:00Z', 'DD/MM HH:mm')).toBe('28/03 02:30')
  })
})

describe('clock and locale', () => {
  it.each([
    [{ time_locale: 'en-gb' }, '18:05', false],
    [{ time_locale: 'en-us' }, '6:05 PM', true],
    [{ time_locale: 'en-gb', time_12hr: '1' }, '6:05 PM', true],
    [{ time_locale: 'en-us', time_12hr: false }, '18:05', false],
    [{ time_locale: 'not a locale', time_12hr: null }, '6:05 PM', true],
  ])('follows %j', (about, expected, has12Hours) => {
    state.json_AboutInfo = about
    localTime.checkLocaleSettings()
    expect(localTime.getTime('18:05', 'LT')).toBe(expected)
    expect(localTime.istimeFormat12hr()).toBe(has12Hours)
  })

  it('writes the months of the calendar that its days and years are from', () => {
    dates.setLocale('fa')
    expect(localTime.getTime('2026-03-05', 'D MMMM YYYY')).toBe('5 مارس 2026')
  })

  it('writes both kinds of patterns', () => {
    const date = new Date(2012, 3, 3, 0, 7)
    expect(localTime.getTime(date, 'd/m/y, Y')).toBe('03/04/12, 2012')
    expect(localTime.getTime(date, 'dddd D MMMM YYYY h:mm A')).toBe('Tuesday 3 April 2012 12:07 AM')
    for (const none of ['soon', '0000-00-00', '0000-00-00 00:00:00']) {
      expect(localTime.getTime(none, 'YYYY, LT')).toBe('')
    }
  })
})

describe('order of day and month', () => {
  it('writes dates as the app does, wherever the phone is', () => {
    vi.stubEnv('TZ', 'America/New_York')
    state.json_AboutInfo = { app_timezone: 'Europe/Paris', time_12hr: '0' }
    localTime.checkLocaleSettings()
    const late = new Date('2026-03-04T23:30:00Z')
    localiseText.setCountry('FR')
    expect(localTime.getDate(late)).toBe('05/03/2026')
    expect(localTime.getDate(late, 'withTime')).toBe('5 Mar 2026, 00:30')
    localiseText.setCountry('US')
    expect(localTime.getDate('2026-03-05', 'long')).toBe('March 5, 2026')
    expect(localTime.getDate('soon')).toBe('')
  })

  it.each([
    ['DD/MM/YYYY HH:mm', 'MM/DD/YYYY HH:mm'],
    ['D/MM/YYYY', 'MM/D/YYYY'],
    ['d/m/Y', 'm/d/Y'],
    ['YYYY-MM-DD HH:mm:ss', 'YYYY-MM-DD HH:mm:ss'],
    ['DD/MM', 'DD/MM'],
    ['dddd D MMMM YYYY', 'dddd D MMMM YYYY'],
  ])('writes %s as %s in the US', (pattern, expected) => {
    expect(localTime.dateStringFormatByCountry(pattern, 'US')).toBe(expected)
    expect(localTime.dateStringFormatByCountry(pattern, 'GB')).toBe(pattern)
  })

  it('rewrites a date text', () => {
    expect(dateTools.changeDateStringFormatByLocale('01/07/2003', 'DD/MM/YYYY')).toBe('07/01/2003')
    localiseText.setCountry('gb')
    expect(dateTools.changeDateStringFormatByLocale('01/07/2003', 'DD/MM/YYYY')).toBe('01/07/2003')
    expect(dateTools.changeDateStringFormat('2003-07-01 18:30', 'YYYY-MM-DD HH:mm', 'HH:mm, DD.MM')).toBe(
      '18:30, 01.07',
    )
  })
})

it.each([
  ['1M7d10m', '2024-03-09T12:10:00.000Z'],
  ['2h', '2024-01-31T14:00:00.000Z'],
  ['1w and 30s', '2024-02-07T12:00:30.000Z'],
  ['7D', '2024-01-31T12:00:00.000Z'],
  ['', '2024-01-31T12:00:00.000Z'],
])('adds "%s" to a date', (interval, expected) => {
  vi.stubEnv('TZ', 'UTC')
  const date = new Date('2024-01-31T12:00:00Z')
  expect(dateTools.addIntervalString(date, interval)).toBe(date)
  expect(date.toISOString()).toBe(expected)
})

it('adds exact hours and calendar days across a clock change', () => {
  vi.stubEnv('TZ', 'Europe/London')
  const evening = () => new Date('2024-03-30T20:00:00Z')
  expect(dateTools.addIntervalString(evening(), '24h').getHours()).toBe(21)
  expect(dateTools.addIntervalString(evening(), '1d').getHours()).toBe(20)
})
