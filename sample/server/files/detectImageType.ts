import { detectFileType } from './detectFileType'

/** Returns the MIME type if the file has one of the image formats that are allowed for authors and genres. */
export function detectImageType(bytes: Buffer): string | undefined {
  const type = detectFileType(bytes)
  return type && ['image/png', 'image/jpeg', 'image/webp'].includes(type) ? type : undefined
}
