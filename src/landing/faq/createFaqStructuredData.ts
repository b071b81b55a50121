import type { FaqSections } from '@/i18n/MessageTable'

const QUESTIONS_PER_SECTION = 4

/** Returns the first questions of each section in the format that search engines need to show them in their results. */
export const createFaqStructuredData = (sections: FaqSections) => ({
  '@context': 'https://schema.org',
  '@type': 'FAQPage',
  mainEntity: Object.values(sections).flatMap((questions) =>
    questions.slice(0, QUESTIONS_PER_SECTION).map(({ question, answer }) => ({
      '@type': 'Question',
      name: question,
      acceptedAnswer: { '@type': 'Answer', text: answer },
    })),
  ),
})
