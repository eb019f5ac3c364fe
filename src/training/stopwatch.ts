import { Button, Component, Panel } from '../screen/index.ts'
import { button } from '../ui/button.ts'

/** Counts the seconds of an exercise between "Start" and "Stop", also while the phone sleeps. */
export class Stopwatch extends Panel {
  private readonly display = new Component({ cls: 'timer-fitness-cardio_exercise' })
  private readonly toggle = new Button(
    button.createConfig({ text: 'Start', handler: () => (this.timer ? this.stop() : this.start()) }),
  )
  /** What it has counted before the last start, and the time of that, in ms. */
  private counted = 0
  private startedAt = 0
  private timer: ReturnType<typeof setInterval> | undefined

  /** `recorded` are the seconds of an exercise that is done: they only show. */
  constructor(targetSeconds: number, recorded?: number) {
    super({ cls: 'exercise_timer' })
    this.add(new Component({ content: `Target: ${Number((targetSeconds / 60).toFixed(2))} minutes` }))
    this.add(this.display)
    if (recorded === undefined) this.add(this.toggle)
    this.draw(recorded ?? 0)
    this.on('destroy', () => this.stop())
  }

  get seconds(): number {
    const running = this.timer ? Date.now() - this.startedAt : 0
    return Math.floor((this.counted + running) / 1000)
  }

  stop(): void {
    if (!this.timer) return
    this.counted += Date.now() - this.startedAt
    clearInterval(this.timer)
    this.timer = undefined
    this.toggle.setText('Start')
    this.draw(this.seconds)
  }

  private start(): void {
    this.startedAt = Date.now()
    this.timer = setInterval(() => this.draw(this.seconds), 1000)
    this.toggle.setText('Stop')
  }

  private draw(seconds: number): void {
    const parts = [Math.floor(seconds / 60), Math.floor(seconds % 60)]
    this.display.setContent(`Actual: ${parts.map((part) => String(part).padStart(2, '0')).join(':')}`)
  }
}
