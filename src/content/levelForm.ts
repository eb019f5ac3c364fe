import { local } from '../core/local.ts'
import { Field, Form } from '../screen/fields.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import './levelForm.css'

const KEY = 'stress_level'

class Slider extends Field<number> {
  declare readonly control: HTMLInputElement

  constructor(name: string, max: number) {
    const control = document.createElement('input')
    Object.assign(control, { type: 'range', min: '0', max: String(max), value: '0' })
    super({ name, cls: 'volcano-slider', label: 'Select level of Guilt' }, control)
  }

  getValue(): number {
    return Number(this.control.value)
  }

  setValue(value: number): void {
    this.control.value = String(value)
  }

  reset(): void {
    this.setValue(0)
  }
}

/** Asks how the user feels. Above alert level 0 it also says what has changed since the last time. */
export function showLevelForm(alertLevel: number): void {
  const slider = new Slider(KEY, 10)
  const form = new Form({
    floating: true,
    modal: true,
    hideOnMaskTap: false,
    destroyOnHide: true,
    label: 'Select Level',
    width: 300,
    height: 200,
    dockedItems: [
      {
        xtype: 'toolbar',
        cls: 'header_bar',
        title: 'Select Level',
        items: [
          button.createHeaderConfig({ text: 'Close', handler: () => form.hide('pop') }),
          { xtype: 'spacer' },
          button.createHeaderConfig({ text: 'Save', handler: save }),
        ],
      },
    ],
    items: [slider],
  })
  form.show('pop')

  function save(): void {
    const before = Number.parseInt(local.getItem(KEY) ?? '') || 0
    const now = slider.getValue()
    local.keep(KEY, now)
    form.hide('pop')
    if (alertLevel > 0) tellChange(now - before)
  }
}

function tellChange(change: number): void {
  if (change > 0) {
    alerts.alert(
      'Alert',
      'You are more distressed than before.<br /><small><small>Try a different exercise to see if you can reduce your stress</small></small>',
    )
  } else if (change < 0) {
    alerts.alert(
      'Success!',
      'You are less distressed than before.<br /><small><small>Press the Favourite button on the top bar to keep this exercise in your list of favourites</small></small>',
    )
  } else alerts.alert('Alert', 'Your level of distress is unchanged - try another technique.')
}
