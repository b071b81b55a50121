/** A press with one of these keys is meant for the browser: a new tab or window. */
export const isUnmodifiedClick = ({
  metaKey,
  ctrlKey,
  shiftKey,
  altKey,
}: MouseEvent | KeyboardEvent): boolean => !metaKey && !ctrlKey && !shiftKey && !altKey
