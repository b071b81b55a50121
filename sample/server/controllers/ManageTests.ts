import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { attachmentType } from '../files/attachmentType'
import { sendUpload } from '../files/sendUpload'
import { drawQuestions } from '../readers/drawQuestions'
import { persistExercise, readTestQuestions, removeExercise } from '../readers/studyMaterials'
import { persistWordQuestions, removeWordQuestion } from '../readers/wordQuestions'
import { requireEditor, createRefusal, requireSession, type Controller } from '../rest/Controller'

const maxBytes = 10 * 1024 * 1024
const maxFiles = 100

/** Questions of all kinds, and the files of users, among them their photos. */
export const ManageTests: Controller = {
  path: 'rest/manageTests',
  actions: {
    'GET getBncTestsByLevel': requireSession(({ data, user }) => {
      if (user.active !== 'Approved') return createRefusal('Only signed-in users can do this.')
      const level = Number(data.level)
      const amount = Number(data.amount)
      return (
        drawQuestions(user, level, amount) ?? createRefusal('There are not enough questions at this level.')
      )
    }),

    'POST persistTest': requireSession((request, services) =>
      request.data.testType === MaterialTypes.BNC
        ? persistWordQuestions(request, services)
        : persistExercise('test', request, services),
    ),

    'POST removeTests': requireSession((request, services) => removeExercise('test', request, services)),

    'GET getTest': requireSession(readTestQuestions),

    'DELETE bncTest': requireEditor(removeWordQuestion),

    'GET getFile': sendUpload,

    'POST uploadAttachment': {
      maxBytes,
      ...requireSession(async ({ body, user }, { state, uploads }) => {
        const type = attachmentType(body)
        const held = state.uploads.filter(({ userId }) => userId === user.id)
        if (!type || held.length >= maxFiles) return { status: 'ERROR' }
        const fileHash = await uploads.add(body)
        state.uploads.push({ fileHash, userId: user.id, type })
        return { status: 'OK', fileHash }
      }),
    },

    'POST deleteAttachment': requireSession(async ({ data, user }, { state, uploads }) => {
      const upload = state.uploads.find(({ fileHash }) => fileHash === data.fileHash)
      if (!upload || (upload.userId !== user.id && !user.adminRole))
        return createRefusal('This file was not found.')
      await uploads.remove(upload.fileHash)
      state.uploads = state.uploads.filter((other) => other !== upload)
      return {}
    }),
  },
}
