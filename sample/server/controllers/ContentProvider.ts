import { ContentProvider as offlineController } from '@/data/controllers/ContentProvider'
import { mergeMaterials } from '@/data/documents/mergeMaterials'
import { createDocumentContext } from '../documents/createDocumentContext'
import { getStudyMaterials } from '../users/studyMaterials'
import { type Controller, requireSession } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { StoredExercise } from '../state/SampleState'

const isNotDeleted = ({ isDeleted }: StoredExercise): boolean => !isDeleted

/**
 * The user's materials for a book. The user's documents contain some of them, which the application's offline controller
 * finds. Paragraph notes and exercises are stored only in the state of the server.
 */
export const ContentProvider: Controller = {
  path: 'rest/contentProvider',
  actions: {
    'GET init': requireSession(async ({ data, user }, { state, documents, notesForAllUsers }) => {
      const publicationId = asText(data.publicationId)
      const content = await offlineController.init(
        { publicationId },
        await createDocumentContext(documents, user.id),
      )
      const { essayTask, test, comments: ownNotes } = getStudyMaterials(state, user, publicationId)
      const comments = mergeMaterials(ownNotes, notesForAllUsers.get(publicationId) ?? [])
      // The client requests the questions when the user opens a test.
      const tests = test.filter(isNotDeleted).map(({ testQuestions: _, ...fields }) => fields)
      const materials = {
        ...content.materials,
        comments,
        essayTask: essayTask.filter(isNotDeleted),
        test: tests,
      }
      return { ...content, materials }
    }),
  },
}
