import { Component } from '../../screen/index.ts'

const height = 104

/** Draws the frequencies of a sound as bars. Without an analyser the bars move by themselves. */
export class Visualiser extends Component {
  private readonly canvas = document.createElement('canvas')
  private readonly analyser: () => AnalyserNode | undefined
  private frame = 0

  constructor(analyser: () => AnalyserNode | undefined) {
    super({ cls: 'graphic-container no-analyser' })
    this.analyser = analyser
    this.canvas.className = 'visualiser'
    this.canvas.setAttribute('aria-hidden', 'true')
    const bars = document.createElement('div')
    bars.className = 'equaliser'
    bars.append(...Array.from({ length: 9 }, () => document.createElement('i')))
    this.el.append(this.canvas, bars)
  }

  /** Follows the sound for as long as there is one and somebody can see it. */
  start(): void {
    this.stop()
    if (!this.isVisible()) return
    this.canvas.width = this.el.offsetWidth
    this.canvas.height = height
    this.draw()
  }

  stop(): void {
    cancelAnimationFrame(this.frame)
    this.context()?.clearRect(0, 0, this.canvas.width, height)
  }

  private draw(): void {
    const context = this.context()
    const analyser = this.analyser()
    if (!context || !analyser) return
    context.clearRect(0, 0, this.canvas.width, height)
    context.fillStyle = '#fff'
    const values = new Uint8Array(analyser.frequencyBinCount)
    analyser.getByteFrequencyData(values)
    for (let x = 0; x < values.length; x += 2) {
      const bar = (values[x] ?? 0) / 2
      context.fillRect(x, height - bar, 1, bar)
    }
    this.frame = requestAnimationFrame(() => this.draw())
  }

  private context(): CanvasRenderingContext2D | null {
    return this.canvas.getContext('2d')
  }
}
