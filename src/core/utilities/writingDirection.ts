const rtlLanguages = ['ar', 'arc', 'ckb', 'dv', 'fa', 'he', 'ks', 'ps', 'sd', 'ug', 'ur', 'yi']

export const isRtl = (language = ''): boolean =>
  rtlLanguages.includes(language.toLowerCase().split(/[-_]/)[0] ?? '')

export const getDirection = (language?: string): 'rtl' | 'ltr' => (isRtl(language) ? 'rtl' : 'ltr')
