import { isSideNavigation } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'

interface StackItem {
  element: Panel
  type: string
}

/** The pages opened from a page of the side menu, as the way back through them. Other navigations keep none. */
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
