import { prices } from '../core/prices.ts'
import type { FieldConfig } from '../screen/fields.ts'
import { Picker, type Columns, type SlotConfig, type SlotEntry } from '../screen/picker.ts'
import { WheelField } from '../screen/wheelField.ts'
import { dates } from './dates.ts'
import { localTime } from './localTime.ts'

export interface DateFieldConfig extends FieldConfig<string> {
  /** The first and the last day that may be chosen, written like the value. */
  min?: string | undefined
  max?: string | undefined
}

/** A pattern in place of the app's usual form of dates, for all fields without one of their own. */
export const dateFieldForm = { pattern: '' }

/**
 * A day, chosen on wheels in the order of the app's country. Its value is a text like "2026-03-05", empty until one is
 * chosen.
 *
 *     new DateField({ name: 'day', label: 'Day', min: dayText(new Date()), required: true })
 */
export class DateField extends WheelField<DateFieldConfig> {
  protected textOf(value: string): string {
    const { pattern } = dateFieldForm
    return value && (pattern ? localTime.getTime(value, pattern) : localTime.getDate(value, 'long'))
  }

  protected makePicker(value: string): Picker {
    const [min, max] = this.limits()
    const day = wheel('day', 1, 31)
    const month = wheel('month', 1, 12, (at) => dates.format(new Date(2000, at - 1, 1), 'MMMM'))
    month.flex = 1.8
    const year = wheel('year', Number(min.slice(0, 4)), Number(max.slice(0, 4)))
    const picker = new Picker({
      label: this.config.label,
      slots: localTime.isMonthFirst() ? [month, day, year] : [day, month, year],
      destroyOnHide: true,
    })
    picker.setValue(columnsOf(this.nearest(value || dayText(new Date()))))
    // The wheels roll back from days that no month has or that may not be chosen.
    picker.on('pick', (_: Picker, columns: Columns) => {
      const right = Object.entries(columnsOf(this.fromColumns(columns)))
      picker.setValue(Object.fromEntries(right.filter(([name, value]) => columns[name] !== value)), true)
    })
    return picker
  }

  protected fromColumns({ year, month, day }: Columns): string {
    const lastDay = new Date(Number(year), Number(month), 0).getDate()
    return this.nearest(dayText(new Date(Number(year), Number(month) - 1, Math.min(Number(day), lastDay))))
  }

  private nearest(day: string): string {
    const [min, max] = this.limits()
    return day < min ? min : day > max ? max : day
  }

  private limits(): [min: string, max: string] {
    const year = new Date().getFullYear()
    return [this.config.min ?? `${year - 90}-01-01`, this.config.max ?? `${year + 30}-12-31`]
  }
}

export interface TimeFieldConfig extends FieldConfig<string> {
  /** Minutes between the times on offer; 5 when missing. */
  step?: number | undefined
}

/**
 * A time of day, chosen on wheels like the app's clock. Its value is a text like "18:30", empty until one is chosen.
 *
 *     new TimeField({ name: 'from', label: 'From', value: '09:00', step: 15 })
 */
export class TimeField extends WheelField<TimeFieldConfig> {
  protected textOf(value: string): string {
    return value && localTime.getTime(value, 'LT')
  }

  protected makePicker(value: string): Picker {
    const { step = 5, label } = this.config
    const has12Hours = localTime.istimeFormat12hr()
    const hour = wheel('hour', 0, has12Hours ? 11 : 23, (at) =>
      has12Hours ? String(at || 12) : twoDigits(at),
    )
    const minute = wheel('minute', 0, 59, twoDigits, step)
    const half = {
      name: 'half',
      data: [
        { text: 'AM', value: 0 },
        { text: 'PM', value: 12 },
      ],
    }
    const picker = new Picker({
      label,
      slots: has12Hours ? [hour, minute, half] : [hour, minute],
      destroyOnHide: true,
    })
    const [hours = 0, minutes = 0] = (value || '12:00').split(':').map(Number)
    picker.setValue({
      hour: has12Hours ? hours % 12 : hours,
      minute: minutes - (minutes % step),
      half: hours < 12 ? 0 : 12,
    })
    return picker
  }

  protected fromColumns({ hour, minute, half = 0 }: Columns): string {
    return `${twoDigits(Number(hour) + Number(half))}:${twoDigits(Number(minute))}`
  }
}

/** A day as date fields hold it: "2026-03-05". */
export function dayText(date: Date): string {
  return dates.format(date, 'YYYY-MM-DD')
}

function columnsOf(day: string): Columns {
  const [year, month, date] = day.split('-').map(Number)
  return { year, month, day: date }
}

function wheel(
  name: string,
  first: number,
  last: number,
  text = String as (at: number) => string,
  step = 1,
): SlotConfig {
  const data: SlotEntry[] = []
  for (let at = first; at <= last; at += step) data.push({ text: text(at), value: at })
  return { name, data }
}

function twoDigits(number: number): string {
  return prices.zeroPadding(number)
}
