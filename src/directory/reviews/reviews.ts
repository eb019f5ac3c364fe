import { deviceId } from '../../core/device.ts'
import { fetchScreen } from '../../ui/fetchScreen.ts'
import { dates } from '../../ui/dates.ts'
import { localTime } from '../../ui/localTime.ts'
import './reviews.css'

interface ReviewOptions {
  title?: string | undefined
  /** What is reviewed: a listing, a gallery's picture, or the app itself. */
  type?: 'location' | 'gallery' | 'app' | undefined
  /** The id of the listing or the picture. */
  objectID?: string | number | undefined
  /** Told the average rating, false without any, when the user goes back from the reviews. */
  onHide?: ((average: number | false) => void) | undefined
  /** False shows nothing before `show` is called. */
  autoShow?: boolean | undefined
}

/** A review as the service sends it. */
interface SentReview {
  name?: string | null
  /** From 0 to 50, also as a text. */
  rating?: number | string
  review?: string
  /** In UTC, with "-" between the parts of the date. */
  timestamp?: string
  device_id?: string
}

/** A review as the list shows it. */
export interface ShownReview {
  name: string
  /** Markup. */
  stars: string
  review: string
  date: string
}

/** What the form asks for: a rating is a number of stars there. */
interface OwnReview {
  name: string | null
  rating: number
  review: string
}

/** The reviews of one listing, one picture or the app. Its screens are fetched when they are first opened. */
export class ReviewModule {
  readonly title: string
  readonly type: string
  readonly objectID: string | number | false
  readonly onHide: ((average: number | false) => void) | false
  /** What this device has written, once it has been seen among the others. */
  myReview: OwnReview | false = false
  /** The average of the last reviews that came, from 0 to 50; false when there were none. */
  average: number | false = false

  constructor({ title = 'Reviews', type = 'app', objectID, onHide, autoShow = true }: ReviewOptions = {}) {
    this.title = title
    this.type = type
    this.objectID = objectID ?? false
    this.onHide = onHide ?? false
    if (autoShow) void this.show()
  }

  /** Opens the list of reviews. */
  async show(): Promise<void> {
    const screen = await fetchScreen(import('./reviewScreens.ts'))
    screen?.openReviews(this)
  }

  /** Opens the form for the user's own review. The list with this id in `widgets` is loaded anew when it closes. */
  async showForm(listId: string): Promise<void> {
    const screen = await fetchScreen(import('./reviewScreens.ts'))
    screen?.openReviewForm(this, listId)
  }

  /** Takes in all reviews as they came, and makes what the list shows. */
  read(sent: readonly SentReview[]): ShownReview[] {
    const sum = sent.reduce((total, { rating }) => total + Number(rating), 0)
    this.average = sent.length > 0 && sum / sent.length
    const own = sent.findLast(({ device_id }) => device_id === deviceId())
    if (own) {
      const { name = null, rating, review = '' } = own
      this.myReview = { name, rating: Number(rating) / 10, review }
    }
    return sent.map((one) => ({
      name: one.name ?? 'Anonymous',
      stars: this.reviewStarHTML(one.rating),
      review: one.review ?? '',
      date: dateText(one.timestamp ?? ''),
    }))
  }

  reviewStarHTML(rating: unknown, noRating?: string): string {
    return reviews.reviewStarHTML(rating, noRating)
  }
}

/** Reviews, for whoever shows something that people review. */
export const reviews = {
  ReviewModule,

  /** Five stars for a rating from 0 to 50, as markup. A rating that is missing or a plain 0 gives other markup. */
  reviewStarHTML(rating: unknown, noRating?: string): string {
    if (!rating || Number.isNaN(Number(rating))) {
      return typeof noRating === 'string' ? noRating : '<div class="no_rating">No Reviews</div>'
    }
    return [0, 10, 20, 30, 40]
      .map((before) => Number(rating) - before)
      .map((left) => `<div class="rating rating_${left >= 10 ? 10 : left >= 5 ? 5 : 0}"></div>`)
      .join('')
  },
}

/** When it was written, on the phone's clock. */
function dateText(timestamp: string): string {
  const date = new Date(dates.inZone(timestamp, 'UTC').getTime())
  if (Number.isNaN(date.getTime())) return ''
  return `${date.toDateString().slice('Tue '.length)} ${localTime.getTime(date, 'LT')}`
}
