import fc from 'fast-check'

/** Every test run uses the same cases. `npm run bench -- book` sets another seed to find new ones. */
const seed = Number(import.meta.env.VITE_CASES_SEED || 1)

/** Calls `check` with many generated values. Fails with the smallest value for which `check` throws an error. */
export const checkProperty = <T>(cases: fc.Arbitrary<T>, check: (value: T) => void): void =>
  fc.assert(fc.property(cases, check), { seed })

const wordMarkup = fc
  .array(
    fc.tuple(
      fc.constantFrom('a', 'he', 'llo,', 'e\u0301', 'كتاب', '١٢', '🐙', '&amp;'),
      fc.constantFrom('', '', 'b', 'i'),
    ),
    {
      minLength: 1,
      maxLength: 3,
    },
  )
  .map((pieces) => pieces.map(([text, tag]) => (tag ? `<${tag}>${text}</${tag}>` : text)).join(''))

const gapMarkup = fc.constantFrom(
  ' ',
  ' ',
  '  ',
  '\u00A0',
  '\n  ',
  '<br>',
  ' <br>\n  ',
  '<span class="dSpc"></span>',
  '<sup data-meta="">9</sup>',
  ' <i data-meta="">see <b>there</b></i> ',
)

const paragraphMarkup = fc
  .tuple(
    fc.array(fc.tuple(wordMarkup, gapMarkup), { minLength: 1, maxLength: 8 }),
    fc.boolean(),
    fc.boolean(),
  )
  .map(([words, isEmphasised, endsWithGap]) => {
    const markup = words
      .flat()
      .slice(0, endsWithGap ? undefined : -1)
      .join('')
    return isEmphasised ? `<em>${markup}</em>` : markup
  })

const emptyMarkup = fc.constantFrom('', ' ', '<br>')

/** Markup of one to three paragraphs, with everything that makes it difficult to count offsets. */
export const generatedParagraphs = fc.array(
  fc.oneof({ weight: 6, arbitrary: paragraphMarkup }, { weight: 1, arbitrary: emptyMarkup }),
  { minLength: 1, maxLength: 3 },
)
