import { reducedMotion } from '../screen/animation.ts'
import { Component } from '../screen/index.ts'
import { nameOf, type GalleryImage } from './photos.ts'

/** How many photos on each side of the middle are on the page. */
const reach = 3

/**
 * Photos side by side in perspective, the one in the middle raised. The browser itself scrolls them, at the speed of the
 * finger; each frame only turns the few that are near the middle.
 */
export class CoverFlow extends Component {
  /** The position of the photo in the middle. */
  active: number
  private readonly photos: readonly GalleryImage[]
  private readonly places: HTMLElement[]
  private hasFrame = false

  constructor(photos: readonly GalleryImage[]) {
    super({ cls: 'cover' })
    this.photos = photos
    this.active = Math.min(1, photos.length - 1)
    this.places = photos.map((_, position) => {
      const place = document.createElement('div')
      place.className = 'my-cover-item'
      place.addEventListener('click', () => this.moveTo(position))
      return place
    })
    this.el.append(...this.places)
    this.el.tabIndex = 0
    this.el.setAttribute('role', 'group')
    this.el.setAttribute('aria-label', 'Photos')
    this.el.addEventListener('keydown', (event) => this.keyPressed(event))
    this.el.addEventListener('scroll', () => this.drawSoon(), { passive: true })
    // The size also changes when the photos come on show, and when the phone is turned.
    const sizes = new ResizeObserver(() => this.resized())
    sizes.observe(this.el)
    this.on('destroy', () => sizes.disconnect())
  }

  /** Moves a photo to the middle. */
  moveTo(position: number): void {
    const left = position * this.step()
    this.el.scrollTo({ left, behavior: reducedMotion() ? 'auto' : 'smooth' })
  }

  private resized(): void {
    if (this.step() === 0) return
    this.el.scrollLeft = this.active * this.step()
    this.draw()
  }

  private drawSoon(): void {
    if (this.hasFrame) return
    this.hasFrame = true
    requestAnimationFrame(() => {
      this.hasFrame = false
      this.draw()
    })
  }

  private draw(): void {
    const step = this.step()
    if (step === 0) return
    const middle = this.el.scrollLeft / step
    this.active = Math.round(middle)
    this.places.forEach((place, position) => {
      const distance = position - middle
      if (Math.abs(distance) > reach) place.replaceChildren()
      else this.turn(place, position, distance)
    })
  }

  private turn(place: HTMLElement, position: number, distance: number): void {
    const photo = this.photos[position]
    if (photo && !place.firstChild) place.append(pictureOf(photo))
    const side = Math.max(-1, Math.min(1, distance))
    place.style.setProperty('--side', String(side))
    place.style.zIndex = String(100 - Math.round(Math.abs(distance) * 10))
  }

  /** The way from one photo to the next; 0 out of sight. */
  private step(): number {
    // Not rounded: a hundred photos further on, the one in the middle would stand askew.
    return this.places[0]?.getBoundingClientRect().width ?? 0
  }

  private keyPressed(event: KeyboardEvent): void {
    const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    if (!by) return
    event.preventDefault()
    this.moveTo(this.active + by)
  }
}

function pictureOf(photo: GalleryImage): HTMLImageElement {
  const picture = new Image()
  picture.decoding = 'async'
  picture.alt = nameOf(photo)
  picture.src = photo.image
  return picture
}
