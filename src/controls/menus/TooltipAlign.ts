/** On which side of its target a tooltip appears. At present, `Tooltip` supports only BOTTOM and TOP. */
export const TooltipAlign = {
  BOTTOM: 'bottom',
  TOP: 'top',
  LEFT: 'left',
  RIGTH: 'right',
} as const

export type TooltipAlignment = (typeof TooltipAlign)[keyof typeof TooltipAlign]
