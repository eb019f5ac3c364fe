import { toLocalDate } from '../core/tools/string.ts'
import { Form } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { button } from '../ui/button.ts'
import { DateField, dayText } from '../ui/dateFields.ts'
import { renewMonth, variables } from './variables.ts'

/** Asks for the days that the next questions are about. */
export function openDateRange(): void {
  renewMonth()
  const { start_date_chart: start, end_date_chart: end } = variables
  const form = new Form({
    items: [
      new DateField({ name: 'start', label: 'Start', value: start && dayText(start) }),
      new DateField({ name: 'end', label: 'End', value: dayText(end) }),
    ],
  })
  const save = () => {
    const { start, end } = form.getValues() as Record<'start' | 'end', string>
    variables.start_date_chart = start ? toLocalDate(start) : undefined
    variables.end_date_chart = toLocalDate(end)
    closePage(page)
  }
  const page = openPage({
    title: 'Date Range',
    cls: 'page',
    items: [form],
    back: button.createHeaderConfig({ text: 'Cancel', handler: () => closePage(page) }),
    buttons: [{ xtype: 'spacer' }, button.createHeaderConfig({ text: 'Save', handler: save })],
  })
}
