/** The project's folder. */
export const root: string
/** The browser for the tests: PLAYER_BROWSER, else Chromium on the PATH. */
export function findBrowser(): string | undefined
