import { Button, type ButtonConfig } from './button.ts'
import { Component, type ComponentConfig } from './component.ts'
import { Panel, type PanelConfig } from './panel.ts'
import { Toolbar, type ToolbarConfig } from './toolbar.ts'

/** A component, or the description of one: both travel through the same calls. */
export type Item = Component | Description

export type Description =
  | ({ xtype: 'button' } & ButtonConfig)
  | ({ xtype: 'spacer' } & ComponentConfig)
  | ({ xtype: 'component' } & ComponentConfig)
  | ({ xtype: 'toolbar' } & ToolbarConfig)
  | ({ xtype?: 'panel' } & PanelConfig)

/** Makes a component of a description and leaves a component alone. */
export function create(item: Item): Component {
  if (item instanceof Component) return item
  switch (item.xtype) {
    case 'button':
      return new Button(item)
    case 'spacer':
      return new Component({ ...item, cls: `x-spacer ${item.cls ?? ''}`, flex: item.flex ?? 1 })
    case 'component':
      return new Component(item)
    case 'toolbar':
      return new Toolbar(item)
    default:
      return new Panel(item)
  }
}

export function isSpacer(item: Item): boolean {
  return item instanceof Component ? item.hasCls('x-spacer') : item.xtype === 'spacer'
}
