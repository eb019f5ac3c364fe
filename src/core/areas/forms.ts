/** What the player's shared code knows of forms and record lists: variables, with their values before the start. */
export const formsState = {
  contacts_is_in_app: false,
}
