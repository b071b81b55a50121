import { onScopeDispose } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { attachments } from '@/data/attachments'
import type { TestQuestion } from '@/materials/records/TestEditorView'

export type QuestionFileKind = 'image' | 'audio'

/** In bytes. */
const MAX_FILE_SIZE = 5_000_000

/** Browsers report an MP3 file as "audio/mpeg" or "audio/mp3". */
const acceptedTypes: Record<QuestionFileKind, RegExp> = {
  image: /^image\/(jpeg|gif|png)\b/,
  audio: /^audio\/(mpeg|mp3)\b/,
}

const logger = getLogger('Question')

const isAcceptedFile = (kind: QuestionFileKind, { type, size }: Blob): boolean =>
  acceptedTypes[kind].test(type) && size <= MAX_FILE_SIZE

/** Returns the hash of the uploaded file, or undefined if it was not uploaded. */
async function uploadFile(kind: QuestionFileKind, file: File): Promise<string | undefined> {
  if (!isAcceptedFile(kind, file)) {
    logger.warn(`A file of ${file.size} bytes and the type "${file.type}" cannot be attached`)
    return undefined
  }
  try {
    const { status, fileHash } = await attachments.upload(file)
    if (!fileHash) logger.warn(`The server has refused the file: ${status}`)
    return fileHash
  } catch (error) {
    logger.warn(`The file was not uploaded: ${error}`)
    return undefined
  }
}

export interface QuestionFiles {
  /** Returns false if the upload has failed and the user has not chosen another file in the meantime. */
  attachFile(question: TestQuestion, kind: QuestionFileKind, file: File): Promise<boolean>
  removeFile(question: TestQuestion, kind: QuestionFileKind): void
  getUrl(fileHash: string): string
  /** Resolves when the uploads that are running have ended. */
  whenUploaded(): Promise<unknown>
}

/** Uploads the images and audio files of a test while it is edited. */
export function useQuestionFiles(): QuestionFiles {
  /** Object URLs of the images that were uploaded here, by file hash. They are shown without loading them again. */
  const previewUrls = new Map<string, string>()
  /** The newest files of each question. An upload has no effect if the user chooses or removes a file before it ends. */
  const chosenFiles = new WeakMap<TestQuestion, Partial<Record<QuestionFileKind, File>>>()
  const uploads = new Set<Promise<boolean>>()

  function setFileHash(question: TestQuestion, kind: QuestionFileKind, fileHash: string | null): void {
    if (kind === 'image') question.addImage(fileHash)
    else question.addAudio(fileHash)
  }

  async function uploadToQuestion(
    question: TestQuestion,
    kind: QuestionFileKind,
    file: File,
  ): Promise<boolean> {
    chosenFiles.set(question, { ...chosenFiles.get(question), [kind]: file })
    const fileHash = await uploadFile(kind, file)
    const isStillChosen = chosenFiles.get(question)?.[kind] === file
    if (!isStillChosen) return true
    if (!fileHash) return false
    if (kind === 'image') previewUrls.set(fileHash, URL.createObjectURL(file))
    setFileHash(question, kind, fileHash)
    return true
  }

  onScopeDispose(() => previewUrls.forEach((url) => URL.revokeObjectURL(url)))
  return {
    async attachFile(question, kind, file) {
      const upload = uploadToQuestion(question, kind, file)
      uploads.add(upload)
      return upload.finally(() => uploads.delete(upload))
    },
    removeFile(question, kind) {
      chosenFiles.set(question, { ...chosenFiles.get(question), [kind]: undefined })
      setFileHash(question, kind, null)
    },
    getUrl: (fileHash) => previewUrls.get(fileHash) ?? attachments.getTestFileSource(fileHash),
    whenUploaded: () => Promise.all(uploads),
  }
}
