import { isRecord } from '../core/isRecord.ts'
import { hasError, jsonOf, textOf } from '../core/request.ts'
import { settings } from '../core/settings.ts'
import { objectTools } from '../core/tools/object.ts'
import type { Tab } from '../core/types.ts'
import { forms, type FieldMap, type FormWidget } from '../forms/index.ts'
import type { Item, Panel } from '../screen/index.ts'
import { openTabScreen, TabScreen, type TabScreenOptions } from '../shell/tabScreen.ts'
import { alerts } from '../ui/alerts.ts'
import { waitingRequest } from '../ui/waitingRequest.ts'
import { pushRequest, weekdays, type Place, type PushValues } from './pushRequest.ts'

/** The form on which the owner writes a push notification: for now, for later, or for every week. */
class UserPushWidget extends TabScreen {
  private readonly form: FormWidget

  constructor(title: string, options: TabScreenOptions) {
    super('user_push', 'widgetType', title, options)
    this.form = new forms.FormWidget('Push Notifications', {
      isMainTab: true,
      tab: this.tab,
      fields: fields((type) => showFieldsFor(this.form, type)),
      fPanelClass: 'pushNotifyForm',
      submitFn: (values) => send(values as PushValues, this.form),
      onShow: () => showFieldsFor(this.form),
    })
  }

  override body(): Item {
    return this.form.panel
  }
}

export const pushScheduler = {
  UserPushWidget,

  createUserPushWidget(title: string, options: TabScreenOptions, _tabId: string, tab: Tab): Panel {
    const all = { isMainTab: true, ...options, tab }
    return openTabScreen(new pushScheduler.UserPushWidget(title, all), all)
  },
}

function fields(onType: (type: string) => void): FieldMap {
  return {
    header: {
      order: 10,
      name: 'header',
      type: 'header',
      title: '<span style="font-size: larger">Enter push notification information</span>',
    },
    message: { order: 20, name: 'message', type: 'textarea', title: 'Message' },
    push_type: {
      order: 30,
      name: 'push_type',
      type: 'radioGroup',
      title: 'Push type',
      default_value: 'now',
      child: [
        { type: 'radio', name: 'now', title: 'Now' },
        { type: 'radio', name: 'one_time', title: 'One time' },
        { type: 'radio', name: 'reccuring', title: 'Recurring' },
      ],
      checkListener: ({ value }) => onType(value),
    },
    time: {
      order: 40,
      name: 'times',
      type: 'timeGroup',
      child: [{ type: 'time', name: 'time', title: 'Time' }],
    },
    dates: {
      order: 50,
      name: 'dates',
      type: 'dateGroup',
      child: [
        { type: 'date', name: 'start_date', title: 'Start Date' },
        { type: 'date', name: 'end_date', title: 'End date' },
      ],
    },
    days: {
      order: 60,
      name: 'days',
      type: 'checkGroup',
      title: 'Days',
      child: weekdays.map((day) => ({ type: 'check', name: day, title: day })),
    },
    postcode: {
      order: 70,
      name: 'postcode',
      type: 'input',
      title: 'Postcode/Zip code',
      default_value: 'Optional',
    },
    circleRadius: {
      order: 80,
      name: 'circleRadius',
      type: 'slider',
      title: 'Radius KM: ??',
      option: { min: 1, max: 100 },
      default_value: 1,
    },
    submit: { order: 90, name: 'submit', type: 'submitButton', title: 'Submit' },
  }
}

/** Only those for the times that a type of push needs. */
function showFieldsFor(form: FormWidget, type = form.getField('push_type')?.value): void {
  form.getField('times')?.setHidden(type === 'now')
  form.getField('dates')?.setHidden(type === 'now')
  form.getField('days')?.setHidden(type !== 'reccuring')
  const [, endDate] = form.getField('dates')?.controls ?? []
  endDate?.setHidden(type !== 'reccuring')
}

async function send(values: PushValues, form: FormWidget): Promise<void> {
  const problem = pushRequest.problemOf(values)
  if (problem) {
    alerts.alert('Invalid details', problem)
    return
  }
  const place = values.postcode ? await findPlace(values.postcode) : undefined
  if (place === false) return
  const address = `${settings.serviceURL}doAdvPUSH.php`
  const push = pushRequest.formOf(values, place)
  const once = { key: 'push_unanswered', content: JSON.stringify(push), name: 'your message' }
  const reply = await waitingRequest(address, { form: push }, 'Please wait...', once)
  if (reply.ended === 'aborted') return
  const text = textOf(reply)
  const answer = jsonOf(reply)
  if (text === undefined) alerts.alertConnectionError(192)
  else if (!text || hasError(answer)) alerts.alertApiError(116)
  else {
    alerts.alertSuccess('Push Scheduled')
    form.reset()
    showFieldsFor(form)
  }
}

/** False when the postcode has no place: the owner has been told, and nobody gets a push meant for few. */
async function findPlace(postcode: string): Promise<Place | false> {
  const query = { address: postcode.replace(' ', ''), sensor: 'true' }
  const options = { method: 'POST', query } as const
  const reply = await waitingRequest(settings.geocodingServiceURL, options, 'Please wait...')
  if (reply.ended !== 'answer') {
    alerts.alertConnectionError(184)
    return false
  }
  const answer = jsonOf(reply)
  const place = objectTools.getProperty(answer, 'results.0.geometry.location') as Partial<Place> | null
  const isFound = isRecord(answer) && answer.status === 'OK' && place?.lat != null && place.lng != null
  if (isFound) return place as Place
  alerts.alertSorry('This postcode could not be found. Please check it, or leave it out to reach everybody.')
  return false
}
