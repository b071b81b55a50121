const diacritics = /[\u064B-\u0653\u0670\uFC5E-\uFC63\uFCF2-\uFCF4\uFE70-\uFE72\uFE74\uFE76-\uFE7F]/g

export const removeArabicDiacritics = (text: string): string => text.replace(diacritics, '')

/** Removes the diacritics. Only the first run of several spaces is shortened to one. */
export const replaceArabicDiacritic = (text: string): string =>
  removeArabicDiacritics(text)
    .replace(/\s{2,}/, ' ')
    .trim()
