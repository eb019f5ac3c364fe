import { expect, test } from 'vitest'
import { streamIn, youtube } from './youtube.ts'

test.each([
  ['https://youtu.be/a-b_c123456', 'a-b_c123456'],
  ['www.youtube.com/embed/a-b_c123456?rel=0', 'a-b_c123456'],
  ['http://www.youtube.com/v/a-b_c123456', 'a-b_c123456'],
  ['youtube.com/watch?v=a-b_c1234567', 'a-b_c123456'],
  ['https://www.youtube.com/watch?list=x&v=a-b_c123456&t=3', 'a-b_c123456'],
  ['https://youtu.be/a-b_c12345', false],
  ['https://m.youtube.com/watch?v=a-b_c123456', false],
  ['https://youtube.com/watch?v=a-b_c123456 and more', false],
  ['https://films.example/youtu.be/a-b_c123456', false],
])('the link %s holds the video %s', (link, id) => {
  expect(youtube.idFromUrl(link)).toBe(id)
})

const encode = encodeURIComponent
const info = (...streams: string[]) =>
  `status=ok&url_encoded_fmt_stream_map=${encode(streams.join(','))}&title=x`
const webm = `url=${encode('http://v.test/v.webm')}&mime=video/webm&itag=43`
const mp4 = `url=${encode('http://v.test/v.mp4')}&mime=video/mp4&itag=18`

test.each([
  ['the first MP4', info('itag=5', webm, mp4, mp4), 'http://v.test/v.mp4?mime=video/mp4&itag=18&'],
  ['a value in quotes', info("mime='video/mp4; codecs=a,b'&url=u"), 'u?mime=video/mp4; codecs=a,b&'],
  ['no MP4', info(webm), false],
  ['no list', 'status=fail', false],
  ['text that is no encoding', info(mp4).replace('status=ok', 'status=100%'), false],
  ['a list that is no encoding', '&url_encoded_fmt_stream_map=url=%2525,mime=mp4%25', false],
])('of a video with %s, the film is found if there is one', (_case, text, film) => {
  expect(streamIn(text)).toBe(film)
})
