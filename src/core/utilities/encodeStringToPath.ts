/** Converts a name to the form that it has in the URL of its page. */
export const encodeStringToPath = (text = ''): string => text.toLowerCase().replace(/\s/g, '-')
