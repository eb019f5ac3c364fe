import type { Tab } from '../core/types.ts'
import { forms, type FieldMap } from '../forms/index.ts'
import type { Panel } from '../screen/index.ts'
import { openLockPage } from './lockPage.ts'
import type { RegistrationOptions } from './registration.ts'

/** The form engine comes along: only who registers needs it. */
export function openRegistration(tab: Tab, { background, submitSuccessFn }: RegistrationOptions): Panel {
  const form = new forms.FormWidget(tab.label, {
    cls: 'createUserForm',
    tab,
    fields: tab.tab_blob as FieldMap,
    // A name of its own, so that it replaces no other form of that title.
    duplicate: 'createUser',
    tabbar: false,
    submitSuccessFn,
  })
  const page = openLockPage({
    cls: 'createUserFormContainer',
    title: tab.label,
    background,
    items: [form.panel],
  })
  return page.on('hide', () => form.leave())
}
