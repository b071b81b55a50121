import { saveExercise, deleteExercise } from '../users/studyMaterials'
import { type Controller, requireSession } from '../rest/Controller'

/** The essay tasks of users. */
export const ManageEssayTask: Controller = {
  path: 'rest/manageEssayTask',
  actions: {
    'POST persistEssayTask': requireSession((request, services) =>
      saveExercise('essayTask', request, services),
    ),
    'GET removeEssayTask': requireSession((request, services) =>
      deleteExercise('essayTask', request, services),
    ),
  },
}
