import { onScopeDispose } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { attachments } from '@/data/attachments'
import type { TestQuestion } from '@/materials/records/TestEditorView'

export type QuestionFileKind = 'image' | 'audio'

const LARGEST_FILE = 5_000_000

/** Browsers have two names for an MP3. */
const formats: Record<QuestionFileKind, RegExp> = {
  image: /^image\/(jpeg|gif|png)\b/,
  audio: /^audio\/(mpeg|mp3)\b/,
}

const logger = getLogger('Question')

export const isAcceptedFile = (kind: QuestionFileKind, { type, size }: Blob): boolean =>
  formats[kind].test(type) && size <= LARGEST_FILE

async function upload(kind: QuestionFileKind, file: File): Promise<string | undefined> {
  if (!isAcceptedFile(kind, file)) {
    logger.warn(`A file of ${file.size} bytes, "${file.type}", cannot be attached`)
    return undefined
  }
  try {
    const { status, fileHash } = await attachments.upload(file)
    if (!fileHash) logger.warn(`The file was refused: ${status}`)
    return fileHash
  } catch (error) {
    logger.warn(`The file was not stored: ${error}`)
    return undefined
  }
}

export interface QuestionFiles {
  /** Gives whether the question has the file, or a newer one. */
  attachFile(question: TestQuestion, kind: QuestionFileKind, file: File): Promise<boolean>
  removeFile(question: TestQuestion, kind: QuestionFileKind): void
  getUrl(fileHash: string): string
  /** Ready when no file is on its way. */
  whenUploaded(): Promise<unknown>
}

/** The pictures and sounds of a test while it is edited. */
export function useQuestionFiles(): QuestionFiles {
  const previews = new Map<string, string>()
  const newest = new WeakMap<TestQuestion, Partial<Record<QuestionFileKind, File>>>()
  const running = new Set<Promise<boolean>>()

  function put(question: TestQuestion, kind: QuestionFileKind, fileHash: string | null): void {
    if (kind === 'image') question.addImage(fileHash)
    else question.addAudio(fileHash)
  }

  async function store(question: TestQuestion, kind: QuestionFileKind, file: File): Promise<boolean> {
    const chosen = { ...newest.get(question), [kind]: file }
    newest.set(question, chosen)
    const fileHash = await upload(kind, file)
    if (newest.get(question)?.[kind] !== file) return true
    if (!fileHash) return false
    if (kind === 'image') previews.set(fileHash, URL.createObjectURL(file))
    put(question, kind, fileHash)
    return true
  }

  onScopeDispose(() => previews.forEach((address) => URL.revokeObjectURL(address)))
  return {
    async attachFile(question, kind, file) {
      const storing = store(question, kind, file)
      running.add(storing)
      return storing.finally(() => running.delete(storing))
    },
    removeFile: (question, kind) => put(question, kind, null),
    getUrl: (fileHash) => previews.get(fileHash) ?? attachments.getTestFileSource(fileHash),
    whenUploaded: () => Promise.all(running),
  }
}
