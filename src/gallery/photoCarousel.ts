import { html, nothing } from 'lit-html'
import type { Tab } from '../core/types.ts'
import { reviews, type ReviewModule } from '../directory/index.ts'
import { Carousel } from '../screen/carousel.ts'
import { Button, Component, letKeysScroll, Panel, type Item } from '../screen/index.ts'
import { cssUrl } from '../ui/cssUrl.ts'
import { ownerHtml } from '../ui/ownerHtml.ts'
import { photoGrid } from './photoGrid.ts'
import { htmlOf, nameOf, type GalleryImage } from './photos.ts'

/** A tap anywhere else takes the photo away. */
const ownTaps = ['gallery_grid_full_rating', 'gallery_grid_full_info']

/** Photos over the whole screen, with what the owner says of them and, if the tab wants that, their reviews. */
export function photoCarousel(photos: readonly GalleryImage[], tab: Tab): Carousel {
  const carousel: Carousel = new Carousel({
    cls: 'gallery_grid_full gallery_photos',
    label: 'Photos',
    ui: 'light',
    floating: true,
    modal: true,
    width: '100%',
    height: '100%',
  })
  const fetchNeighbours = () => {
    const active = carousel.getActiveIndex()
    for (const neighbour of [photos[active + 1], photos[active - 1]])
      if (neighbour) new Image().src = neighbour.image
  }
  for (const photo of photos) carousel.add(page(photo, tab))
  carousel.on('tap', (_self, _page, _position, { target }: Event) => {
    if (!(target as Element).closest(`.${ownTaps.join(', .')}`)) carousel.hide('pop')
  })
  carousel.on('show', () => {
    for (const info of carousel.el.querySelectorAll<HTMLElement>('.gallery_grid_full_info'))
      letKeysScroll(info)
  })
  return carousel.on('cardswitch', fetchNeighbours).on('show', fetchNeighbours)
}

function page(photo: GalleryImage, tab: Tab): Item {
  return new Panel({
    cls: 'gallery_grid_full_item',
    layout: 'vbox',
    items: photoItems.gallery_createFullItem(photo, tab),
  })
}

export const photoItems = {
  /** What stands on the page of a photo: the picture, its stars and the owner's words. */
  gallery_createFullItem(photo: GalleryImage, tab: Tab): Item[] {
    const [title, description] = [photo.title, photo.description].map(htmlOf)
    const picture = new Component({
      cls: 'gallery_grid_full_image',
      flex: 4,
      style: { 'background-image': cssUrl(photo.image) },
    })
    picture.el.setAttribute('role', 'img')
    picture.el.setAttribute('aria-label', nameOf(photo))
    const info = html`
      ${title ? html`<span class="image_title">${ownerHtml(title)}</span>` : nothing}<br />
      ${description ? html`<span class="image_description">${ownerHtml(description)}</span>` : nothing}
    `
    const hasReviews = tab.reviews !== undefined && String(tab.reviews) !== '0'
    return [
      picture,
      ...(hasReviews ? [ratingStrip(photo, tab)] : []),
      { xtype: 'component', cls: 'gallery_grid_full_info', content: title || description ? info : undefined },
    ]
  },
}

/** The stars of a photo, and the way to its reviews. */
function ratingStrip(photo: GalleryImage, { tab_id }: Tab): Button {
  const carousel = () => photoGrid.gallery_grid_carousel[tab_id]
  const stars = (rating: unknown) => html`
    <span class="ratingContainer" id="gallery_rating_${photo.image_id}">
      ${ownerHtml(reviews.reviewStarHTML(rating))}
    </span>
    Tap here to rate.
  `
  const strip = new Button({ cls: 'gallery_grid_full_rating', ui: 'plain', html: stars(photo.rating) })
  const module: ReviewModule = new reviews.ReviewModule({
    title: htmlOf(photo.title) ? nameOf(photo) : 'Image Reviews',
    type: 'gallery',
    objectID: photo.image_id,
    autoShow: false,
    onHide(average) {
      // The next gallery that shows the photo starts with these stars.
      photo.rating = average || null
      strip.setContent(stars(average))
      carousel()?.show({ type: 'slide', direction: 'right' })
    },
  })
  // Stays when the reviews can't be had.
  module.average = Number(photo.rating) || false
  strip.on('tap', () => {
    carousel()?.hide({ type: 'slide', direction: 'right' })
    void module.show()
  })
  return strip
}
