export interface ReadingFont {
  name: string
  /** The languages in whose books the user can choose the font. Undefined means all languages, an empty list none. */
  langs?: string[]
  styles?: { 'font-size'?: string; 'line-height'?: string; 'letter-spacing'?: string }
}

const latinLanguages = ['en', 'pt', 'de', 'it']

export const ReadingFonts: ReadingFont[] = [
  { name: 'Gentium', langs: latinLanguages, styles: { 'line-height': '1.47em', 'font-size': '22px' } },
  { name: 'MarcoPolo', langs: [] },
  { name: 'Cabin', langs: latinLanguages, styles: { 'line-height': '1.5em', 'font-size': '21.45px' } },
  { name: 'Sanchez', langs: latinLanguages, styles: { 'line-height': '1.72em', 'font-size': '18.59px' } },
  { name: 'Dyslexic', langs: latinLanguages, styles: { 'line-height': '1.92em', 'font-size': '16.72px' } },
  {
    name: 'Typewriter',
    langs: [],
    styles: { 'line-height': '1.95em', 'font-size': '16.5px', 'letter-spacing': '0.5px' },
  },
  { name: 'ArnoPro', langs: [] },
  { name: 'Romantik', langs: [] },
  { name: 'Garamond1689', langs: [] },
  { name: 'GoudyHandtooled', langs: [] },
  { name: 'Amiri', langs: ['ar', 'fa'], styles: { 'font-size': '21px', 'line-height': '1.95em' } },
]
