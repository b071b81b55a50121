/** Whether an event has happened in a form field or an editable text. */
export const isInFormField = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('input, textarea, select, [contenteditable]') !== null
