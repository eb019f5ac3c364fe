import { whileBlocked } from '../core/blocked.ts'
import { alerts } from '../ui/alerts.ts'
import { externalLinks } from './webPages.ts'

interface ImagePickerOptions {
  /** Gets the file input. */
  button_element?: HTMLElement | undefined
  success_callback?: ((this: ImagePicker, picture: string) => void) | undefined
  /** Empties the input after each picture, so that the same file can be chosen again. */
  clear_after_success?: boolean | undefined
  /** The id of the file input; made up when missing. */
  image_file_id?: string | undefined
  /** The box in pixels that larger pictures are fitted into. */
  max_width?: number | undefined
  max_height?: number | undefined
  /** Of the JPEG, from 0 to 1. */
  image_quality?: number | undefined
  /** The picture as bare Base64, or as a data address. */
  format?: 'base64' | 'img_src' | undefined
}

/** Lets the user choose a picture in a browser, and gives it as an upright JPEG of a moderate size. */
class ImagePicker {
  readonly options: ImagePickerOptions
  /** The last picture that was given. */
  image_data: string | undefined
  private input: HTMLInputElement | undefined
  private id: string | undefined

  constructor(options: ImagePickerOptions = {}) {
    this.options = options
  }

  setup(): void {
    this.options.button_element?.append(this.getFileInputElement())
  }

  getFileInputElement(): HTMLInputElement {
    if (this.input) return this.input
    const input = document.createElement('input')
    this.input = input
    input.type = 'file'
    input.accept = 'image/*'
    input.id = this.getImageFileId()
    input.className = 'webapp_imagePicker_fileInput'
    input.addEventListener('click', () => externalLinks.allowReturn())
    input.addEventListener('change', () => {
      const [file] = input.files ?? []
      if (file) void this.readFile(file)
    })
    return input
  }

  getImageFileId(): string {
    const time = Math.round(Date.now() / 1000)
    return (this.id ??=
      this.options.image_file_id ?? `WEBAPP_IMAGE_PICKER_${time}_${Math.random().toString(36).slice(2, 8)}`)
  }

  /** Nobody can leave while a picture is being read: it would come too late for its screen. */
  async readFile(file: File): Promise<void> {
    if (!/^image\//i.test(file.type)) {
      alerts.alert('Error', 'Not a valid image!')
      return
    }
    const image = new Image()
    const address = URL.createObjectURL(file)
    const loaded = new Promise<boolean>((resolve) => {
      image.onload = () => resolve(true)
      image.onerror = () => resolve(false)
    })
    image.src = address
    if (await whileBlocked(loaded)) this.returnImageData(this.processImage(image))
    else alerts.alert('Error', 'There was an error processing your file!')
    URL.revokeObjectURL(address)
  }

  /** Browsers turn photos upright by themselves, and give the size of the turned picture. */
  processImage(image: HTMLImageElement): string {
    const { max_width = 700, max_height = 700, image_quality = 0.5, format = 'base64' } = this.options
    const { naturalWidth: width, naturalHeight: height } = image
    const isLarge = width > max_width || height > max_height
    const scale = !isLarge ? 1 : width > height ? max_width / width : max_height / height
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(width * scale)
    canvas.height = Math.round(height * scale)
    const paper = canvas.getContext('2d')
    if (paper) {
      // A JPEG has no transparency: what shines through would turn black, like the code printed on it.
      paper.fillStyle = 'white'
      paper.fillRect(0, 0, canvas.width, canvas.height)
      paper.drawImage(image, 0, 0, canvas.width, canvas.height)
    }
    const address = canvas.toDataURL('image/jpeg', image_quality)
    return format === 'base64' ? address.slice(address.indexOf(',') + 1) : address
  }

  returnImageData(picture: string): void {
    const { success_callback: tell, clear_after_success } = this.options
    if (!tell) return
    this.image_data = picture
    tell.call(this, picture)
    if (clear_after_success && this.input) this.input.value = ''
  }
}

export const imagePicking = { ImagePicker }
