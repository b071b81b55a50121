import { persistExercise, removeExercise } from '../readers/studyMaterials'
import { type Controller, session } from '../rest/Controller'

/** Writing tasks between the paragraphs. */
export const ManageEssayTask: Controller = {
  path: 'rest/manageEssayTask',
  actions: {
    'POST persistEssayTask': session((request, services) => persistExercise('essayTask', request, services)),
    'GET removeEssayTask': session((request, services) => removeExercise('essayTask', request, services)),
  },
}
