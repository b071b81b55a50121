const sides = ['top', 'right', 'bottom', 'left']
const corners = ['top-left', 'top-right', 'bottom-right', 'bottom-left']
const box = ['display', 'box-sizing', 'width', 'height', 'min-width', 'max-width', 'overflow-x', 'overflow-y']
const flex = ['flex-direction', 'flex-wrap', 'flex-grow', 'flex-shrink', 'flex-basis']
const alignment = ['row-gap', 'column-gap', 'align-items', 'align-self', 'justify-content']
const grid = ['grid-template-columns', 'grid-row-start', 'grid-row-end']
const images = ['object-fit', 'object-position']
const colors = ['background-color', 'color', 'opacity', 'fill']
const font = ['font-family', 'font-size', 'font-weight', 'font-style', 'line-height', 'letter-spacing']
const text = ['white-space-collapse', 'text-wrap-mode', 'text-align', 'text-overflow', 'text-decoration-line']
const direction = ['direction', 'unicode-bidi', 'vertical-align']

/** The CSS properties that the report depends on. Copying all properties would take several times as long per page. */
export const copiedStyleProperties: string[] = [
  ...sides.flatMap((side) => [
    `margin-${side}`,
    `padding-${side}`,
    `border-${side}-width`,
    `border-${side}-style`,
    `border-${side}-color`,
  ]),
  ...corners.map((corner) => `border-${corner}-radius`),
  ...box,
  ...flex,
  ...alignment,
  ...grid,
  ...images,
  ...colors,
  ...font,
  ...text,
  ...direction,
]
