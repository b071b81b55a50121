import { expect, test } from 'vitest'
import { HighlightModes } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import { getHighlightStyle } from '@/reader/narration/scrubber/getHighlightStyle'

const { DARKEN, HIGHLIGHT, UNDERLINE } = HighlightModes
const scrubber = new DOMRect(100, 0, 400, 30)
const word = new DOMRect(150, 5, 50, 20)
const veilColor = 'rgb(255 255 255 / 55%)'

test.each([
  [HIGHLIGHT, 'ltr', { left: '0px', width: '100px' }],
  [HIGHLIGHT, 'rtl', { right: '0px', width: '350px' }],
  [UNDERLINE, 'ltr', { left: '50px', width: '50px' }],
  [UNDERLINE, 'rtl', { right: '300px', width: '50px' }],
  [DARKEN, 'ltr', { background: `linear-gradient(to right, transparent 0 25%, ${veilColor} 25% 100%)` }],
  [DARKEN, 'rtl', { background: `linear-gradient(to left, transparent 0 87.5%, ${veilColor} 87.5% 100%)` }],
  [DARKEN, 'auto', { left: '0px', width: '100px' }],
])(
  'getHighlightStyle returns the style for the highlight mode "%s" in "%s" text',
  (mode, direction, style) => {
    const theme = ReadingThemes.LIGHT
    expect(getHighlightStyle({ mode, direction, theme, word, scrubber, endsWithQuote: false })).toEqual(style)
  },
)
