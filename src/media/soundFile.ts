import { phone, type SoundFile } from '../bridge/phone.ts'
import { calls } from '../core/calls.ts'
import { state } from '../core/state.ts'
import { Button, Panel } from '../screen/index.ts'
import { button } from '../ui/button.ts'
import { video } from './video.ts'

/** Plays a single sound file on Android, through the phone's own media player. */
export const soundFile = {
  /** The file that was opened last. */
  current: false as (SoundFile & { playing?: boolean }) | false,

  /** Opens a small panel with one button that plays and stops the file. */
  open({ url = '', autoPlay = false }: { url?: string; autoPlay?: boolean } = {}): void {
    const media: (SoundFile & { playing?: boolean }) | undefined = phone()?.plugins.media?.create(url)
    if (!media) {
      video.showPlayer(url)
      return
    }
    soundFile.current = media
    const setPlaying = (playing: boolean) => {
      media.playing = playing
      if (playing) {
        calls.stopRadio?.()
        media.play()
      } else media.stop()
      control.setText(playing ? 'Stop' : 'Play')
    }
    const control = new Button(
      button.createConfig({ text: 'Play', width: 155, handler: () => setPlaying(!media.playing) }),
    )
    if (autoPlay) setPlaying(true)
    const panel = new Panel({
      cls: 'AF_audio_panel',
      floating: true,
      modal: true,
      label: 'Sound',
      width: state.app_width - 20,
      items: [control],
    })
    panel.on('hide', () => {
      media.stop()
      media.release()
      setTimeout(() => panel.destroy())
    })
    panel.show({ type: 'pop', duration: 200 })
  },
}
