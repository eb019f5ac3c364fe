import { html, nothing, type TemplateResult } from 'lit-html'
import { dataStores } from '../../core/dataStores.ts'
import { isRecord, recordsIn } from '../../core/isRecord.ts'
import { readJson } from '../../core/json.ts'
import { state } from '../../core/state.ts'
import { templates } from '../../core/tools/template.ts'
import type { Tab } from '../../core/types.ts'
import { fieldsIn, type ReadDefinition } from '../fieldMap.ts'
import { pickedTexts } from '../selectItems/chosenRecords.ts'
import { Panel, type Item } from '../../screen/index.ts'
import { dispatch } from '../../shell/dispatch.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../../shell/tabScreen.ts'
import { storeOf } from './sources.ts'

/** A record list whose records are shown. */
interface DataSummarySource {
  /** The id of its tab. */
  viewdata?: string
  /** Heads the records, when there are several lists. */
  title?: string
  /** Heads each record: "[name]" stands for the value of that field. */
  itemTitle?: string
}

/** The records of one list, each as the lines of its fields. */
interface DataSummarySection extends Pick<DataSummarySource, 'title' | 'itemTitle'> {
  items: { name: string; title: string; value: unknown }[][]
}

interface DataSummaryOptions extends TabScreenOptions {
  /** For a tab that names none. */
  dataSources?: readonly DataSummarySource[] | false
  /** The records themselves. */
  data?: readonly DataSummarySection[] | false
}

/** Fields that hold nothing to read. */
const silentTypes = [
  'submitButton',
  'submitButtonAPI',
  'emailButton',
  'deleteButton',
  'header',
  'footer',
  'subform',
  'image',
  'sketch',
  'signature',
  'hiddenfield',
]

/** Shows what users keep in record lists, to read. */
class DataSummaryWidget extends TabScreen {
  private readonly options: DataSummaryOptions
  private readonly content = new Panel({ cls: 'ds_container', scroll: true })

  constructor(title: string, options: DataSummaryOptions = {}) {
    super('datasummary', 'datasummary', title, options)
    this.options = options
  }

  override body(): Item {
    return this.content
  }

  /** Reads the records at each look: the user may have added some. */
  override onShow(): void {
    const sections = this.sections()
    this.content.setContent(
      sections.length > 0
        ? html`${sections.map((section) => drawSection(section, sections.length > 1))}`
        : html`<p class="ds_noData">No Data</p>`,
    )
  }

  /** The records of one list; false when there is no such list. */
  sectionOf({ viewdata, title, itemTitle }: DataSummarySource): DataSummarySection | false {
    const tab = viewdata ? dispatch.findTabById(state.json_Tab_buf?.tabs, viewdata) : undefined
    if (!tab) return false
    const fields = readableFields(tab)
    const store = dataStores.getDataStore(storeOf(tab, tab.label))
    const items = store.all().map(({ item }) =>
      fields.map((field) => ({
        name: field.name,
        title: titleOf(field),
        value: isRecord(item) ? valueOf(field, fields, item[field.name]) : undefined,
      })),
    )
    return { title, itemTitle, items }
  }

  private sections(): readonly DataSummarySection[] {
    if (this.options.data) return this.options.data
    const sources = this.tab?.dataSources ? readJson(this.tab.dataSources) : this.options.dataSources
    return recordsIn<DataSummarySource>(sources).flatMap((source) => this.sectionOf(source) || [])
  }
}

export const dataSummaries = {
  DataSummaryWidget,

  createDataSummaryTab(title: string, options: DataSummaryOptions = {}): Panel {
    const summary = new dataSummaries.DataSummaryWidget(title, options)
    return openTabScreen(summary, { ...options, show: options.show ?? false })
  },
}

/** Groups whose members have a value each. */
const groupTypes = ['dateGroup', 'timeGroup', 'checkGroup']

/** The fields of a list's record form in their order, those of a group each by itself. */
function readableFields({ tab_blob }: Tab): ReadDefinition[] {
  return fieldsIn(tab_blob)
    .filter(([, { type }]) => !silentTypes.includes(type))
    .flatMap(([, field]) => (groupTypes.includes(field.type) ? field.child : field))
}

function drawSection(
  { title, itemTitle = '', items }: DataSummarySection,
  hasTitle: boolean,
): TemplateResult {
  return html`<div class="ds_source">
    ${hasTitle ? html`<h1>${title}</h1>` : nothing}
    ${items.map((lines) => {
      const isInHeading = ({ name }: { name: string }) => itemTitle.includes(`[${name}]`)
      const heading = lines
        .filter(isInHeading)
        .reduce((text, { name, value }) => text.replaceAll(`[${name}]`, () => textOf(value)), itemTitle)
      return html`<div class="ds_item">
        ${heading ? html`<h2>${heading}</h2>` : nothing}
        ${lines
          .filter((line) => !isInHeading(line))
          .map(
            ({ title, value }) =>
              html`<div class="ds_field">
                <span class="fieldTitle">${title}</span> <span class="fieldValue">${textOf(value)}</span>
              </div>`,
          )}
      </div>`
    })}
  </div>`
}

/** A slider shows its value in the place of "??". */
function titleOf({ type, title }: ReadDefinition): string {
  return type === 'slider' ? title.replace(/:?\s*\?\?/, '').trim() : title
}

/** Boxes that share a name have a list with a place for each. */
function valueOf(field: ReadDefinition, fields: readonly ReadDefinition[], value: unknown): unknown {
  const namesakes = fields.filter(({ name }) => name === field.name)
  if (namesakes.length > 1 && Array.isArray(value)) return value[namesakes.indexOf(field)]
  return field.type === 'selectItemList' ? pickedTexts(field, value) : value
}

/** A value as templates write it: lists and records by what they hold. */
function textOf(value: unknown): string {
  return templates.fill('{value}', { value })
}
