import { html, type TemplateResult } from 'lit-html'
import { isRecord } from '../../core/isRecord.ts'
import { hasError, jsonOf, textOf } from '../../core/request.ts'
import { settings } from '../../core/settings.ts'
import { state } from '../../core/state.ts'
import type { Tab } from '../../core/types.ts'
import { stringTools } from '../../core/tools/string.ts'
import {
  openForm,
  recordLists,
  type FieldMap,
  type FormValues,
  type FormWidget,
  type ViewDataWidget,
} from '../../forms/index.ts'
import { openPage } from '../../shell/page.ts'
import { alerts } from '../../ui/alerts.ts'
import { button } from '../../ui/button.ts'
import { ownerHtml } from '../../ui/ownerHtml.ts'
import { waitingRequest } from '../../ui/waitingRequest.ts'
import type { ReviewModule, ShownReview } from './reviews.ts'

/** Ends the ids of these screens in `widgets`: a tab may be called like what is reviewed. */
const duplicate = 'Reviews'

export function openReviews(reviews: ReviewModule): ViewDataWidget {
  const { title, type, objectID } = reviews
  const list = new recordLists.ViewDataWidget(title, {
    tab: noTab(title),
    duplicate,
    editMode: 'api',
    api: { url: address(), params: { a: 'get', appcode: settings.appcode, type, objectID } },
    apiProcess: (sent) => (Array.isArray(sent) ? reviews.read(sent.filter(isRecord)) : sent),
    row: (review) => reviewRow(review as unknown as ShownReview),
    emptyText: 'No Reviews',
  })
  const page = openPage({
    title,
    layout: 'fit',
    scroll: false,
    buttons: [
      { xtype: 'spacer' },
      button.createHeaderIconConfig({
        iconCls: 'add',
        label: 'Write a review',
        handler: () => void reviews.showForm(list.widgetID),
      }),
    ],
    items: [list.panel],
    onBack() {
      page.hide({ type: 'slide', direction: 'right' })
      if (reviews.onHide) reviews.onHide(reviews.average)
    },
  })
  list.page = page
  return list
}

export function openReviewForm(reviews: ReviewModule, listId: string): FormWidget {
  const { title, myReview } = reviews
  return openForm(title, {
    tab: noTab(title),
    duplicate,
    parent: listId,
    fields: fieldsFor(title),
    data: myReview && { ...myReview, name: myReview.name ?? '' },
    submitFn: (review, form) => send(reviews, review, form),
  })
}

async function send({ type, objectID }: ReviewModule, entered: FormValues, form: FormWidget): Promise<void> {
  const { name, rating, review, user_id, device_token, device_uuid, tab_id, appcode } = entered
  // Nought is where the slider starts: no stars were given.
  const values = { name, rating: rating || '', review, user_id, device_token, device_uuid, tab_id, appcode }
  const reply = await waitingRequest(
    address(),
    { form: { appcode, type, objectID, a: 'add', review: values } },
    'Please wait...',
  )
  const answer = jsonOf(reply)
  if (reply.ended !== 'answer') alerts.alertConnectionError(248)
  else if (!textOf(reply) || hasError(answer)) alerts.alertApiError(148)
  else {
    alerts.alertSuccess('Review sent!')
    if (!form.hasLeft) form.close()
  }
}

function address(): string {
  return `${settings.serviceURL2}api/review/review.php`
}

/** Reviews belong to no tab. Without this one, another tab of that title would lend its own fields and looks. */
function noTab(label: string): Tab {
  return { tab_id: '', tab_parent_id: '', name: '', label, bg: state.json_AppearanceInfo?.page_colour ?? '' }
}

function fieldsFor(title: string): FieldMap {
  const heading = `<h1>Review for ${stringTools.escapeHtml(title)}</h1>`
  return {
    header: { type: 'header', name: 'header', title: heading, order: 10 },
    name: { type: 'input', name: 'name', title: 'Your name', order: 20 },
    rating: {
      type: 'slider',
      name: 'rating',
      title: 'Rating: ??',
      order: 30,
      option: { min: 0, max: 5 },
    },
    review: { type: 'textarea', name: 'review', title: 'Review', order: 40 },
    submit: { type: 'submitButton', name: 'submit', title: 'Submit', order: 50 },
  }
}

function reviewRow({ name, stars, review, date }: ShownReview): TemplateResult {
  return html`<div class="review">
    <strong>${name}</strong>
    <div class="ratingContainer">${ownerHtml(stars)}</div>
    <p>${review}</p>
    <em>${date}</em>
  </div>`
}
