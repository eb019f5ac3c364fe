import { html, nothing, type TemplateResult } from 'lit-html'
import { Component } from '../screen/index.ts'
import { localiseText } from '../ui/localiseText.ts'
import { localTime } from '../ui/localTime.ts'
import { addDays, addMonths, firstDayOf, monthOf, toDate } from './days.ts'

interface MonthGridConfig {
  /** How many dots a day has. */
  dots: (day: string) => number
  onDay: (day: string) => void
  /** The user has gone on to the next month, or back. */
  onMonth: (month: string, direction: 'forward' | 'back') => void
}

/** More dots don't fit below a day. */
const mostDots = 6

const text = localiseText.from('calendar|button', { case: 'sentence' })

/** One month in weeks from Monday. A tap selects a day, a second one on it clears the selection. */
export class MonthGrid extends Component {
  /** The one on show, as "3-2024". */
  month: string
  private selected = ''
  private readonly use: MonthGridConfig

  constructor(config: MonthGridConfig) {
    super({ cls: 'month_grid' })
    this.use = config
    this.month = monthOf(today())
    this.draw()
  }

  draw(): void {
    const first = firstDayOf(this.month)
    const monday = addDays(first, -((toDate(first).getUTCDay() + 6) % 7))
    const week = Array.from({ length: 7 }, (_, at) => addDays(monday, at))
    const days = Array.from({ length: 42 }, (_, at) => addDays(monday, at))
    this.setContent(html`
      <div class="month_grid_head">
        ${this.arrow('back', text('previous month'))}
        <h2 aria-live="polite">${write(first, 'MMMM YYYY')}</h2>
        ${this.arrow('forward', text('next month'))}
      </div>
      <div class="month_grid_days">
        ${week.map((day) => html`<div class="month_grid_name">${write(day, 'ddd')}</div>`)}
        ${days.map((day) => this.day(day))}
      </div>
    `)
  }

  private arrow(direction: 'forward' | 'back', label: string): TemplateResult {
    const move = () => {
      this.month = addMonths(this.month, direction === 'forward' ? 1 : -1)
      this.draw()
      this.use.onMonth(this.month, direction)
    }
    const cls = `month_grid_arrow month_grid_${direction}`
    return html`<button type="button" class=${cls} aria-label=${label} @click=${move}></button>`
  }

  private day(day: string): TemplateResult {
    const count = Math.min(this.use.dots(day), mostDots)
    const isToday = day === today()
    const cls = monthOf(day) === this.month ? 'month_grid_day' : 'month_grid_day month_grid_other'
    return html`<button
      type="button"
      class=${cls}
      aria-label=${`${write(day, 'D MMMM')}${count > 0 ? `, ${this.use.dots(day)}` : ''}`}
      aria-current=${isToday ? 'date' : nothing}
      aria-pressed=${String(day === this.selected)}
      @click=${() => this.select(day)}
    >
      <span>${Number(day.slice(-2))}</span>
      <span class="month_grid_dots">${Array.from({ length: count }, () => html`<i></i>`)}</span>
    </button>`
  }

  private select(day: string): void {
    this.selected = day === this.selected ? '' : day
    this.draw()
    if (this.selected) this.use.onDay(day)
  }
}

/** The phone's own. */
function today(): string {
  return localTime.getTime(new Date(), 'YYYY-MM-DD')
}

function write(day: string, pattern: string): string {
  return localTime.getTime(localTime.applyTimezone({ date: toDate(day), timezone: 'UTC' }), pattern)
}
