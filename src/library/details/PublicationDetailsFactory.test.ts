import { expect, test } from 'vitest'
import { PublicationDetailsFactory as factory } from '@/library/details/PublicationDetailsFactory'

test('the details of a book contain the short description or, if there is none, the long one', () => {
  const book = { name: 'Roses', description: 'Long' }
  expect(factory.createReadBookDetailsView(book)).toMatchObject({
    title: 'Roses',
    description: 'Long',
    id: '',
  })
  expect(factory.createReadBookDetailsView({ ...book, shortDescription: 'Short' }).description).toBe('Short')
})

test('the details for editors contain the study guides of a book', () => {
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

test('if a compilation has no reading time, its details contain an estimated one', () => {
  expect(factory.createReadCompilationDetailsView({ wordsCount: 700, isShared: true })).toMatchObject({
    readingTime: 300_000,
    customClass: 'compilation-shared-item',
  })
})

test('the details of a new syllabus are those of an empty draft', () => {
  expect(factory.createSyllabusDetailsView({}, {}, 'u1')).toMatchObject({
    difficulty: '0.0',
    status: 0,
    itemsNumber: 0,
    isAuthor: false,
  })
})
