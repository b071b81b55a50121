import { detectFileType } from './detectFileType'

/** Returns the type if the file is an image that authors and genres can have. */
export function detectImageType(bytes: Buffer): string | undefined {
  const type = detectFileType(bytes)
  return type && ['image/png', 'image/jpeg', 'image/webp'].includes(type) ? type : undefined
}
