import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { StudyClass as offlineController } from '@/data/controllers/StudyClass'
import { withUserDocuments } from '../documents/withUserDocuments'
import { type Controller, requireSession } from '../rest/Controller'

// The offline controller reads its configuration from this service.
StudyProjectConfigService.init({ parameters: BuiltInConfiguration })

/** Study classes. Uses the application's own code for offline requests, with the documents on this server. */
export const StudyClass: Controller = {
  path: 'rest/studyclass',
  actions: {
    'GET searchstudyclasses': requireSession(withUserDocuments(offlineController.searchstudyclasses)),
    'GET info': requireSession(withUserDocuments(offlineController.info)),
    'POST persist': requireSession(withUserDocuments(offlineController.persist)),
    'POST cancelstudyclass': requireSession(withUserDocuments(offlineController.cancelstudyclass)),
  },
}
