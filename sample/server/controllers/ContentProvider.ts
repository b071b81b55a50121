import { ContentProvider as offlineController } from '@/data/controllers/ContentProvider'
import { mergeMaterials } from '@/data/documents/mergeMaterials'
import { createDocumentContext } from '../documents/createDocumentContext'
import { getStudyMaterials } from '../users/studyMaterials'
import { type Controller, requireSession } from '../rest/Controller'
import { asText } from '../rest/fields'
import type { StoredExercise } from '../state/SampleState'

const isNotDeleted = ({ isDeleted }: StoredExercise): boolean => !isDeleted

/**
 * Returns the user's materials for a book. Notes and bookmarks are in the user's documents, and are read with the
 * application's own offline controller. Paragraph notes and exercises are only in the state of the server.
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
      const { essayTask, test, comments: ownNotes } = getStudyMaterials(state, user.id, publicationId)
      const comments = mergeMaterials(ownNotes, notesForAllUsers.get(publicationId) ?? [])
      // The questions are left out, because the client requests them when the user opens the test.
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
