import { HttpError } from '../http/HttpError'
import { allowAnyone } from '../rest/Controller'
import { NonJsonResponse } from '../rest/NonJsonResponse'

/** Sends a file that a user has uploaded. No session is required, because `<img>` elements send no run id. */
export const sendUploadedFile = allowAnyone(async ({ data }, { state, uploads }) => {
  const upload = state.uploads.find(({ fileHash }) => fileHash === data.fileId)
  const bytes = upload && (await uploads.read(upload.fileHash))
  if (!bytes) throw new HttpError(400, 'This file was not found.')
  return new NonJsonResponse({ 'Content-Type': upload.type, 'X-Content-Type-Options': 'nosniff' }, bytes)
})
