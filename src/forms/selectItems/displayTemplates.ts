import { isRecord } from '../../core/isRecord.ts'
import { own } from '../../core/own.ts'
import { objectTools } from '../../core/tools/object.ts'
import { templates, type Writer } from '../../core/tools/template.ts'
import { harmless } from '../records/rowTemplate.ts'
import { choices } from '../fields/choices.ts'
import type { FormWidget } from '../form.ts'
import type { FieldDefinition, FieldMap } from '../types.ts'
import { chargeItems, type ChargeBasis } from './chargeBasis.ts'
import { hotelChargeItems, type HotelChargeBasis } from './hotelChargeBasis.ts'

/**
 * One entry of a display template, which says what a form shows of a record:
 *
 *     { type: 'header', data: { type: 'template', value: '<h2>{name}</h2>' } }
 *     { type: 'selectGroup', title: 'Nights', data: { value: 'Nights', min: 1, max: 7 } }
 */
export interface DisplayTemplateItem {
  /** A key of `kinds` or `charges`; a header when missing. */
  type?: string
  /** fixed: `value` itself, as when missing; template: the text filled from the record; data: a path into the record. */
  data?: {
    type?: string
    value?: unknown
    /** The range of a select's numbers. */
    min?: unknown
    max?: unknown
    /** Where the pictures of a list have their addresses and descriptions. */
    pathObj?: { url?: string; description?: string }
  }
  title?: string
  /** A value, or a record that says where it comes from: "data" is a path. */
  default_value?: unknown
  hidden?: unknown
  option?: FieldDefinition['option']
  cls?: string
}

/** Turns display templates into the fields of a form for one record. */
export const displayTemplates = {
  /** `form` is the one that the record is picked for. */
  resolve(form: FormWidget, template: readonly DisplayTemplateItem[], record: unknown): FieldMap {
    const map: FieldMap = {}
    for (const item of template) {
      const { type = 'header', data } = item
      const charge = own(charges, type)
      if (charge) Object.assign(map, displayTemplates[charge](form, data?.value as never, record))
      const definition = own(kinds, type)?.(item, record)
      if (definition) map[nextOrder] = { ...definition, req: false, order: nextOrder++ }
    }
    return map
  },

  /** The fields for what a record costs by its quantity, nights or people. */
  chargeBasis(form: FormWidget, charge: ChargeBasis, record: unknown): FieldMap {
    return displayTemplates.resolve(form, chargeItems(charge, record), record)
  },

  /** The same with prices for adults and children. */
  hotelChargeBasis(form: FormWidget, charge: HotelChargeBasis, record: unknown): FieldMap {
    return displayTemplates.resolve(form, hotelChargeItems(charge, record, form.getData()), record)
  },

  /** The pictures of a list, by the paths to their addresses and descriptions. */
  images(_form: unknown, list: unknown, paths: { url?: string; description?: string } = {}) {
    return (Array.isArray(list) ? list : []).map((image) => ({
      url: objectTools.evalPath(image, paths.url, true),
      description: objectTools.evalPath(image, paths.description, true),
    }))
  },
}

/** Fields stand in the order in which they were made, also those of several templates. */
let nextOrder = 1

const charges = { chargeBasis: 'chargeBasis', genaresHotelChargeBasis: 'hotelChargeBasis' } as const

/** The types of entries that make one field. */
const kinds: Record<string, (item: DisplayTemplateItem, record: unknown) => FieldDefinition> = {
  header(item, record) {
    const { data, option, hidden } = item
    // The template is the owner's; the record may come from anybody.
    const found = lookUp(item, record, harmless)
    const title = data?.type === 'data' ? harmless(textOf(found), '') : textOf(found)
    return { type: 'header', name: 'header', title, default_value: firstValue(item, record), hidden, option }
  },

  hidden(item, record) {
    const name = textOf(lookUp(item, record))
    const value = firstValue(item, record)
    const { option } = item
    return { type: 'hiddenfield', name, title: name, default_value: value, value, hidden: true, option }
  },

  picturePanel(item, record) {
    const { data, title = 'header', hidden } = item
    const found = lookUp(item, record)
    const images = data?.type === 'data' ? displayTemplates.images(undefined, found, data.pathObj) : found
    const option = { panelDetails: { data: images } }
    const default_value = firstValue(item, record)
    return { type: 'picturePanel', name: 'picturePanel', title, default_value, hidden, option }
  },

  selectGroup(item, record) {
    const { data, title = 'header', hidden } = item
    const child = numbers(data?.min, data?.max)
    const name = textOf(valueOf(item, record))
    return { type: 'selectGroup', name, title, default_value: firstValue(item, record), hidden, child }
  },

  submitButton(item, record) {
    const { cls = '', hidden } = item
    const title = textOf(valueOf(item, record))
    const default_value = firstValue(item, record)
    return { type: 'submitButton', name: 'SelectButton', title, cls, default_value, hidden }
  },
}

/** Nobody scrolls through more choices; a service may well say 99999 for "any number". */
const mostNumbers = 500

function numbers(min: unknown, max: unknown): FieldDefinition[] {
  const [first, last] = [Math.trunc(Number(min)), Math.trunc(Number(max))]
  return choices.ofNumbers(first, Math.min(last, first + mostNumbers - 1))
}

function valueOf({ data }: DisplayTemplateItem, record: unknown, write?: Writer): unknown {
  return data?.type === 'template' ? templates.fill(textOf(data.value), record, write) : data?.value
}

/** The value of an entry; that of the record, where it gives a path. */
function lookUp(item: DisplayTemplateItem, record: unknown, write?: Writer): unknown {
  const { data } = item
  return data?.type === 'data' ? objectTools.evalPath(record, data.value, true) : valueOf(item, record, write)
}

function firstValue({ default_value: value = '' }: DisplayTemplateItem, record: unknown): unknown {
  if (!isRecord(value) || !value.type) return value
  return value.type === 'data' ? objectTools.evalPath(record, value.value, true) : value.value
}

/** A value that is not there is an empty text. */
function textOf(value: unknown): string {
  return value == null || value === false ? '' : String(value)
}
