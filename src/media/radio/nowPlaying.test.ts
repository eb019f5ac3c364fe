import { expect, test } from 'vitest'
import { readNowPlaying, sourceOf } from './nowPlaying.ts'

test.each([
  [{ title: 'Song', artist: 'Band' }, 'Song - Band'],
  [{ artist: 'Band' }, 'Band'],
  [{ title: 7 }, null],
])('a Live365 station with the track %j shows %s', (track, line) => {
  const source = sourceOf('http://live365.com/q7a?x')!
  expect(source.url).toBe('https://api.live365.com/station/q7a')
  expect(readNowPlaying(source, JSON.stringify({ 'current-track': track }))).toBe(line)
})

test('other stations tell nothing', () => {
  expect([null, 'no address', 'http://a.test/stream/', 'http://a.test/live'].map(sourceOf)).toEqual(
    Array(4).fill(undefined),
  )
})
