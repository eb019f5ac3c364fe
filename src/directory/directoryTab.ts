import { html, nothing } from 'lit-html'
import { state } from '../core/state.ts'
import type { Tab } from '../core/types.ts'
import type { Item, PanelConfig } from '../screen/index.ts'
import { accentOn } from '../shell/appearance/accent.ts'
import { lowerPanels } from '../shell/appearance/backgrounds.ts'
import { contentHooks } from '../shell/contentActions.ts'
import { pageBackground } from '../shell/page.ts'
import { openCategory } from './categories.ts'
import { entriesOf } from './entries.ts'
import { entryPicture } from './entryPicture.ts'
import { featuredBar } from './featuredBar.ts'
import { plainText } from './plainText.ts'
import { directorySkin, type DirectorySkin } from './skin.ts'
import type { DirectoryTabEntry, Id } from './types.ts'

/** The tab that opens on a grid of category icons. */
export const directoryTab = {
  /** The description of a tab; undefined for one on a list that has nothing to show. */
  describe(title: string, isMainTab: boolean, tab: Tab): PanelConfig | undefined {
    const skin = directorySkin(tab)
    const icons = directoryTab.gridEntries(tab)
    if (icons.length === 0 && !isMainTab) return undefined
    return {
      title,
      layout: 'vbox',
      scroll: false,
      bodyStyle: pageBackground(tab),
      items: icons.length > 0 ? [iconGrid(icons, skin), ...featured(skin), ...bottomImage(tab)] : [],
    }
  },

  /** The entries of the grid. A category that the featured bar shows may be left out. */
  gridEntries(tab: Tab): DirectoryTabEntry[] {
    const isExclusive = tab.directory_featured_exclusive === 'true'
    const featuredId = isExclusive && (tab.directory_featured_categoryId as Id | undefined)
    return entriesOf(tab).filter(
      ({ id, type }) =>
        (type === 'standard' || type === 'standardTabLink') &&
        !(featuredId && String(id) === String(featuredId)),
    )
  },
}

/** The measures of the grid: larger icons and labels on large screens. */
export function gridSize(tab: Tab, width: number) {
  const isLarge = width >= 580
  const scale = isLarge ? 1.6 : 1
  const ownHeight = Number(tab.icon_height)
  return {
    iconWidth: ownHeight ? (Number(tab.icon_width) || ownHeight) * scale : 70,
    iconHeight: ownHeight ? ownHeight * scale : 70,
    margin: isLarge ? 6 : 3,
    labelSize: isLarge ? 14 : 10,
    rows: Number(tab.rows) || 5,
    columns: Number(tab.cols) || Math.floor((width - 20) / 76),
  }
}

function iconGrid(entries: DirectoryTabEntry[], skin: DirectorySkin): Item {
  const tab = skin.tab as Tab
  const size = gridSize(tab, state.app_width)
  const hasLabels = tab.show_labels !== 'false'
  // A single row stands in the middle.
  const columns = Math.min(size.columns, entries.length || 1)
  const style = [
    `grid-template-columns: repeat(${columns}, minmax(0, max(${size.iconWidth + 2 * size.margin}px, 7em)))`,
    `--icon-width: ${size.iconWidth}px`,
    `--icon-shape: ${size.iconWidth} / ${size.iconHeight}`,
    `--icon-margin: ${size.margin}px`,
    `font-size: ${size.labelSize / 16}rem`,
    `--accent: ${labelColour(tab)}`,
  ]
  const icons = entries
    .slice(0, size.rows * size.columns)
    .map(
      (entry) =>
        html`<button
          type="button"
          class="directory_icon"
          aria-label=${plainText(entry.name)}
          @click=${() => open(entry, skin)}
        >
          ${entryPicture(entry.icon)} ${hasLabels ? html`<span>${plainText(entry.name)}</span>` : nothing}
        </button>`,
    )
  return {
    xtype: 'component',
    cls: 'directory_icon_area',
    content: html`<div class="directory_icons" style=${style.join('; ')}>${icons}</div>`,
  }
}

/** That of the app's buttons, where it can be read. */
function labelColour({ bg }: Tab): string {
  const { page_colour = '', button_bg } = state.json_AppearanceInfo ?? {}
  return accentOn(typeof bg === 'string' && bg.startsWith('#') ? bg : page_colour, button_bg)
}

function open({ id, name, type }: DirectoryTabEntry, skin: DirectorySkin): void {
  if (type === 'standardTabLink') contentHooks.changetotab(id, name)
  else void openCategory(skin, { id, title: name })
}

function featured(skin: DirectorySkin): Item[] {
  const entries = entriesOf(skin.tab as Tab).filter(({ type }) => type === 'rotating')
  return entries.length > 0 ? [featuredBar(skin, entries)] : []
}

/** The tab's own picture, else the app's. */
function bottomImage({ lower_panel_image }: Tab): Item[] {
  const appImage = String(state.json_AppearanceInfo?.lower_logo ?? '')
  const imageUrl = String(lower_panel_image || (appImage.includes('banner_blank.png') ? '' : appImage))
  return imageUrl ? [lowerPanels.createLowerImagePanel({ imageUrl, cls: 'no-bg' })] : []
}
