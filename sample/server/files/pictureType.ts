import { attachmentType } from './attachmentType'

/** Of a picture that authors and genres can have; nothing for other files. */
export function pictureType(bytes: Buffer): string | undefined {
  const type = attachmentType(bytes)
  return type && ['image/png', 'image/jpeg', 'image/webp'].includes(type) ? type : undefined
}
