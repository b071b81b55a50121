import { detectFileType } from './detectFileType'

/** Of a picture that authors and genres can have; nothing for other files. */
export function detectImageType(bytes: Buffer): string | undefined {
  const type = detectFileType(bytes)
  return type && ['image/png', 'image/jpeg', 'image/webp'].includes(type) ? type : undefined
}
