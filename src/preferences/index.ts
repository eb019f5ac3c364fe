export { userPreferences } from './userPreferences.ts'
