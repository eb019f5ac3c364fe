import { isRecord } from '../core/isRecord.ts'
import { readJson } from '../core/json.ts'
import { state } from '../core/state.ts'
import { Button, TextField, type PanelConfig } from '../screen/index.ts'
import { dispatch } from '../shell/dispatch.ts'
import { button } from '../ui/button.ts'
import { quiz } from './quiz.ts'

const fewest = 5
const most = 50

/** The first page of a quiz tab. */
export const startPage = {
  /** The description of the page: how many questions, and a button for each type of them. */
  createQuizPanel(_name: string, title: string, _more: 0 | 1, tabId: string): PanelConfig {
    const count = countField()
    return {
      title,
      cls: 'quiz_start',
      items: [
        count,
        ...questionTypes(tabId).map((type) =>
          button.createConfig({
            text: type,
            handler: () => void quiz.showQuizForm(type, tabId, String(countOf(count))),
          }),
        ),
      ],
    }
  },
}

/** A number that can be typed, or changed by one with the buttons beside it. */
function countField(): TextField {
  const field = new TextField({
    name: 'numQ',
    label: 'Number of Questions',
    type: 'number',
    value: String(fewest),
  })
  const step = (text: string, label: string, by: 1 | -1) => {
    const handler = () => {
      const next = countOf(field) + by
      field.setValue(String(next > most ? fewest : next < fewest ? most : next))
    }
    return new Button(button.createConfig({ text, label, cls: 'quiz_step', handler })).el
  }
  field.control.after(step('-', 'Fewer questions', -1), step('+', 'More questions', 1))
  return field
}

/** What was typed may be no number, or one beyond the limits. */
function countOf(field: TextField): number {
  const count = Number.parseInt(field.getValue())
  return Number.isNaN(count) ? fewest : Math.min(most, Math.max(fewest, count))
}

function questionTypes(tabId: string): string[] {
  const blob = readJson(dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)?.tab_blob)
  return isRecord(blob) && Array.isArray(blob.Qtype) ? blob.Qtype.map(String) : []
}
