import { isRecord, recordsIn } from '../../core/isRecord.ts'
import { stringTools } from '../../core/tools/string.ts'
import { templates } from '../../core/tools/template.ts'
import { ImageViewer, type ViewerImage } from '../../ui/imageViewer.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import type { FieldType } from '../fieldTypes.ts'

/** What a form only shows. */
export const displayFields: Record<string, FieldType> = {
  header: {
    build: ({ title, option }) => textBlock(option.equation?.formula ? '' : title),
    /** The title is a template for the result of the header's formula: "Together: {calc}". */
    write({ parts: [block], title }, calc) {
      block?.setContent(ownerHtml(templates.fill(title, { calc }, (text) => stringTools.escapeHtml(text))))
    },
  },
  footer: { build: ({ title }) => textBlock(title) },
  buttonSpacer: { build: () => ({ xtype: 'component' }) },
  picturePanel: {
    build({ option: { panelDetails } }) {
      const given = isRecord(panelDetails) && panelDetails.data
      // A service may know of a picture and not have it.
      const images = recordsIn<ViewerImage>(given).filter(({ url }) => url)
      if (given && images.length === 0) return undefined
      return new ImageViewer({ cls: 'detail_view_picture_panel', style: 'background: #000', images }).carousel
    },
  },
}

function textBlock(text: string) {
  return { xtype: 'component', cls: 'htmlContentReset', content: ownerHtml(text) } as const
}
