import { html, type TemplateResult } from 'lit-html'
import { followReturn } from '../core/followReturn.ts'
import type { Tab } from '../core/types.ts'
import { Component, List, Panel, type PanelConfig } from '../screen/index.ts'
import { pageBackground } from '../shell/page.ts'
import { alerts } from '../ui/alerts.ts'
import { listRow } from '../ui/listRow.ts'
import { whileMasked } from '../ui/whileMasked.ts'
import { askDiary, caloriesOf, diaryData, entryRows, isDay, isKnown, showDay, shownDay } from './diaryData.ts'
import { diaryQueues } from './diaryQueues.ts'
import { fitnessDates, today } from './dates.ts'
import { failedView } from './failedView.ts'
import { foodForms } from './foodForms.ts'
import { stepBar } from './stepBar.ts'
import type { FoodDiaryEntry } from './types.ts'
import { currentUser } from './userData.ts'

/** What was today at the last look at the app; after a start without an answer, the day of the copy that stands in. */
let lastVisit: string | undefined
const comeBack = () => void followToday()

/** The tab with a day of the food diary. */
export const diaryTab = {
  createFoodDiary(_name: string, title: string, _more: 0 | 1, tab?: Tab): PanelConfig {
    void diaryQueues.sendFoodDiaryDataUpdatedWithInterval()
    followReturn(comeBack)
    lastVisit ??= shownDay().date
    const list = new List<FoodDiaryEntry>({
      store: entryRows,
      row: ({ name, cal }) =>
        listRow({
          title: html`<span class="exercise-label">${name}</span>`,
          aside: html`<span class="food-calories">${cal}</span>`,
        }),
      rowCls: (entry) => `category menu_category_item ${entry.cls} ${isKnown(entry) ? 'leads-on' : ''}`,
      onTap: (entry) => foodForms.showFoodDiaryItemDetails(entry),
    })
    let { date } = shownDay()
    const showState = () => {
      const { current } = diaryData
      const failed = () => failedView(current, tab, () => diaryTab.updateFoodDiaryList(today()))
      list.setEmptyText(isDay(current) ? 'No Records' : failed())
      if (date !== shownDay().date && list.parent instanceof Panel) list.parent.scrollToTop()
      date = shownDay().date
    }
    showState()
    list.on('destroy', entryRows.follow(showState))
    return {
      title,
      cls: 'page',
      scroll: true,
      bodyStyle: pageBackground(tab),
      items: [list],
      dockedItems: [dayBar(), summary()],
    }
  },

  /** Shows another day, and gives the answer. Without one the day on show stays. */
  async updateFoodDiaryList(date = ''): Promise<object | undefined> {
    const user = currentUser()
    const reply = await whileMasked(askForDay(date))
    // What one user has is not for the next.
    if (user !== currentUser()) return undefined
    if (!reply) alerts.alertConnectionError(268)
    if (isDay(reply)) showDay(reply)
    return reply
  },

  /** Adds up the day anew. */
  updateFoodDiarySummaryPanel(): void {
    entryRows.load(shownDay().entries)
  },
}

/** What waits goes first: else the day would come without it. */
async function askForDay(date: string): Promise<object | undefined> {
  const isReached = await diaryQueues.sendFoodDiaryDataUpdatedWithInterval()
  return isReached ? askDiary(date, { syncData: '' }) : undefined
}

/** Phones keep an app open for days: who comes back to what was today goes on with the new day. */
async function followToday(): Promise<void> {
  const before = lastVisit
  const now = today()
  if (now === before) return
  if (shownDay().date === before) {
    const user = currentUser()
    const day = await askForDay(now)
    if (!isDay(day) || user !== currentUser()) return
    // The user may have gone to another day meanwhile.
    if (shownDay().date === before) showDay(day)
  }
  lastVisit = now
}

function dayBar() {
  return stepBar({
    cls: 'fitnessDiet_day_bar',
    middleCls: 'fitnessDiet_day_navigator_bar-dayButton',
    store: entryRows,
    label: () => fitnessDates.foodDiaryDate(shownDay().date, 0, true),
    home: 'go to today',
    onStep: (step) =>
      void diaryTab.updateFoodDiaryList(
        step === 0 ? today() : fitnessDates.foodDiaryDate(shownDay().date, step),
      ),
  })
}

/** What was eaten on the day, beside what the user aims at. */
function summary(): Component {
  const panel = new Component({ dock: 'bottom', cls: 'food_diary_summary content_footer_bar' })
  const draw = () => panel.setContent(sums())
  draw()
  return panel.on('destroy', entryRows.follow(draw))
}

function sums(): TemplateResult {
  const { entries, target_cal, target_prot, target_carb, target_fats } = shownDay()
  const sumOf = (name: 'prot' | 'carb' | 'fats') =>
    entries.reduce((sum, entry) => sum + (Number.parseFloat(String(entry[name])) || 0), 0)
  const calories = entries.reduce((sum, entry) => sum + caloriesOf(entry), 0)
  return html`
    <div class="calories-food_diary_summary">${amount(calories, target_cal, ' kCal')}</div>
    <dl>
      <div>
        <dt>Protein</dt>
        <dd class="protein_value-food_diary_summary">${amount(sumOf('prot'), target_prot, 'g')}</dd>
      </div>
      <div>
        <dt>Carbs</dt>
        <dd class="carbs_value-food_diary_summary">${amount(sumOf('carb'), target_carb, 'g')}</dd>
      </div>
      <div>
        <dt>Fats</dt>
        <dd class="fats_value-food_diary_summary">${amount(sumOf('fats'), target_fats, 'g')}</dd>
      </div>
    </dl>
  `
}

/** "1850/2000 kCal", red beyond the target. */
function amount(total: number, target: string | number | undefined, unit: string): TemplateResult {
  const aim = Number.parseInt(String(target)) || 0
  const colour = total > aim ? 'food_over' : 'food_within'
  return html`<span class="training_figure ${colour}">${Number(total.toFixed(2))}/${aim}${unit}</span>`
}
