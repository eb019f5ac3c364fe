import { html } from 'lit-html'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import { List, type Item, type Panel, type PanelConfig } from '../screen/index.ts'
import { rowClass } from '../shell/appearance/values.ts'
import { dispatch } from '../shell/dispatch.ts'
import { pageBackground } from '../shell/page.ts'
import { showMore } from '../shell/showMore.ts'
import { button } from '../ui/button.ts'
import { listRow } from '../ui/listRow.ts'
import { stateView } from '../ui/stateView.ts'
import { profileRows, profiles } from './profiles.ts'
import type { AnalyticsProfile } from './types.ts'
import { variables } from './variables.ts'

/** The tab on which the user chooses what questions are about. */
export const profileTab = {
  createAnalyticsProfilePanel(_name: string, title: string, _isMainTab: boolean, tab?: Tab): PanelConfig {
    let markedId = variables.jsonAnalyticsProfile?.activeProfile
    const list = new List<AnalyticsProfile>({
      store: profileRows,
      row: ({ id, profilename, type }) =>
        listRow({
          title: profilename,
          text: type,
          aside: String(id) === String(markedId) ? tick : undefined,
        }),
      rowCls: (_profile, position) => rowClass(position + 1),
      onPull: (done) => void show(profiles.refresh()).then(done),
      onTap({ id }) {
        variables.activeProfileID = id
        mark(id)
      },
    })
    const mark = (id: typeof markedId) => {
      markedId = id
      list.refresh()
    }
    const markActive = () => mark(variables.jsonAnalyticsProfile?.activeProfile)
    // An update may be for a row that was tapped on an earlier visit.
    list.on('destroy', profileRows.follow(markActive))
    const show = async (loading: Promise<void>) => {
      list.setEmptyText(stateView('loading'))
      markActive()
      await loading
      const retry = () => void show(profiles.refresh())
      list.setEmptyText(stateView('empty', { text: 'No profiles', retry }))
    }
    const showOwn = () => void show(profiles.followUser())
    return {
      title,
      cls: 'page',
      scroll: true,
      bodyStyle: pageBackground(tab),
      items: [list],
      // The first card on the bar comes without *show*, a page without *activate*.
      listeners: { activate: showOwn, show: showOwn },
    }
  },

  showMoreAnalyticsProfilePanel(title: string, tabId: string): Panel {
    const tab = dispatch.findTabById(state.json_Tab_buf?.tabs, tabId)
    return showMore(profileTab.createAnalyticsProfilePanel('analyticsprofile', title, true, tab), { tab })
  },
}

export function updateButtons(): Item[] {
  const update = button.createHeaderConfig({
    text: 'Update',
    cls: 'analytics_profile_update_btn',
    handler: () => void profiles.updateActiveAnalyticsProfile(),
  })
  return [{ xtype: 'spacer' }, update]
}

const tick = html`<span class="chart_tick" role="img" aria-label="Chosen"></span>`
