import { RestClient } from '@/data/RestClient'

export interface UploadResponse {
  /** "ERROR" when the file was refused. */
  status: string
  fileHash?: string
}

/** Without the run id: an address may be copied, and its file is for everybody who knows the name. */
export const getFileUrl = (controller: 'ManageTests' | 'Users', fileId: string): string =>
  `${RestClient.getUrlString(controller, 'getFile').split('?')[0]}?fileId=${encodeURIComponent(fileId)}`

/** Files that users give: pictures of themselves, pictures and sounds of tests. */
export const attachments = {
  getTestFileSource: (fileId: string): string => getFileUrl('ManageTests', fileId),
  upload: async (file: Blob): Promise<UploadResponse> =>
    (
      await RestClient.restRequest<UploadResponse>('post', 'ManageTests', 'uploadAttachment', file, {
        fileType: file.type,
      })
    ).data,
  async remove(fileHash: string): Promise<void> {
    await RestClient.restRequest('post', 'ManageTests', 'deleteAttachment', { fileHash })
  },
}
