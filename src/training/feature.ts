import type { Feature } from '../core/feature.ts'
import { local } from '../core/local.ts'
import { state } from '../core/state.ts'
import { showMore } from '../shell/showMore.ts'
import { button } from '../ui/button.ts'
import { diaryData, showNoDay } from './diaryData.ts'
import { diaryTab } from './diaryTab.ts'
import { foodForms } from './foodForms.ts'
import { publishNames } from './names.ts'
import { noData } from './service.ts'
import './training.css'
import { showNoCycle, trainingData } from './trainingData.ts'
import { trainingTab } from './trainingTab.ts'
import { currentUser } from './userData.ts'

/** Whose data the tabs show; null for nobody's. */
let user: string | null = null

export const feature: Feature = {
  publish: publishNames,
  tabTypes: {
    mrw_training: {
      bar: (tab) => trainingTab.createFitnessTracker(tab.name, tab.label, 0, tab),
      list: (tab) =>
        showMore(trainingTab.createFitnessTracker(tab.name, tab.label, 1, tab), {
          tab,
          variable: 'overlay_FitnessTracker',
        }),
      buttons: () => [
        { xtype: 'spacer' },
        button.createHeaderConfig({
          text: 'Start',
          cls: 'btn_StartFitnessTracker',
          handler: () => trainingTab.onStartFitnessTracker(),
        }),
      ],
    },
    mrw_fooddiary: {
      bar: (tab) => diaryTab.createFoodDiary(tab.name, tab.label, 0, tab),
      list: (tab) =>
        showMore(diaryTab.createFoodDiary(tab.name, tab.label, 1, tab), {
          tab,
          variable: 'overlay_FoodDiary',
        }),
      buttons: () => [
        { xtype: 'spacer' },
        button.createHeaderIconConfig({
          iconCls: 'add',
          label: 'Add Food',
          cls: 'btn_AddFoodDiaryItem',
          handler: () => foodForms.onAddFoodDiaryItem(),
        }),
      ],
    },
  },
  prefetch(tabs) {
    user = currentUser()
    return Promise.all(
      tabs.map(({ name }) =>
        name === 'mrw_training' ? trainingData.getTrainingJSON() : diaryData.getMRWFoodDiaryData(),
      ),
    )
  },
  missing() {
    if (!local.getItem('login_user')) return undefined
    if (state.fitnessTracker_is_in_app && !trainingData.current) return 'loading mrw fitness'
    if (state.foodDiary_is_in_app && !diaryData.current) return 'loading mrw food'
    return undefined
  },
  /** A window that has slept may find the next user there already. */
  onUserChange() {
    if (user === currentUser()) return
    user = currentUser()
    showNoDay(noData)
    showNoCycle(noData)
  },
  calls: {
    getTrainingJSON: (afterLogin) => void trainingData.getTrainingJSON(afterLogin),
    getMRWFoodDiaryData: (afterLogin) => void diaryData.getMRWFoodDiaryData(afterLogin),
  },
}
