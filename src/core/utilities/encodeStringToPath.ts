/** A name as it stands in the address of its page. */
export const encodeStringToPath = (text = ''): string => text.toLowerCase().replace(/\s/g, '-')
