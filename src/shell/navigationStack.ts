import { isSideNavigation } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'

export interface StackItem {
  element: Panel
  type: string
}

/** The child panels of a side-menu page, as the way back through them. Other kinds of navigation keep none. */
export class Stack {
  items: StackItem[] = []

  reset(): void {
    if (isSideNavigation()) this.items = []
  }

  addItem(element: Panel, type = 'panel'): void {
    if (isSideNavigation()) this.items.push({ element, type })
  }

  removeLastItem(): void {
    if (isSideNavigation()) this.items.pop()
  }

  getLastItem(): StackItem | undefined {
    return this.items.at(-1)
  }
}

export const navigationStack = new Stack()
