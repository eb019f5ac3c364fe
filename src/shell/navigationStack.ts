import { state } from '../core/state.ts'
import type { Panel } from '../screen/index.ts'

export interface StackItem {
  element: Panel
  type: string
}

/** The child panels of a side-menu page, as the way back through them. Other kinds of navigation keep none. */
export class Stack {
  items: StackItem[] = []

  reset(): void {
    if (this.isInUse()) this.items = []
  }

  addItem(element: Panel, type = 'panel'): void {
    if (this.isInUse()) this.items.push({ element, type })
  }

  removeLastItem(): void {
    if (this.isInUse()) this.items.pop()
  }

  getLastItem(): StackItem | undefined {
    return this.items.at(-1)
  }

  private isInUse(): boolean {
    return state.app.appearance?.navigation_type === 'side'
  }
}

export const navigationStack = new Stack()
