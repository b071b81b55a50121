const marks = /[\u064B-\u0653\u0670\uFC5E-\uFC63\uFCF2-\uFCF4\uFE70-\uFE72\uFE74\uFE76-\uFE7F]/g

export const removeArabicDiacritics = (text: string): string => text.replace(marks, '')

/** Takes the marks out; of several wide gaps only the first is closed. */
export const replaceArabicDiacritic = (text: string): string =>
  removeArabicDiacritics(text)
    .replace(/\s{2,}/, ' ')
    .trim()
