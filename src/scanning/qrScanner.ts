import { phone } from '../bridge/phone.ts'
import { platformInfo } from '../core/platformInfo.ts'
import { debounce } from '../core/tools/debounce.ts'
import { imagePicking } from '../services/imagePicker.ts'
import { fetchScreen } from '../ui/fetchScreen.ts'
import { whileMasked } from '../ui/whileMasked.ts'

/** `cancelled` when the user has closed the phone's scanner; there is no text then. */
interface QrScanResult {
  cancelled?: unknown
  text?: string
}

type OnSuccess = (result: QrScanResult) => void
type OnError = (reason: unknown) => void

const unreadable = 'error decoding QR Code'

/** Reads one QR code: with the phone's scanner, or in a browser from the photo that was chosen last. */
export class QrScanner {
  /** The photos, by the id of the file input that each was chosen with. */
  uploaded_images: Record<string, string> = {}
  last_image_uploaded: string | null = null

  /** Calls one of the two once. A second tap within a second is dropped. */
  scan(success: OnSuccess, error: OnError = () => {}): void {
    if (debounce.shouldPrevent('tools_qrscanner_scan', { debounceMs: 1000 })) return
    if (platformInfo.isNative()) {
      scanWithPhone(success, error)
      return
    }
    if (typeof error !== 'function') {
      console.log('BarcodeScanner.scan failure: failure parameter not a function')
    } else if (typeof success !== 'function') {
      console.log('BarcodeScanner.scan failure: success callback parameter must be a function')
    } else void this.scanQRFromImageData(this.getLastUploadedImageData(), success, error)
  }

  /**
   * Has one or more buttons let the user take or choose a photo of the code, and then begin the scan. Gives the id of
   * the first one's file input.
   */
  setupQrScanner({
    button,
    begin_scan_callback,
  }: {
    button: HTMLElement | Iterable<HTMLElement>
    begin_scan_callback: () => void
  }): string | undefined {
    const buttons = button instanceof HTMLElement ? [button] : [...button]
    return buttons.map((one) => this.letChoosePhoto(one, begin_scan_callback))[0]
  }

  /** The photo that was chosen last. It can be taken once. */
  getLastUploadedImageData(): string | null {
    const picture = this.last_image_uploaded
    this.last_image_uploaded = null
    return picture
  }

  /** Reads the code in a picture, which comes as a data address. */
  async scanQRFromImageData(picture: string | null, success: OnSuccess, error: OnError): Promise<void> {
    const reader = picture && (await fetchScreen(fetchReader()))
    // The user has been told that it can't be had.
    if (reader === undefined) {
      success({ cancelled: true })
      return
    }
    const text = reader && (await decode(picture, reader))
    if (text) success({ cancelled: false, text })
    else error(unreadable)
  }

  private letChoosePhoto(button: HTMLElement, beginScan: () => void): string {
    const keep = (id: string, picture: string) => {
      this.uploaded_images[id] = picture
      this.last_image_uploaded = picture
    }
    const picker = new imagePicking.ImagePicker({
      button_element: button,
      format: 'img_src',
      max_width: 2000,
      max_height: 2000,
      image_quality: 1,
      clear_after_success: true,
      success_callback(picture) {
        keep(this.getImageFileId(), picture)
        beginScan()
      },
    })
    const input = picker.getFileInputElement()
    input.hidden = true
    input.addEventListener('click', (event) => {
      // The input's click must not count as one on the button around it.
      event.stopPropagation()
      // The decoder comes while the user looks for a photo. If it fails, the scan tries again.
      fetchReader().catch(() => {})
    })
    // A button that is set up anew gets the new input in place of the old one.
    button.querySelector('.webapp_imagePicker_fileInput')?.remove()
    button.onclick = () => input.click()
    picker.setup()
    return picker.getImageFileId()
  }
}

export const qrScanner = new QrScanner()

function scanWithPhone(success: OnSuccess, error: OnError): void {
  const scanner = phone()?.plugins.scanner
  if (!scanner) error('The phone has no scanner')
  else if (platformInfo.isNative(platformInfo.ANDROID)) scanner.scan(success, error)
  else {
    scanner.scan(success, error, {
      frontCamera: false,
      flipButton: false,
      torchButton: true,
      torch: false,
      history: false,
      resultTime: 0,
      formats: 'QR_CODE',
      orientation: 'portrait',
      animations: true,
      beep: false,
    })
  }
}

/** The decoder with its program. */
async function fetchReader() {
  const reader = await import('./codeReader.ts')
  await reader.loadDecoder()
  return reader
}

async function decode(picture: string, { readCode }: Awaited<ReturnType<typeof fetchReader>>) {
  try {
    const file = await fetch(picture)
    return await whileMasked(readCode(await file.blob()))
  } catch (error) {
    console.warn('The decoder of QR codes failed', error)
    return undefined
  }
}
