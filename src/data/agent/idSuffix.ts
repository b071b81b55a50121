/** Returns the id unchanged if it already ends with the suffix. */
export const addIdSuffix = (id: string, suffix: string): string => (id.endsWith(suffix) ? id : id + suffix)

export const removeIdSuffix = (id: string, suffix: string): string =>
  suffix && id.endsWith(suffix) ? id.slice(0, -suffix.length) : id
