import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import type { Services } from '../Services'
import { readSourceParagraphs } from './readSourceParagraphs'
import { saveStudyMaterials, getStudyMaterials } from './studyMaterials'

const bookId = 'the-tall-chair'
const createdAt = Date.UTC(2025, 8, 2, 18)

/** `beginning` is the start of the paragraph to which the note belongs. */
const notes = [
  {
    beginning: 'They were waiting for page',
    note: 'Which page would you wait for? Write down a number now, and look at it again at the end.',
    position: MaterialPositions.AFTER_PARAGRAPH,
  },
  {
    beginning: 'The reader sat in a tall chair',
    note: 'Before you read on:\ncount the things that one coin a week pays for.',
    position: MaterialPositions.BEFORE_PARAGRAPH,
  },
]

const essayTask = {
  beginning: 'That was the best part',
  topic: 'Listening together',
  comment:
    'Tell us about a story you once listened to with other people. What did you do while you waited for the rest?',
  wordsLimit: 120,
}

type Question = [question: string, answer: string, ...incorrectAnswers: string[]]

interface SampleTest {
  id: string
  beginning: string
  testType: string
  name: string
  description: string
  /** The path of an image for the first question, in the folder of the book. */
  image?: string
  questions: Question[]
}

const tests: SampleTest[] = [
  {
    id: 'sample-quiz',
    beginning: 'So it was a serious matter',
    testType: MaterialTypes.QUIZ,
    name: 'The reader in the loft',
    description: 'Three questions about the first page.',
    image: 'pictures/tall-chair.png',
    questions: [
      ['Who sits here in the mornings?', 'Mr Pask', 'Håkon', 'The captain', 'Nobody'],
      ['What ends the reading?', 'The noon bell', 'The last net', 'A cough', 'The coal boy'],
      ['How many people listen?', 'Forty', 'Eleven', 'Ninety-one', 'Two thousand and six'],
    ],
  },
  {
    id: 'sample-deck',
    beginning: 'Tilda was eleven',
    testType: MaterialTypes.FLASHCARD,
    name: 'Words of the net loft',
    description: 'Words the menders use every day.',
    questions: [
      ['Twine', 'Strong string', 'A wooden hook', 'A small fish', 'A wet coat'],
      ['Slate', 'A stone to write on', 'Strong string', 'A short ladder', 'A soup bowl'],
      ['Herring', 'A silver sea fish', 'A stone to write on', 'A knot', 'A coin'],
    ],
  },
]

/** Adds notes, an essay task and tests to the first chapter of a book. */
export async function addSampleStudyMaterials({ state, uploads }: Services, userId: string): Promise<void> {
  const paragraphs = readSourceParagraphs(bookId)
  const findParaId = (beginning: string): string => {
    const paragraph = paragraphs.find(({ text }) => text.startsWith(beginning))
    if (!paragraph) throw new Error(`No paragraph begins with "${beginning}".`)
    return `para_${paragraph.number}`
  }

  async function uploadImage(path: string): Promise<string> {
    const fileHash = await uploads.add(
      readFileSync(resolve(import.meta.dirname, '../../library', bookId, path)),
    )
    state.uploads.push({ fileHash, userId, type: 'image/png' })
    return fileHash
  }

  const materials = getStudyMaterials(state, userId, bookId)
  materials.comments = notes.map(({ beginning, ...note }, index) => ({
    ...note,
    id: `sample-para-note-${index}`,
    paragraphId: findParaId(beginning),
    category: 1,
    studyGuide: true,
    createdAt,
    modifiedAt: createdAt,
  }))
  const { beginning, ...task } = essayTask
  const locator = { type: MaterialPositions.AFTER_PARAGRAPH, paragraphId: findParaId(beginning), index: 1 }
  materials.essayTask = [{ ...task, _id: 'sample-essay', locator, publicationId: bookId, createdAt }]
  for (const { id, beginning, image, questions, ...test } of tests) {
    const imageHash = image && (await uploadImage(image))
    const testQuestions = questions.map(([question, answer, ...incorrectAnswers], index) => ({
      _id: `${id}-${index}`,
      // Despite its name, this field contains the id of the question.
      testId: `${id}-${index}`,
      question,
      answer,
      incorrectAnswers,
      type: 'FlashcardStudy',
      ...(index === 0 && imageHash && { image: imageHash }),
    }))
    materials.test.push({
      ...test,
      _id: id,
      type: 'Test',
      locator: findParaId(beginning),
      publicationId: bookId,
      testQuestions,
      testQuestionsCount: questions.length,
      createdAt,
      modifiedAt: createdAt,
    })
  }
  saveStudyMaterials(state, materials)
}
