/** Converts `<br>` to line breaks, for messages that are shown as plain text. */
export const convertLineBreaks = (text: string): string => text.replace(/<br\s*\/?>/g, '\n')
