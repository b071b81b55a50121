import fc from 'fast-check'

/** The same cases in every run; `npm run bench -- book` brings a seed of its own to find new ones. */
const seed = Number(import.meta.env.VITE_CASES_SEED || 1)

export const checkProperty = <T>(cases: fc.Arbitrary<T>, holds: (value: T) => void): void =>
  fc.assert(fc.property(cases, holds), { seed })

const word = fc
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

const gap = fc.constantFrom(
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

const paragraph = fc
  .tuple(fc.array(fc.tuple(word, gap), { minLength: 1, maxLength: 8 }), fc.boolean(), fc.boolean())
  .map(([words, isEmphasised, keepsLastGap]) => {
    const markup = words
      .flat()
      .slice(0, keepsLastGap ? undefined : -1)
      .join('')
    return isEmphasised ? `<em>${markup}</em>` : markup
  })

const emptyParagraph = fc.constantFrom('', ' ', '<br>')

/** The inner markup of one to three paragraphs with everything that makes offsets hard. */
export const generatedParagraphs = fc.array(
  fc.oneof({ weight: 6, arbitrary: paragraph }, { weight: 1, arbitrary: emptyParagraph }),
  { minLength: 1, maxLength: 3 },
)
