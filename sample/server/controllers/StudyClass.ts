import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { StudyClass as controller } from '@/data/controllers/StudyClass'
import { overOwnDocuments } from '../documents/overOwnDocuments'
import { type Controller, session } from '../rest/Controller'

StudyProjectConfigService.init({ parameters: BuiltInConfiguration })

/** The same answers as on the device, over the documents of whoever asks. */
export const StudyClass: Controller = {
  path: 'rest/studyclass',
  actions: {
    'GET searchstudyclasses': session(overOwnDocuments(controller.searchstudyclasses)),
    'GET info': session(overOwnDocuments(controller.info)),
    'POST persist': session(overOwnDocuments(controller.persist)),
    'POST cancelstudyclass': session(overOwnDocuments(controller.cancelstudyclass)),
  },
}
