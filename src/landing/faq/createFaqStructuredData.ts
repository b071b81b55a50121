import type { FaqSections } from '@/i18n/MessageTable'

const QUESTIONS_OF_A_SECTION = 4

/** The first questions of each section, as search engines present them. */
export const createFaqStructuredData = (sections: FaqSections) => ({
  '@context': 'https://schema.org',
  '@type': 'FAQPage',
  mainEntity: Object.values(sections).flatMap((questions) =>
    questions.slice(0, QUESTIONS_OF_A_SECTION).map(({ question, answer }) => ({
      '@type': 'Question',
      name: question,
      acceptedAnswer: { '@type': 'Answer', text: answer },
    })),
  ),
})
