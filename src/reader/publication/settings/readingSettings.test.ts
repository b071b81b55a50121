/*
 * Checks the settings that result from a book's traits and the stored values, by passing them
 * through `resolveReadingSettings` and then `createReadingSettingsView`. The tables use the real
 * font configuration, so their font names and numbers change with it and with the constants.
 */
import { expect, test } from 'vitest'
import { ReadingFonts } from '@/core/configuration/ReadingFonts'
import { HighlightModes } from '@/core/constants/materials/HighlightModes'
import { ScrollingModes } from '@/core/constants/reader/ScrollingModes'
import { resolveReadingSettings, type BookTraits } from '@/reader/publication/settings/resolveReadingSettings'
import { createReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'

const childrensBooks = { fontSize: 150, fontName: 'Sanchez', lineSpacing: 155 }

function createView(book: Partial<BookTraits>, stored: Record<string, unknown> = {}, audioSpeed?: unknown) {
  const traits: BookTraits = {
    language: 'en',
    hasRtlParagraphs: false,
    audioSpeed: 140,
    highlightMode: HighlightModes.DARKEN,
    scrollingMode: ScrollingModes.EACH_PAGE,
    fonts: ReadingFonts,
    category: {},
    ...book,
  }
  // The audio speed is a field of its own and is not read through `getReaderSetting`.
  const storedSettings = {
    getReaderSetting: (key: string) => stored[key],
    audioSpeed,
    expandedNotes: undefined,
  }
  return createReadingSettingsView(resolveReadingSettings(traits, storedSettings))
}

// Stored values that do not suit the book are ignored: 175 is above the maximum for text from left
// to right, and 125 is too narrow for Arabic, which gets 145 + 20 = 165. With right-to-left
// paragraphs, a stored 145 is wide enough and is kept. No font is available for "fr", so the font
// is undefined.
test.each([
  [{}, {}, 'Gentium', 100, 145],
  [{ category: childrensBooks }, {}, 'Sanchez', 150, 155],
  [
    { category: childrensBooks },
    { fontName: 'Dyslexic', fontSize: 110, lineSpacing: 125 },
    'Dyslexic',
    110,
    125,
  ],
  [{ category: childrensBooks }, { lineSpacing: 175 }, 'Sanchez', 150, 155],
  [{ category: childrensBooks }, { fontSize: {}, lineSpacing: 'wide' }, 'Sanchez', 150, 155],
  [{ language: 'ar' }, { fontName: 'Dyslexic', lineSpacing: 125 }, 'Amiri', 100, 165],
  [{ hasRtlParagraphs: true }, { lineSpacing: 145 }, 'Gentium', 100, 145],
  [{ language: 'fr' }, { fontName: 'Dyslexic' }, undefined, 100, 145],
])(
  'a book with %o and the stored settings %o has the font %s, the font size %i % and the line spacing %i %',
  (book, stored, font, fontSize, lineSpacing) => {
    const view = createView(book, stored)
    expect([view.font?.name, view.fontSize, view.lineSpacing]).toEqual([font, fontSize, lineSpacing])
  },
)

// Above 100 words per minute a step is 10, otherwise 5, with five steps on each side: 140 gives 90
// to 190, and 100 gives 75 to 125. A stored 200 is cut to 190, and text that is not a number falls
// back to the recorded speed.
test.each([
  [140, undefined, [90, 190, 10, 140]],
  [100, undefined, [75, 125, 5, 100]],
  [140, 200, [90, 190, 10, 190]],
  [140, 'fast', [90, 190, 10, 140]],
])(
  'for a recording with %i words per minute, the stored audio speed %s is limited to the possible range',
  (recordedSpeed, storedSpeed, expected) => {
    const { minAudioSpeed, maxAudioSpeed, audioSpeedStep, audioSpeed } = createView(
      { audioSpeed: recordedSpeed },
      {},
      storedSpeed,
    )
    expect([minAudioSpeed, maxAudioSpeed, audioSpeedStep, audioSpeed]).toEqual(expected)
  },
)
