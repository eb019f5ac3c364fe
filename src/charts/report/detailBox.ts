import { html, type TemplateResult } from 'lit-html'
import { Panel, Toolbar } from '../../screen/index.ts'
import { button } from '../../ui/button.ts'

/** A small box about one point of a chart. */
export function detailBox(title: string): Panel {
  const close = button.createHeaderConfig({ text: 'Close', handler: () => void box.hide('pop') })
  const box: Panel = new Panel({
    cls: 'vl-panel-floating chart_detail',
    label: title || 'Details',
    floating: true,
    modal: true,
    destroyOnHide: true,
    width: 270,
    dockedItems: [new Toolbar({ cls: 'header_bar_standard', title, items: [{ xtype: 'spacer' }, close] })],
  })
  return box
}

/** "Value: 42" */
export function namedValue(name: string, value: string | number): TemplateResult {
  return html`<div><b>${name}: </b>${value}</div>`
}
