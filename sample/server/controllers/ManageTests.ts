/*
 * Serves vocabulary questions, saved exercises and uploaded files. The question and exercise
 * actions hand most of their work to functions in `users`, while the attachment actions do theirs
 * here. An upload is kept in two parts: the bytes go into `uploads`, which returns a hash, and a
 * record in `state.uploads` ties that hash to an owner and a type. Deletion finds the record by
 * its hash and removes both parts.
 */
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { detectFileType } from '../files/detectFileType'
import { sendUploadedFile } from '../files/sendUploadedFile'
import { isRegisteredUser } from '../sessions/findAccount'
import { pickVocabularyQuestions } from '../users/pickVocabularyQuestions'
import { saveExercise, getTestQuestions, deleteExercise } from '../users/studyMaterials'
import { saveWordQuestions, deleteWordQuestion } from '../users/wordQuestions'
import { requireEditor, createRefusal, requireSession, type Controller } from '../rest/Controller'

const MAX_FILE_BYTES = 10 * 1024 * 1024
const MAX_FILES_PER_USER = 100

/** The questions of the assessment, quizzes and flashcards, and the files that users upload, such as profile photos. */
export const ManageTests: Controller = {
  path: 'rest/manageTests',
  actions: {
    'GET getBncTestsByLevel': requireSession(({ data, user }) => {
      // A session is not enough here, because guests have sessions too.
      if (!isRegisteredUser(user)) return createRefusal('Only signed-in users can do this.')
      const level = Number(data.level)
      const amount = Number(data.amount)
      // Only null or undefined becomes the refusal. An empty list would be returned as it is.
      return (
        pickVocabularyQuestions(user, level, amount) ??
        createRefusal('There are not enough questions at this level.')
      )
    }),

    /** Saves a user's quiz or flashcards, or an editor's questions about words. */
    'POST persistTest': requireSession((request, services) => {
      const hasWordQuestions = request.data.testType === MaterialTypes.BNC
      return hasWordQuestions ? saveWordQuestions(request, services) : saveExercise('test', request, services)
    }),

    'POST removeTests': requireSession((request, services) => deleteExercise('test', request, services)),

    'GET getTest': requireSession(getTestQuestions),

    'DELETE bncTest': requireEditor(deleteWordQuestion),

    /** Needs no session: see `sendUploadedFile`. */
    'GET getFile': sendUploadedFile,

    'POST uploadAttachment': {
      maxBytes: MAX_FILE_BYTES,
      ...requireSession(async ({ body, user }, { state, uploads }) => {
        const type = detectFileType(body)
        // The limit counts stored records: with 99 an upload is accepted, with 100 it gets the
        // error status until one is deleted.
        const ownUploads = state.uploads.filter(({ userId }) => userId === user.id)
        // After an upload, the client checks the status instead of a refusal's message.
        if (!type || ownUploads.length >= MAX_FILES_PER_USER) return { status: 'ERROR' }
        // The record is added only after the bytes are stored, so a failed write leaves no record
        // without a file.
        const fileHash = await uploads.add(body)
        state.uploads.push({ fileHash, userId: user.id, type })
        return { status: 'OK', fileHash }
      }),
    },

    'POST deleteAttachment': requireSession(async ({ data, user }, { state, uploads }) => {
      const upload = state.uploads.find(({ fileHash }) => fileHash === data.fileHash)
      // A missing file and another user's file get the same answer, which does not reveal that the
      // other file exists.
      if (!upload || (upload.userId !== user.id && !user.adminRole))
        return createRefusal('This file was not found.')
      await uploads.remove(upload.fileHash)
      // The list is read again after the wait, so records added in the meantime are kept.
      state.uploads = state.uploads.filter((other) => other !== upload)
      return {}
    }),
  },
}
