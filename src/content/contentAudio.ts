const playing = 'blob-audio-playing'
/** Keeps the text that "Stop" has replaced. Spelt as content and patches know it. */
const textAttribute = 'orginal-text'

/** One player for all audio buttons of the owner's pages. */
export const contentAudio = {
  g_audio_for_blob: false as HTMLAudioElement | false,

  /** Plays an address, or stops when the button says "Stop". */
  playAudioByURL(address: string, button?: unknown): unknown {
    const element = button instanceof Element ? button : undefined
    if (element?.textContent?.trim() === 'Stop') {
      pause()
      restore(element)
      return contentAudio.g_audio_for_blob
    }
    contentAudio.__blob_stopAudio()
    const audio = new Audio(address)
    contentAudio.g_audio_for_blob = audio
    audio.play().catch(() => {
      // Nothing can be heard: no button may say otherwise. A tap may have started another one since.
      if (contentAudio.g_audio_for_blob === audio) contentAudio.__blob_stopAudio()
    })
    if (element) {
      element.setAttribute(textAttribute, element.textContent ?? '')
      setBoldText(element, 'Stop')
      element.classList.add(playing)
    }
    return audio
  },

  __blob_stopAudio(): void {
    pause()
    for (const element of document.querySelectorAll(`.${playing}`)) restore(element)
  },
}

function pause(): void {
  if (contentAudio.g_audio_for_blob instanceof HTMLAudioElement) contentAudio.g_audio_for_blob.pause()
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
