export { preferences } from './preferences.ts'
export { userPreferences } from './userPreferences.ts'
