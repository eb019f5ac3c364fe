import type { TabType } from '../../core/feature.ts'

export const menuTab: TabType = {}
