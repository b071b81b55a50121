export const PopupEvents = {
  OPEN: 'open',
  CLOSE: 'close',
} as const

export type PopupEvent = (typeof PopupEvents)[keyof typeof PopupEvents]
