import { render } from 'lit-html'
import { feedHtml } from './ownerHtml.ts'

interface ToastOptions {
  /** Text or simple markup. */
  text?: string | undefined
  /** In seconds. */
  time?: number | undefined
  /** Distance from the window's top; in the middle when missing. */
  top?: number | false | undefined
}

/** Least distance from both sides of the window, together. */
const margin = 20

/** A short text over everything, which blocks nothing. */
export const toast = {
  AF_notify: {
    notificationBox: null as HTMLElement | null,
    hidingTimeout: null as number | null,

    constructed(): boolean {
      return toast.AF_notify.notificationBox !== null
    },

    /** Makes the element, once. */
    init(): void {
      if (toast.AF_notify.constructed()) return
      const box = document.createElement('div')
      box.className = 'notification-box'
      box.setAttribute('role', 'status')
      toast.AF_notify.notificationBox = box
      document.body.append(box)
      box.addEventListener('click', () => toast.AF_notify.hide())
      document.addEventListener('mousedown', () => toast.AF_notify.hide())
    },

    show({ text = '', time = 1, top = false }: ToastOptions = {}): void {
      toast.AF_notify.init()
      const box = toast.AF_notify.notificationBox
      if (!box) return
      clearTimeout(toast.AF_notify.hidingTimeout ?? undefined)
      render(feedHtml(text), box)
      box.style.left = '0'
      box.style.width = ''
      const width = Math.min(window.innerWidth - margin, Math.ceil(box.getBoundingClientRect().width))
      box.style.width = `${width}px`
      box.style.left = `${(window.innerWidth - width) / 2}px`
      box.style.top = `${top === false ? (window.innerHeight - box.offsetHeight) / 2 : top}px`
      // The tap that led here may still be about to hide it.
      setTimeout(() => box.classList.add('notification-box-shown'), 1)
      toast.AF_notify.hidingTimeout = window.setTimeout(() => toast.AF_notify.hide(), time * 1000)
    },

    hide(): void {
      toast.AF_notify.notificationBox?.classList.remove('notification-box-shown')
    },
  },

  af_notify(options?: ToastOptions): void {
    toast.AF_notify.show(options)
  },
}
