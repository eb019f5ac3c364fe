import { html } from 'lit-html'
import { platformInfo } from '../core/platformInfo.ts'
import { state } from '../core/state.ts'
import { Component, Panel, type Item } from '../screen/index.ts'
import './controls.css'

interface SketchOptions {
  title?: string | undefined
  /** An earlier drawing to go on with: a PNG in Base64, without a prefix. */
  data?: string | false | undefined
  height?: number | undefined
  /** Gets the drawing in the same form, or false when nothing is drawn. */
  onDone?: ((this: Sketch, drawing: string | false) => void) | undefined
}

const pngAddress = 'data:image/png;base64,'

/** A pad to draw on with a finger, a pen or a mouse. Make a new one for each editing. */
export class Sketch {
  width: number
  height: number
  title: string
  data: string | false
  onDone: SketchOptions['onDone']
  isEmpty = true
  private frame: Panel | undefined
  private sheet: HTMLCanvasElement | undefined
  /** The earlier drawing is the one to hand back: it isn't on the canvas yet, or nothing has been done to it. */
  private isUntouched: boolean
  private isLoading = false
  /** The finger that draws. */
  private pointer: number | undefined

  constructor({ title = 'Sketch', data = false, height, onDone }: SketchOptions = {}) {
    this.width = state.app_width - 10
    this.height = height || state.app_height - 10
    this.title = title
    this.data = data
    this.onDone = onDone
    this.isUntouched = Boolean(data)
  }

  show(): void {
    this.panel().show('pop')
  }

  hide(): void {
    this.frame?.hide('pop')
  }

  /** Hands over the drawing and closes. */
  done(): void {
    if (!platformInfo.isSimulator()) {
      const drawing = this.isUntouched ? this.data : this.isEmpty ? false : this.encode()
      if (typeof this.onDone === 'function') this.onDone(drawing)
    }
    this.hide()
  }

  clear(): void {
    const canvas = this.canvas()
    canvas.getContext('2d')?.clearRect(0, 0, canvas.width, canvas.height)
    this.isEmpty = true
    this.isUntouched = false
  }

  panel(): Panel {
    if (this.frame) return this.frame
    const pad = new Component({ cls: 'canvas', flex: 1 })
    pad.on('render', () => void setTimeout(() => this.renderCanvas(pad)))
    this.frame = new Panel({
      cls: 'sketch-panel',
      title: this.title,
      floating: true,
      modal: true,
      hideOnMaskTap: false,
      layout: 'vbox',
      width: this.width,
      height: this.height,
      dockedItems: [
        bar({
          title: this.title,
          items: [
            barButton('Cancel', 'button', () => this.hide()),
            { xtype: 'spacer' },
            barButton('Done', 'button saveButton', () => this.done()),
          ],
        }),
        bar({
          dock: 'bottom',
          items: [{ xtype: 'spacer' }, barButton('Clear', 'button saveButton', () => this.clear())],
        }),
      ],
      items: [pad],
    })
    this.frame.cancel = () => this.hide()
    return this.frame
  }

  canvas(): HTMLCanvasElement {
    if (this.sheet) return this.sheet
    const canvas = document.createElement('canvas')
    canvas.className = 'sketch-canvas'
    canvas.setAttribute('role', 'img')
    canvas.setAttribute('aria-label', this.title)
    this.sheet = canvas
    canvas.addEventListener('pointerdown', (event) => this.startLine(event))
    canvas.addEventListener('pointermove', (event) => this.drawLine(event))
    for (const end of ['pointerup', 'pointercancel'] as const) {
      canvas.addEventListener(end, (event) => {
        this.drawLine(event)
        if (event.pointerId === this.pointer) this.pointer = undefined
      })
    }
    if (this.data) this.loadDrawing(this.data)
    return canvas
  }

  private renderCanvas(pad: Component): void {
    if (platformInfo.isSimulator()) {
      pad.setContent(html`<div class="list_emptyText">Drawing not supported on the online simulator</div>`)
      return
    }
    const canvas = this.canvas()
    const { clientWidth, clientHeight } = pad.el
    canvas.width = clientWidth
    canvas.height = clientHeight
    canvas.style.width = `${clientWidth}px`
    canvas.style.height = `${clientHeight}px`
    pad.el.replaceChildren(canvas)
  }

  /** Lines wait for it: an earlier drawing must not get lost below new ones. */
  private loadDrawing(data: string): void {
    this.isEmpty = false
    this.isLoading = true
    const image = new Image()
    image.onload = () => {
      this.isLoading = false
      if (this.isUntouched) this.drawWhole(image)
    }
    image.onerror = () => {
      this.isLoading = false
    }
    image.src = pngAddress + data
  }

  /** A drawing from a larger screen must not lose its edges. */
  private drawWhole(image: HTMLImageElement): void {
    const canvas = this.canvas()
    const scale = Math.min(1, canvas.width / image.width, canvas.height / image.height)
    canvas.getContext('2d')?.drawImage(image, 0, 0, image.width * scale, image.height * scale)
  }

  private startLine(event: PointerEvent): void {
    const isFirst = event.isPrimary && event.button === 0
    if (!isFirst || (this.isLoading && this.isUntouched)) return
    event.preventDefault()
    this.pointer = event.pointerId
    this.sheet?.setPointerCapture(event.pointerId)
    this.isEmpty = false
    this.isUntouched = false
    const context = this.sheet?.getContext('2d')
    // A tap alone is a dot.
    context?.fillRect(event.offsetX - 1, event.offsetY - 1, 2, 2)
    context?.beginPath()
    context?.moveTo(event.offsetX, event.offsetY)
  }

  private drawLine(event: PointerEvent): void {
    if (event.pointerId !== this.pointer) return
    const context = this.sheet?.getContext('2d')
    context?.lineTo(event.offsetX, event.offsetY)
    context?.stroke()
  }

  private encode(): string {
    const address = this.canvas().toDataURL('image/png')
    return address.slice(address.indexOf(',') + 1)
  }
}

function bar(more: { title?: string; dock?: 'bottom'; items: Item[] }): Item {
  return { xtype: 'toolbar', ui: 'light', cls: 'header_bar_standard', height: 40, ...more }
}

function barButton(text: string, cls: string, handler: () => void): Item {
  return { xtype: 'button', text, cls, width: 60, handler }
}
