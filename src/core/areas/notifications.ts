/** What `notifications/` does for code that can't import it. */
export interface NotificationsCalls {
  initPushNotifications(): void
  fetchAndSetupLocalNotifications(): void
  handleDeepLinks(): void
}
