import type { Columns, Picker } from '../../screen/picker.ts'
import { alerts } from '../../ui/alerts.ts'
import {
  DateField,
  dayText,
  TimeField,
  type DateFieldConfig,
  type TimeFieldConfig,
} from '../../ui/dateFields.ts'
import type { FieldType } from '../fieldTypes.ts'
import type { FormWidget } from '../form.ts'
import type { FormField } from '../formField.ts'
import { plainTitle } from '../plainTitle.ts'
import type { FormValues } from '../types.ts'
import { typedValues } from '../typedValues.ts'
import { dateRules, type DateCondition, type GroupDate } from './dateRules.ts'

interface DayFieldConfig extends DateFieldConfig {
  start?: () => Date | undefined
}

/** A day whose wheels start where its rule says, else at today. */
class DayField extends DateField {
  declare readonly config: DayFieldConfig

  constructor(config: DayFieldConfig) {
    super(config)
  }

  /** What can't be read as a day is shown as it is. */
  protected override textOf(value: string): string {
    return dateRules.read(value) ? super.textOf(value) : value
  }

  protected override makePicker(): Picker {
    return super.makePicker(dayText(this.config.start?.() ?? new Date()))
  }
}

/** Where each form's last time was chosen. */
const lastTimes = new WeakMap<FormWidget, string>()

/** A time whose wheels start where those of the form were left. */
class FormTimeField extends TimeField {
  private readonly form: FormWidget

  constructor(config: TimeFieldConfig, form: FormWidget) {
    super(config)
    this.form = form
  }

  protected override makePicker(): Picker {
    return super.makePicker(lastTimes.get(this.form) ?? '00:00')
  }

  protected override fromColumns(columns: Columns): string {
    const time = super.fromColumns(columns)
    lastTimes.set(this.form, time)
    return time
  }
}

/** The dates of a group. */
export const dateGroups = {
  /** Gives each date without a choice its first one. */
  fillDefaults(_form: FormWidget, field: FormField, controls = field.controls): void {
    for (const control of controls) {
      const date = dateRules.defaultOf(datesIn(field, controls), control.name)
      const isFree = !control.getValue() || dateRules.read(control.getValue())
      if (date && isFree) control.setValue(dayText(date))
    }
  },

  /** Takes back the first date that breaks a condition of its own, and says why. */
  check(form: FormWidget, field: FormField): void {
    for (const { name, rule, chosen } of datesIn(field)) {
      const sources = typedValues.sources(form)
      const isBroken = ({ against, condition }: DateCondition) => {
        const value = against && (typedValues.resolve(form, against, sources) || 'now')
        const other = dateRules.read(value)
        return chosen && other && !dateRules.isMet(chosen, condition, other)
      }
      const broken = rule.conditions?.find(isBroken)
      if (!broken) continue
      if (broken.action) {
        alerts.alert('Warning', broken.action)
        field.controls.find((control) => control.name === name)?.setValue('')
      }
      dateGroups.fillDefaults(form, field)
      return
    }
  },
}

/** Fields for days and times. Days are kept as texts like "Tue Dec 22 2026". */
export const dateFields: Record<string, FieldType> = {
  date: {
    build: (field, form) =>
      new DayField({
        name: field.name,
        label: field.label,
        value: dayIn(form.record?.[field.name]),
      }),
    autosave: 'state',
    read: readDays,
    write: ({ control }, value) => control?.setValue(dayIn(value)),
  },

  dateGroup: {
    isGroup: true,
    build(field, form) {
      const controls = field.definition.child.map((member) => {
        const { name, title } = member
        const limits = () => dateRules.limits(dateRules.of(member))
        return new DayField({
          name,
          label: plainTitle(title),
          value: dayIn(form.record?.[name]),
          // "Now" may be another year than when the form was made.
          get min() {
            return limits().min
          },
          get max() {
            return limits().max
          },
          start: () => dateRules.defaultOf(datesIn(field), name),
          listeners: { change: () => dateGroups.check(form, field) },
        })
      })
      dateGroups.fillDefaults(form, field, controls)
      const firstDay = new Date().toDateString()
      // Phones keep an app open for days: a form that nobody has begun to fill in asks for the dates of a new one.
      const renew = () => {
        if (field.emptied || form.isBegun || new Date().toDateString() === firstDay) return
        field.change(() => field.reset())
      }
      // The screen of a tablet on a counter is never off.
      for (const event of ['visibilitychange', 'pointerdown']) {
        document.addEventListener(event, renew)
        controls[0]?.on('destroy', () => document.removeEventListener(event, renew))
      }
      return controls
    },
    autosave: 'state',
    read: readDays,
    reset: (field, form) => dateGroups.fillDefaults(form, field),
  },

  timeGroup: {
    isGroup: true,
    build: (field, form) =>
      field.definition.child.map(
        ({ name, title }) =>
          new FormTimeField(
            {
              name,
              label: plainTitle(title),
              value: form.record?.[name] as string | undefined,
            },
            form,
          ),
      ),
    autosave: 'state',
  },
}

function datesIn(field: FormField, controls = field.controls): GroupDate[] {
  return field.definition.child.map((member, position) => ({
    name: member.name,
    rule: dateRules.of(member),
    chosen: dateRules.read(controls[position]?.getValue()),
  }))
}

function readDays({ controls }: FormField): FormValues {
  return Object.fromEntries(
    controls.map((control) => {
      const value = control.getValue()
      return [control.name, dateRules.read(value)?.toDateString() ?? value]
    }),
  )
}

function dayIn(value: unknown): string {
  const date = dateRules.read(value)
  return date ? dayText(date) : String(value ?? '')
}
