export const Brands = {
  QOR: 'qor',
  VORLA: 'vorla',
} as const

export type Brand = (typeof Brands)[keyof typeof Brands]
