import { Component, Form, Panel, TextField } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { submitButton } from '../ui/submitButton.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { today } from './dates.ts'
import {
  askDiary,
  caloriesOf,
  countLike,
  isDay,
  isKnown,
  showDay,
  shownDay,
  type DiaryChanges,
} from './diaryData.ts'
import { diaryQueues, forgetEdits, isLikeWaiting } from './diaryQueues.ts'
import type { FoodDiaryDay, FoodDiaryEntry, FoodDiaryItem } from './types.ts'

type Food = Pick<FoodDiaryItem, 'name' | 'calo' | 'prot' | 'carb' | 'fats'>

/** The pages on which the user writes the food diary. */
export const foodForms = {
  onAddFoodDiaryItem(): void {
    const form = new Form({ items: fields() })
    const add = async () => {
      const item = { ...withZeros(foodIn(form)), id: 0, date: shownDay().date }
      const isDone = await carryOut({ add: [item] }, () => {
        keepNew(item, shownDay())
        changeEntries((entries) => [...entries, entryOf(item)])
      })
      if (isDone) closePage(page)
    }
    form.add(submitButton({ text: 'Add to Diary', form, send: add }))
    const page: Panel = openPage({ title: 'Add Food', cls: 'page', items: [form] })
  },

  /** Opens an entry, unless it is so new that the service hasn't given it an id. */
  showFoodDiaryItemDetails(entry: FoodDiaryEntry): void {
    const { id } = entry
    if (!isKnown(entry)) return
    const form = new Form({ items: fields(entry) })
    const save = async () => {
      const item = { ...foodIn(form), id, date: entry.date }
      const isDone = await carryOut({ add: [item] }, () => {
        diaryQueues.saveFoodDiaryUpdateToLocal([item], 'edit')
        changeEntries((entries) => entries.map((one) => (one.id === id ? entryOf(item) : one)))
      })
      if (isDone) closePage(page)
    }
    const remove = async () => {
      const isDone = await carryOut({ remove: [id] }, () => {
        diaryQueues.saveFoodDiaryUpdateToLocal([id], 'delete')
        changeEntries((entries) => entries.filter((one) => one.id !== id))
      })
      if (isDone) closePage(page)
    }
    form.on('submit', () => void save())
    form.add(copyButton(form))
    form.add(button.createConfig({ text: 'Delete Food', cls: 'inverse', handler: () => void remove() }))
    const page: Panel = openPage({
      title: 'Edit Food',
      cls: 'page food_detail_form',
      items: [form],
      buttons: [{ xtype: 'spacer' }, button.createHeaderConfig({ text: 'Save', handler: () => void save() })],
    })
  },
}

/** Tells the service of a change. False when it refused it: the user has been told. */
async function carryOut(changes: DiaryChanges, whenUnreachable: () => void): Promise<boolean> {
  const reply = await send(shownDay().date, changes)
  if (reply && !isDay(reply)) {
    alerts.alertApiError()
    return false
  }
  // What was changed before, and still waits, must not undo this.
  for (const id of [...(changes.add ?? []).map((item) => item.id), ...(changes.remove ?? [])]) forgetEdits(id)
  if (reply) showDay(reply)
  else whenUnreachable()
  return true
}

/** Undefined without an answer. An entry like one that waits must wait, too: alone, it would be taken for that one. */
async function send(date: string, changes: DiaryChanges): Promise<object | undefined> {
  return changes.add?.some(isLikeWaiting) ? undefined : whileMasked(askDiary(date, changes))
}

/** Keeps a new entry that got no answer. It may have arrived on this day, unless one like it has held it back. */
function keepNew(item: FoodDiaryItem, day?: FoodDiaryDay): void {
  const isSent = day && !isLikeWaiting(item)
  const before = isSent ? countLike(item, day.entries ?? []) : undefined
  diaryQueues.saveFoodDiaryUpdateToLocal([{ ...item, before }], 'add')
  if (!isSent) void diaryQueues.sendFoodDiaryDataUpdatedWithInterval()
}

/** Adds the food once more, to the entries of today. */
function copyButton(form: Form): Panel {
  const copy = async () => {
    const item = { ...foodIn(form), id: 0, date: today() }
    const isShown = item.date === shownDay().date
    // What the day has before tells later whether a copy without an answer has arrived.
    const day = isShown ? shownDay() : await whileMasked(askDiary(item.date))
    const reply = day && (await send(item.date, { add: [item] }))
    if (!reply) {
      keepNew(item, isDay(day) ? day : undefined)
      if (isShown) changeEntries((entries) => [...entries, entryOf(item)])
    } else if (!isDay(reply)) alerts.alertApiError()
    else {
      if (isShown) showDay(reply)
      place.removeAll()
      place.add(new Component({ content: 'Copied' }, 'h2'))
    }
  }
  const place = new Panel({
    cls: 'food_copy',
    items: [button.createConfig({ text: 'Copy Food to Today', handler: () => void copy() })],
  })
  return place
}

function fields(entry?: FoodDiaryEntry): TextField[] {
  const number = (name: keyof Food, label: string, value: string | number | undefined) =>
    new TextField({ name, label, type: 'number', value: String(value ?? '') })
  return [
    new TextField({ name: 'name', label: 'Food Name', value: String(entry?.name ?? '') }),
    number('calo', 'Calories(kCal)', entry && caloriesOf(entry)),
    number('prot', 'Protein(g)', entry?.prot),
    number('carb', 'Carbs(g)', entry?.carb),
    number('fats', 'Fat(g)', entry?.fats),
  ]
}

function foodIn(form: Form): Food {
  return form.getValues() as unknown as Food
}

function withZeros(food: Food): Food {
  return Object.fromEntries(
    Object.entries(food).map(([name, value]) => [name, value || 0]),
  ) as unknown as Food
}

/** How an item shows before the service has taken it. */
function entryOf(item: FoodDiaryItem): FoodDiaryEntry {
  return { ...item, cal: item.calo }
}

function changeEntries(change: (entries: FoodDiaryEntry[]) => FoodDiaryEntry[]): void {
  const day = shownDay()
  showDay({ ...day, entries: change(day.entries) })
}
