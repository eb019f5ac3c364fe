/** Lets a visualiser follow the sound of an element, once that can play. */
export function analyse(audio: HTMLAudioElement, context: AudioContext): AnalyserNode {
  const analyser = context.createAnalyser()
  const connect = () => {
    context.createMediaElementSource(audio).connect(analyser)
    analyser.connect(context.destination)
  }
  audio.addEventListener('canplay', connect, { once: true })
  return analyser
}
