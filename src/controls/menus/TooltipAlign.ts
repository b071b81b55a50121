export const TooltipAlign = {
  BOTTOM: 'bottom',
  TOP: 'top',
  LEFT: 'left',
  RIGTH: 'right',
} as const

export type TooltipAlignment = (typeof TooltipAlign)[keyof typeof TooltipAlign]
