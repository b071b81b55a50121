export const ImageCropEvents = { IMAGE_CHANGED: 'imageChanged' } as const

export interface ImageCropEvent {
  type: (typeof ImageCropEvents)[keyof typeof ImageCropEvents]
  data: { imageBlob: Blob }
}
