import { prepareZXingModule, purgeZXingModule, readBarcodes } from 'zxing-wasm/reader'
import program from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { lateCode } from '../core/lateCode.ts'

const overrides = { locateFile: () => program }

/** Fetches the decoder's program; another call brings no second download. */
export async function loadDecoder(): Promise<void> {
  await lateCode.have(program)
  try {
    await prepareZXingModule({ overrides, fireImmediately: true })
  } catch (error) {
    // The library would keep the failure for good.
    purgeZXingModule()
    throw error
  }
}

/** The text of a QR code anywhere in a picture; undefined when there is none that can be read. */
export async function readCode(picture: Blob): Promise<string | undefined> {
  await loadDecoder()
  const [code] = await readBarcodes(picture, {
    formats: ['QRCode'],
    textMode: 'Plain',
    maxNumberOfSymbols: 1,
  })
  return code?.text
}
