import { printable } from '../../core/tools/printable.ts'
import { animate } from '../../screen/animation.ts'
import { Component, Panel } from '../../screen/index.ts'
import { alerts } from '../../ui/alerts.ts'
import { pointsOf } from '../service.ts'
import type { ChartAnswer, ChartPoint } from '../types.ts'
import { wholeNumber } from './chartData.ts'
import { ChartPicture } from './chartPicture.ts'
import { colourOf } from './figures.ts'
import { watchPie } from './pieGestures.ts'

/** How far a chosen slice moves out, in pixels. */
const chosenOffset = 14

/**
 * A pie that turns under the finger. A tap chooses slices, whose sum stands above the pie; `onHold` gets the one on which
 * the finger rests. Two quick taps offer to put everything back.
 */
export function pieChart(answer: ChartAnswer, onHold: (point: ChartPoint) => void): Panel {
  const { chart_title = '' } = answer
  const points = pointsOf(answer)
  const colours = points.map((_, position) => colourOf(position))
  const slices = {
    data: points.map(({ value }) => Number.parseFloat(printable.removeInvalidChar(String(value)))),
    backgroundColor: colours,
    hoverBackgroundColor: colours,
    borderColor: '#fff',
    hoverBorderColor: '#fff',
    offset: points.map(() => 0),
    rotation: 0,
  }
  const picture = new ChartPicture(chart_title, {
    type: 'pie',
    data: { labels: points.map(({ label }) => label), datasets: [slices] },
    options: { maintainAspectRatio: false, layout: { padding: 20 } },
  })
  const title = new Component({ cls: 'chart_title', content: chart_title }, 'h2')
  let chosen: number[] = []

  const choose = (positions: number[]) => {
    const hadSome = chosen.length > 0
    chosen = positions
    slices.offset = points.map((_, position) => (chosen.includes(position) ? chosenOffset : 0))
    picture.chart?.update()
    if (!hadSome && chosen.length === 0) return
    const group = chosen.map((position) => points[position] as ChartPoint)
    title.setContent(chosen.length > 0 ? sumOf(group) : chart_title)
    animate(title.el, 'in', { type: 'slide', direction: chosen.length > 0 ? 'left' : 'right' })
  }
  watchPie(picture, {
    turn(degrees) {
      slices.rotation += degrees
      picture.chart?.update('none')
    },
    tap: (position) =>
      choose(chosen.includes(position) ? chosen.filter((one) => one !== position) : [...chosen, position]),
    hold: (position) => onHold(points[position] as ChartPoint),
    doubleTap() {
      new alerts.MessageBox({
        title: 'Reset',
        message: 'Put the chart back as it was?',
        buttons: alerts.MessageBox.OKCANCEL,
        callback(answer) {
          if (answer !== 'ok') return
          slices.rotation = 0
          choose([])
        },
      })
    },
  })
  return new Panel({ cls: 'chart_pie', items: [title, picture] })
}

/** "May & April: 42", the slice chosen last first. */
function sumOf(group: readonly ChartPoint[]): string {
  const names = group.map(({ label }) => label).reverse()
  return `${names.join(' & ')}: ${group.reduce((sum, point) => sum + wholeNumber(point), 0)}`
}
