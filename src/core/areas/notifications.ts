/** What `notifications/` does for code that can't import it. */
export interface NotificationsCalls {
  initPushNotifications(): void
  startPlaceNotifications(): void
  handleDeepLinks(): void
  /** Reads one QR code: with the phone's scanner, or in a browser from the photo that was chosen last. */
  scan(
    success: (result: { cancelled?: unknown; text?: string }) => void,
    error: (reason: unknown) => void,
  ): void
  /** Has a button let the user choose that photo. */
  setupQrScanner(options: { button: HTMLElement; begin_scan_callback: () => void }): void
}
