import { RestClient } from '@/data/RestClient'

export interface StoredAttachment {
  /** "ERROR" when the file was refused. */
  status: string
  fileHash?: string
}

/** Files that users give: pictures of themselves, pictures and sounds of tests. */
export const attachments = {
  upload: async (file: Blob): Promise<StoredAttachment> =>
    (
      await RestClient.restRequest<StoredAttachment>('post', 'ManageTests', 'uploadAttachment', file, {
        fileType: file.type,
      })
    ).data,
  async remove(fileHash: string): Promise<void> {
    await RestClient.restRequest('post', 'ManageTests', 'deleteAttachment', { fileHash })
  },
}
