import { expect, test } from 'vitest'
import { PublicationDetailsFactory as factory } from '@/library/details/PublicationDetailsFactory'

test('a book shows the shorter description, else the longer one', () => {
  const book = { name: 'Roses', description: 'Long' }
  expect(factory.createReadBookDetailsView(book)).toMatchObject({
    title: 'Roses',
    description: 'Long',
    id: '',
  })
  expect(factory.createReadBookDetailsView({ ...book, shortDescription: 'Short' }).description).toBe('Short')
})

test('an editor sees the study guides of a book', () => {
  const guide = {
    id: 'g',
    name: 'Guide',
    exercises: { numberQuizzes: 3 },
    notes: [1],
    publicationStatus: 1,
  } as const
  const view = factory.createEditBookDetailsView(
    { defaultStudyGuideId: 'g' },
    { relatedStudyGuides: [guide] },
  )
  expect(view.relatedStudyGuides).toMatchObject([
    {
      isDefault: true,
      exercises: { numberQuizzes: 3, flashcards: 3, notes: 1, comments: 0 },
      publicationStatusLabel: 'PublicationStatus.published.label',
      isDraft: false,
    },
  ])
})

test('a shared compilation without a reading time shows the estimate', () => {
  expect(factory.createReadCompilationDetailsView({ wordsCount: 700, isShared: true })).toMatchObject({
    readingTime: 300_000,
    customClass: 'compilation-shared-item',
  })
})

test('a new syllabus is an empty draft', () => {
  expect(factory.createSyllabusDetailsView({}, {}, 'u1')).toMatchObject({
    difficulty: '0.0',
    status: 0,
    itemsNumber: 0,
    isAuthor: false,
  })
})
