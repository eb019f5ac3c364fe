import { ownerHtml } from '../../ui/ownerHtml.ts'
import type { FieldType } from '../fieldTypes.ts'

const text: FieldType = {
  build: ({ definition }) => ({
    xtype: 'component',
    cls: 'htmlContentReset',
    content: ownerHtml(definition.title),
  }),
  read: () => ({}),
}

/** What a form only shows. */
export const displayFields: Record<string, FieldType> = {
  header: text,
  footer: text,
  buttonSpacer: { build: () => ({ xtype: 'component' }) },
}
