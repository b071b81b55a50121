/** Whether an event belongs to the text that somebody writes. */
export const isInFormField = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('input, textarea, select, [contenteditable]') !== null
