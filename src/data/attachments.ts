import { RestClient } from '@/data/RestClient'

export interface UploadResponse {
  /** "ERROR" if the server refused the file. */
  status: string
  fileHash?: string
}

/** Returns the URL of an uploaded file. It does not contain the run id, because users may copy the URL. */
export const getFileUrl = (controller: 'ManageTests' | 'Users', fileId: string): string =>
  `${RestClient.getUrlString(controller, 'getFile').split('?')[0]}?fileId=${encodeURIComponent(fileId)}`

/** Files that users upload: profile photos, and images and audio for tests. */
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
