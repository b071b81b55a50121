export interface ReadingFont {
  name: string
  /** Languages whose books offer the font; without the list every book does, with an empty one none. */
  langs?: string[]
  styles?: { 'font-size'?: string; 'line-height'?: string; 'letter-spacing'?: string }
}

const latin = ['en', 'pt', 'de', 'it']

export const ReadingFonts: ReadingFont[] = [
  { name: 'Gentium', langs: latin, styles: { 'line-height': '1.47em', 'font-size': '22px' } },
  { name: 'MarcoPolo', langs: [] },
  { name: 'Cabin', langs: latin, styles: { 'line-height': '1.5em', 'font-size': '21.45px' } },
  { name: 'Sanchez', langs: latin, styles: { 'line-height': '1.72em', 'font-size': '18.59px' } },
  { name: 'Dyslexic', langs: latin, styles: { 'line-height': '1.92em', 'font-size': '16.72px' } },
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
