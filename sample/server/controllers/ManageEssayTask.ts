import { persistExercise, removeExercise } from '../readers/studyMaterials'
import { type Controller, requireSession } from '../rest/Controller'

/** Writing tasks between the paragraphs. */
export const ManageEssayTask: Controller = {
  path: 'rest/manageEssayTask',
  actions: {
    'POST persistEssayTask': requireSession((request, services) =>
      persistExercise('essayTask', request, services),
    ),
    'GET removeEssayTask': requireSession((request, services) =>
      removeExercise('essayTask', request, services),
    ),
  },
}
