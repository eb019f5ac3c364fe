import { own } from '../../core/own.ts'
import type { FormWidget } from '../form.ts'
import { photos, pictures } from '../photos.ts'
import type { FormValues } from '../types.ts'

/** Tells older code when the pictures of a form's data have been read. The player itself awaits `photos.putInto`. */
export class FormImagePromise {
  requires_delay = false
  /** The pictures that are being read. */
  images: string[] = []
  callbacks: (() => void)[] = []

  setRequiresDelay(isRequired: boolean): void {
    this.requires_delay = isRequired
  }

  requiresDelay(): boolean {
    return this.requires_delay
  }

  start(picture: string): void {
    this.images.push(picture)
  }

  end(picture: string): void {
    const position = this.images.indexOf(picture)
    if (position >= 0) this.images.splice(position, 1)
    if (this.images.length === 0) this.runCallbacks()
  }

  /** Runs a step once nothing is being read any more; the last one that was given comes first. */
  done(step?: () => void): void {
    if (!step) return
    this.callbacks.push(step)
    if (this.images.length === 0) this.runCallbacks()
  }

  runCallbacks(): void {
    while (this.callbacks.length > 0) this.callbacks.pop()?.()
  }
}

/** The pictures of forms as older code calls for them. */
export const olderPhotos = {
  /** Like `photos.putInto`; true when the promise has to be waited for. */
  build(_form: FormWidget, data: FormValues, _widget: unknown, promise: FormImagePromise): boolean {
    promise.start('all')
    void photos.putInto(data).then(() => promise.end('all'))
    // Those that the page has are there at once.
    promise.setRequiresDelay(JSON.stringify(data).includes('#IMAGE#ID#'))
    return promise.requiresDelay()
  },

  getPicture(_form: FormWidget, reference: string): string {
    return own(pictures, reference) ?? ''
  },

  setPicture(_form: FormWidget, reference: string, picture: string): void {
    pictures[reference] = picture
  },
}
