import { RequestFailure } from '../http/RequestFailure'
import { anybody } from '../rest/Controller'
import { RestReply } from '../rest/RestReply'

/** A file that a user has sent, to everybody who knows its name: picture elements send no run id. */
export const sendUpload = anybody(async ({ data }, { state, uploads }) => {
  const upload = state.uploads.find(({ fileHash }) => fileHash === data.fileId)
  const bytes = upload && (await uploads.read(upload.fileHash))
  if (!bytes) throw new RequestFailure(400, 'This file was not found.')
  return new RestReply({ 'Content-Type': upload.type, 'X-Content-Type-Options': 'nosniff' }, bytes)
})
