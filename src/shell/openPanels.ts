import type { Panel } from '../screen/index.ts'

/** In the order in which they were presented. Many only hide when they close, and open again later. */
const presented = new Set<Panel>()

/** The child panels over the current tab or page, whoever opened them. */
export const openPanels = {
  add(panel: Panel): void {
    for (const old of presented) if (old === panel || old.destroyed) presented.delete(old)
    presented.add(panel)
  },

  /** The topmost comes last. */
  visible(): Panel[] {
    return [...presented].filter((panel) => panel.isVisible())
  },
}
