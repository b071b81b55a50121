import { ContentProvider as controller } from '@/data/controllers/ContentProvider'
import { mergeMaterials } from '@/data/documents/mergeMaterials'
import { createDocumentContext } from '../documents/createDocumentContext'
import { getStudyMaterials } from '../users/studyMaterials'
import { type Controller, requireSession } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { StoredExercise } from '../state/SampleState'

const isThere = ({ isDeleted }: StoredExercise): boolean => !isDeleted

/** What users keep of a book: their notes as on the device, and what only the server has. */
export const ContentProvider: Controller = {
  path: 'rest/contentProvider',
  actions: {
    'GET init': requireSession(async ({ data, user }, { state, documents, notesForAllUsers }) => {
      const publicationId = asText(data.publicationId)
      const content = await controller.init(
        { publicationId },
        await createDocumentContext(documents, user.id),
      )
      const { essayTask, test, ...own } = getStudyMaterials(state, user, publicationId)
      const comments = mergeMaterials(own.comments, notesForAllUsers.get(publicationId) ?? [])
      // Questions are asked for when a test is opened.
      const tests = test.filter(isThere).map(({ testQuestions: _, ...rest }) => rest)
      const materials = { ...content.materials, comments, essayTask: essayTask.filter(isThere), test: tests }
      return { ...content, materials }
    }),
  },
}
