import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { StudyClass as controller } from '@/data/controllers/StudyClass'
import { overOwnDocuments } from '../documents/overOwnDocuments'
import { type Controller, requireSession } from '../rest/Controller'

StudyProjectConfigService.init({ parameters: BuiltInConfiguration })

/** The same answers as on the device, over the documents of whoever asks. */
export const StudyClass: Controller = {
  path: 'rest/studyclass',
  actions: {
    'GET searchstudyclasses': requireSession(overOwnDocuments(controller.searchstudyclasses)),
    'GET info': requireSession(overOwnDocuments(controller.info)),
    'POST persist': requireSession(overOwnDocuments(controller.persist)),
    'POST cancelstudyclass': requireSession(overOwnDocuments(controller.cancelstudyclass)),
  },
}
