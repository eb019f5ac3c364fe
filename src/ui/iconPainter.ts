import type { Button } from '../screen/button.ts'
import { classes } from '../screen/classes.ts'
import { frameworkIcon } from './frameworkIcon.ts'
import { imageMask, type PaintOptions } from './imageMask.ts'

/** Paints every element that is marked with `vl-mask`, each only once. */
export function paintIcons({ done }: PaintOptions): void {
  let waiting = 0
  for (const element of document.querySelectorAll<HTMLElement>('[vl-mask]')) {
    const address = element.getAttribute('vl-mask')
    const colour = getComputedStyle(element).backgroundColor
    element.removeAttribute('vl-mask')
    if (!colour || !address) continue
    waiting += 1
    const image = new Image()
    image.onload = () => {
      paint(element, image)
      waiting -= 1
      if (waiting === 0) done?.()
    }
    image.src = address.startsWith('data:image') ? address : uncached(address)
  }
}

function uncached(address: string): string {
  return `${address}${address.includes('?') ? '&' : '?'}_=${Date.now()}`
}

/** Puts a marked element in the place of a button's masked icon. */
export function replaceIcon(button: Button): void {
  const icon = button.el.querySelector<HTMLElement>(`.${classes.buttonIcon}`)
  if (!icon) return
  const { iconCls = '' } = button.config
  const { icon: ownIcon } = button.config as { icon?: string }
  const address = ownIcon || frameworkIcon.getImageData(iconCls) || maskAddress(icon)
  if (!address) return
  const { width, height } = icon.getBoundingClientRect()
  const marked = document.createElement('div')
  // The rules for icons go on giving it its colour.
  marked.className = icon.className
  marked.style.width = `${width}px`
  marked.style.height = `${height}px`
  marked.setAttribute('vl-mask', address)
  icon.replaceWith(marked)
  setTimeout(() => imageMask.apply(), 100)
}

function maskAddress(icon: HTMLElement): string {
  const style = getComputedStyle(icon)
  const value =
    style.getPropertyValue('-webkit-mask-image') ||
    style.getPropertyValue('mask-image') ||
    `url("${icon.getAttribute('src') ?? ''}")`
  const address = /url\((["'])(.*?)\1\)/.exec(value)?.[2] ?? ''
  return address.replace(/^\.\.\//, '')
}

function paint(element: HTMLElement, image: HTMLImageElement): void {
  const style = getComputedStyle(element)
  const width =
    element.clientWidth - parseFloat(style.paddingLeft || '0') - parseFloat(style.paddingRight || '0')
  const height =
    element.clientHeight - parseFloat(style.paddingTop || '0') - parseFloat(style.paddingBottom || '0')
  element.style.backgroundColor = ''

  // Halfway first: shrunk in one step, an icon gets rough edges.
  const step = 0.5 + 0.5 * (width / image.width)
  const half = canvasOf(image.width * step, image.height * step)
  half.context.drawImage(image, 0, 0, half.canvas.width, half.canvas.height)
  const { canvas, context } = canvasOf(width, height)
  context.drawImage(half.canvas, 0, 0, width, height)

  context.globalCompositeOperation = 'source-atop'
  context.fillStyle = paintOf(element, context, width, height)
  context.fillRect(0, 0, width, height)

  canvas.style.width = `${width}px`
  canvas.style.height = `${height}px`
  element.replaceChildren(canvas)
  // Only the icon keeps the colour.
  element.style.setProperty('background-color', 'transparent', 'important')
  element.style.setProperty('background-image', 'none', 'important')
}

function canvasOf(width: number, height: number) {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No canvas to paint an icon on')
  return { canvas, context }
}

/** The element's colour, or its gradient from corner to corner when the colour is transparent. */
function paintOf(
  element: HTMLElement,
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
): string | CanvasGradient {
  const { backgroundColor, backgroundImage } = getComputedStyle(element)
  if (!['rgba(0, 0, 0, 0)', 'transparent'].includes(backgroundColor)) return backgroundColor
  const stops = gradientStops(backgroundImage)
  if (stops.length === 0) return backgroundColor
  const gradient = context.createLinearGradient(0, 0, width, height)
  for (const { at, colour } of stops) gradient.addColorStop(at, colour)
  return gradient
}

/** The colour stops of a background image in the new or the old writing of gradients. */
export function gradientStops(image: string): { at: number; colour: string }[] {
  const colour = String.raw`(rgba?\([^)]*\))`
  if (image.startsWith('linear-gradient')) {
    const stops = image.matchAll(new RegExp(String.raw`${colour} (\d+)%`, 'g'))
    return Array.from(stops, ([, value = '', percent]) => ({ at: Number(percent) / 100, colour: value }))
  }
  if (!image.startsWith('-webkit-gradient')) return []
  const stops = image.matchAll(
    new RegExp(String.raw`(from|to|color-stop)\((?:([\d.]+)(%?),\s*)?${colour}\)`, 'g'),
  )
  return Array.from(stops, ([, kind, position, percent, value = '']) => ({
    at: kind === 'from' ? 0 : kind === 'to' ? 1 : Number(position) / (percent ? 100 : 1),
    colour: value,
  }))
}
