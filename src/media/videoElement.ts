import { cssUrl } from '../ui/cssUrl.ts'

interface VideoElementOptions {
  url: string
  autoplay: boolean
  /** The address of a picture that stands there until the film does. */
  thumbnail?: string
}

/** A film with the browser's own controls, which plays where it stands. */
export function createVideo({ url, autoplay, thumbnail }: VideoElementOptions): HTMLVideoElement {
  const element = document.createElement('video')
  element.className = 'inline_video'
  element.textContent = "Sorry, your browser doesn't support embedded videos."
  element.controls = true
  element.autoplay = autoplay
  // The second one is for older web views.
  for (const name of ['playsinline', 'webkit-playsinline']) element.setAttribute(name, '')
  if (thumbnail) element.style.backgroundImage = cssUrl(thumbnail)
  element.addEventListener('play', () => {
    // One sound at a time. The owner may have silent films, which go on by themselves.
    for (const other of document.querySelectorAll('video'))
      if (other !== element && !other.muted) other.pause()
  })
  element.setAttribute('src', url)
  return element
}
