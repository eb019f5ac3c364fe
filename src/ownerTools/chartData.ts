import { isRecord } from '../core/isRecord.ts'

/** The figures of a chart: one value of each series for every name. */
export interface ChartData {
  names: string[]
  series: { name: string; values: number[] }[]
  /** What the axis beside the lines is marked with, from 0 up. */
  ticks: number[]
}

/** More marks than this can't be read. */
const mostTicks = 20
const roundSteps = [1, 2, 5, 10]

/** The points of the service: each has a name, and a number for every series that it knows. */
export function chartData(points: readonly unknown[]): ChartData {
  const records = points.filter(isRecord)
  const seriesNames = [...new Set(records.flatMap(Object.keys))].filter((name) => name !== 'name')
  const series = seriesNames.map((name) => ({
    name,
    values: records.map((point) => Number.parseFloat(String(point[name])) || 0),
  }))
  const largest = Math.max(0, ...series.flatMap(({ values }) => values))
  return { names: records.map(({ name }) => String(name ?? '')), series, ticks: ticksUpTo(largest) }
}

/** One step less than the largest value has units, as long as these are few; else round steps. */
function ticksUpTo(largest: number): number[] {
  const steps = Math.max(1, Math.trunc(largest) - 1)
  const top = largest || 1
  if (steps <= mostTicks) return range(steps, top / steps)
  const power = 10 ** Math.floor(Math.log10(top / 10))
  const step = power * (roundSteps.find((one) => one * power * 10 >= top) ?? 10)
  return range(Math.ceil(top / step), step)
}

function range(steps: number, step: number): number[] {
  return Array.from({ length: steps + 1 }, (_, position) => Math.round(position * step * 100) / 100)
}
