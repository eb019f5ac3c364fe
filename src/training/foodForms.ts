import { Component, Form, Panel, TextField } from '../screen/index.ts'
import { closePage, openPage } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { button } from '../ui/button.ts'
import { submitButton } from '../ui/submitButton.ts'
import { toast } from '../ui/toast.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { today } from './dates.ts'
import { caloriesOf, isDay, isKnown, showDay, shownDay } from './diaryData.ts'
import { tell, type Changes } from './diaryQueues.ts'
import type { FoodDiaryEntry, FoodDiaryItem } from './types.ts'
import { currentUser } from './userData.ts'

type Food = Pick<FoodDiaryItem, 'name' | 'calo' | 'prot' | 'carb' | 'fats'>
type EntryChange = (entries: FoodDiaryEntry[]) => FoodDiaryEntry[]

/** The pages on which the user writes the food diary. */
export const foodForms = {
  onAddFoodDiaryItem(): void {
    const form = new Form({ items: fields() })
    const add = async () => {
      const item = { ...withZeros(foodIn(form)), id: 0, date: shownDay().date }
      const isDone = await carryOut({ add: [item] }, (entries) => [...entries, entryOf(item)])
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
      if (!form.check()) return
      const item = { ...foodIn(form), id, date: entry.date }
      const isDone = await carryOut({ edit: [item] }, (entries) =>
        entries.map((one) => (one.id === id ? entryOf(item) : one)),
      )
      if (isDone) closePage(page)
    }
    const remove = async () => {
      const isDone = await carryOut({ delete: [id] }, (entries) => entries.filter((one) => one.id !== id))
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

/** Makes a change of the day on show; without an answer, on the phone alone. False when it was refused: the user has been told. */
async function carryOut(change: Changes, changed: EntryChange): Promise<boolean> {
  const user = currentUser()
  const reply = await whileMasked(tell(shownDay().date, change))
  // What one user has is not for the next.
  if (user !== currentUser()) return true
  if (!reply) changeEntries(changed)
  else if (isDay(reply)) showDay(reply)
  else alerts.alertApiError()
  return !reply || isDay(reply)
}

/** Adds the food once more, to the entries of today. */
function copyButton(form: Form): Panel {
  const copy = async () => {
    if (!form.check()) return
    const item = { ...foodIn(form), id: 0, date: today() }
    const isShown = item.date === shownDay().date
    const user = currentUser()
    const reply = await whileMasked(tell(item.date, { add: [item] }))
    if (user !== currentUser()) return
    if (!reply) {
      // The button stays, and who hears nothing copies the food once more.
      toast.af_notify({ text: 'It will be copied when you are online again.', time: 3 })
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

function changeEntries(change: EntryChange): void {
  const day = shownDay()
  showDay({ ...day, entries: change(day.entries) })
}
