import { html, nothing } from 'lit-html'
import { Carousel } from '../screen/carousel.ts'
import { Component, Panel, type Item } from '../screen/index.ts'
import './controls.css'
import { cssUrl } from './cssUrl.ts'
import { feedHtml } from './ownerHtml.ts'

export interface ViewerImage {
  url: string
  /** May hold simple markup, like the description. */
  title?: string | undefined
  description?: string | undefined
}

interface ImageViewerOptions {
  cls?: string | undefined
  style?: string | undefined
  images?: readonly ViewerImage[] | undefined
}

/** A strip of pictures. A tap on it opens them over the whole screen. */
export class ImageViewer {
  height = '200px'
  width = '100%'
  options: ImageViewerOptions
  /** The strip, for the caller's panel. */
  carousel: Carousel
  popup: Carousel

  constructor(options: ImageViewerOptions = {}) {
    const { cls = '', style = '', images = [] } = options
    this.options = options
    this.popup = new Carousel({
      cls: 'gallery_grid_full',
      label: 'Pictures',
      ui: 'light',
      floating: true,
      modal: true,
      width: 'calc(100% - 8px)',
      height: `calc(100% - ${window.innerHeight < 480 ? 8 : 60}px)`,
      items: images.map(popupPage),
    })
    this.popup.on('tap', () => void this.popup.hide('pop'))
    this.carousel = new Carousel({
      cls,
      style,
      label: 'Pictures',
      ui: 'light',
      height: this.height,
      width: this.width,
      items: images.map(({ url, title }) => picture('image_viewer_img', url, title)),
    })
    this.carousel.on('tap', (_: unknown, _page: unknown, position: number) => {
      this.popup.setActiveItem(position)
      this.popup.show('pop')
    })
    this.carousel.on('destroy', () => this.popup.destroy())
  }
}

function picture(cls: string, url: string, name = '', flex?: number): Component {
  const page = new Component({ cls, flex, style: { 'background-image': cssUrl(url) } })
  page.el.setAttribute('role', 'img')
  page.el.setAttribute('aria-label', name || 'Picture')
  return page
}

function popupPage({ url, title, description }: ViewerImage): Item {
  const info = html`
    ${title ? html`<span class="image_title">${feedHtml(title)}</span><br />` : nothing}
    ${description ? html`<span class="image_description">${feedHtml(description)}</span>` : nothing}
  `
  return new Panel({
    cls: 'gallery_grid_full_item',
    layout: 'vbox',
    items: [
      picture('gallery_grid_full_image', url, title, 4),
      new Component({ cls: 'gallery_grid_full_info', height: title || description ? 90 : 25, content: info }),
    ],
  })
}
