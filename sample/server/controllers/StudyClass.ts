import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { StudyClass as controller } from '@/data/controllers/StudyClass'
import { withUserDocuments } from '../documents/withUserDocuments'
import { type Controller, requireSession } from '../rest/Controller'

StudyProjectConfigService.init({ parameters: BuiltInConfiguration })

/** Runs the controller that the application uses offline, on the user's documents on this server. */
export const StudyClass: Controller = {
  path: 'rest/studyclass',
  actions: {
    'GET searchstudyclasses': requireSession(withUserDocuments(controller.searchstudyclasses)),
    'GET info': requireSession(withUserDocuments(controller.info)),
    'POST persist': requireSession(withUserDocuments(controller.persist)),
    'POST cancelstudyclass': requireSession(withUserDocuments(controller.cancelstudyclass)),
  },
}
