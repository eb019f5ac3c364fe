import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  Filler,
  LinearScale,
  LineController,
  LineElement,
  PieController,
  PointElement,
  type ChartConfiguration,
} from 'chart.js'
import { reducedMotion } from '../../screen/animation.ts'
import { Component } from '../../screen/index.ts'

Chart.register(ArcElement, PieController)
Chart.register(BarController, BarElement, LineController, LineElement, PointElement, Filler)
Chart.register(CategoryScale, LinearScale)

/** A chart of the library, as large as the room that its style leaves it. */
export class ChartPicture extends Component {
  readonly canvas = document.createElement('canvas')
  chart: Chart | undefined
  private readonly drawing: ChartConfiguration

  constructor(label: string, drawing: ChartConfiguration) {
    super({ cls: 'chart_picture' })
    this.drawing = drawing
    this.canvas.setAttribute('role', 'img')
    this.canvas.setAttribute('aria-label', label)
    this.el.append(this.canvas)
  }

  override markRendered(): void {
    if (this.rendered) return
    super.markRendered()
    const { fontFamily, fontSize } = getComputedStyle(document.documentElement)
    // The library knows no sizes that follow the user's.
    Object.assign(Chart.defaults.font, { family: fontFamily, size: Number.parseFloat(fontSize) * 0.75 })
    if (reducedMotion()) Chart.defaults.animation = false
    this.chart = new Chart(this.canvas, this.drawing)
  }

  override destroy(): void {
    this.chart?.destroy()
    super.destroy()
  }
}
