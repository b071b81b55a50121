const sides = ['top', 'right', 'bottom', 'left']
const corners = ['top-left', 'top-right', 'bottom-right', 'bottom-left']

/** All that the look of the report depends on. To copy every property takes a page several times as long. */
export const drawnProperties: string[] = [
  ...sides.flatMap((side) => [
    `margin-${side}`,
    `padding-${side}`,
    `border-${side}-width`,
    `border-${side}-style`,
    `border-${side}-color`,
  ]),
  ...corners.map((corner) => `border-${corner}-radius`),
  ...['display', 'box-sizing', 'width', 'height', 'min-width', 'max-width', 'overflow-x', 'overflow-y'],
  ...['flex-direction', 'flex-wrap', 'flex-grow', 'flex-shrink', 'flex-basis', 'row-gap', 'column-gap'],
  ...['align-items', 'align-self', 'justify-content', 'grid-template-columns', 'grid-row-start'],
  ...['grid-row-end', 'object-fit', 'object-position', 'background-color', 'color', 'opacity', 'fill'],
  ...['font-family', 'font-size', 'font-weight', 'font-style', 'line-height', 'letter-spacing'],
  ...['white-space-collapse', 'text-wrap-mode', 'text-align', 'text-overflow', 'text-decoration-line'],
  ...['direction', 'unicode-bidi', 'vertical-align'],
]
