/** Returns false if a modifier key is pressed. The browser then opens the link in a new tab or window. */
export const isUnmodifiedClick = ({
  metaKey,
  ctrlKey,
  shiftKey,
  altKey,
}: MouseEvent | KeyboardEvent): boolean => !metaKey && !ctrlKey && !shiftKey && !altKey
