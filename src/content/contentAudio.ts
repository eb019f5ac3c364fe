import { calls } from '../core/calls.ts'

const playing = 'blob-audio-playing'
/** Keeps the text that "Stop" has replaced. Spelt as content and patches know it. */
const textAttribute = 'orginal-text'

/** One player for all audio buttons of the owner's pages. */
export const contentAudio = {
  player: false as HTMLAudioElement | false,

  /** Plays an address, or stops when the button says "Stop". */
  playAudioByURL(address: string, button?: unknown): unknown {
    const element = button instanceof Element ? button : undefined
    if (element?.textContent?.trim() === 'Stop') {
      pause()
      restore(element)
      return contentAudio.player
    }
    contentAudio.stop()
    calls.stopRadio?.()
    const audio = new Audio(address)
    contentAudio.player = audio
    audio.play().catch(() => {
      // Nothing can be heard: no button may say otherwise. A tap may have started another one since.
      if (contentAudio.player === audio) contentAudio.stop()
    })
    if (element) {
      element.setAttribute(textAttribute, element.textContent ?? '')
      setBoldText(element, 'Stop')
      element.classList.add(playing)
    }
    return audio
  },

  stop(): void {
    pause()
    for (const element of document.querySelectorAll(`.${playing}`)) restore(element)
  },
}

function pause(): void {
  if (contentAudio.player instanceof HTMLAudioElement) contentAudio.player.pause()
}

function restore(element: Element): void {
  setBoldText(element, element.getAttribute(textAttribute) ?? '')
  element.classList.remove(playing)
}

function setBoldText(element: Element, text: string): void {
  const bold = document.createElement('strong')
  bold.textContent = text
  element.replaceChildren(bold)
}
