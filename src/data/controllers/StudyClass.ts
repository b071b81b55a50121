import { omit } from 'es-toolkit'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import type { WriteResult } from '@/data/agent/AgentDatabase'
import { notFound } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { buildCourseDatabaseName } from '@/data/agent/buildCourseDatabaseName'
import { createStudyClass } from '@/data/controllers/classes/createStudyClass'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import { toWriteResult } from '@/data/documents/toWriteResult'
import type { StudyClassDocument } from '@/data/documents/UserDocuments'

type ClassFields = Partial<StudyClassDocument>

interface ClassRequest {
  classId: string
}

const { diff, apply, resolve } = AgentTools.diff

const toDocumentId = (classId: string): string =>
  classId.startsWith(documentPrefixes.course) ? classId : documentIds.course(classId)

/**
 * Returns `base` with the changes. Fields that are missing in `changes` keep their value, and so do lists that only
 * have another order there.
 */
const applyChanges = (changes: ClassFields, base: ClassFields): ClassFields =>
  apply(diff(changes, base), base)

/**
 * Changes a class. `change` receives the server's version with the user's earlier changes, or undefined for a new
 * class.
 */
async function changeClass(
  { userRW, query }: DocumentContext,
  id: string,
  change: (current: ClassFields | undefined) => ClassFields,
): Promise<WriteResult> {
  const fromServer = await query.byId<StudyClassDocument>(id).catch(() => null)
  const written = await changeDocument<StudyClassDocument>(userRW, id, (stored) => {
    const current = fromServer || stored ? applyChanges(stored ?? {}, fromServer ?? {}) : undefined
    // Only copies of the server's documents have `last_update`.
    const changed = omit(change(current), ['_id', '_rev', 'last_update'])
    return { ...changed, modifiedAt: getTimeAfter(current?.modifiedAt) }
  })
  return toWriteResult(written)
}

/** Merges documents with the same id. Later documents replace the fields of earlier ones, except for lists. */
function mergeClasses(documents: StudyClassDocument[]): StudyClassDocument[] {
  const merged = new Map<string, StudyClassDocument>()
  for (const document of documents) {
    const { _id } = document
    merged.set(_id, apply(document, merged.get(_id), resolve.original) as unknown as StudyClassDocument)
  }
  return [...merged.values()].filter(({ type }) => type === 'StudyClass')
}

/** Whether the class is active and `owner` is one of its students or teachers. */
function isActiveFor(
  { status, teachers, students, invalidPublicationFound }: StudyClassDocument,
  owner: string,
) {
  const { declined, accepted } = StudyProjectConfigService.getMembershipStatus()
  if (status === StudyProjectConfigService.getCancelledState() || !teachers || invalidPublicationFound)
    return false
  const student = students?.[owner]
  const isStudent =
    student?.confirmationStatus !== declined && student?.teacherConfirmationStatus === accepted
  return isStudent || Boolean(teachers[owner]?.active)
}

/** The classes in which the user studies or teaches. */
export const StudyClass = {
  async searchstudyclasses(_data: unknown, context: DocumentContext): Promise<StudyClassDocument[]> {
    const { userRW, query, owner } = context
    // The user's documents come last, so that their changes replace what the server has.
    const lists = await Promise.all([
      query.byView<StudyClassDocument>(documentPrefixes.course, 'courseByUser', [owner]),
      userRW.getAllByPrefix<StudyClassDocument>(documentPrefixes.course),
    ])
    return mergeClasses(lists.flat()).filter((document) => isActiveFor(document, owner))
  },

  /** Returns only a class that the user has created or changed. */
  info: ({ classId }: ClassRequest, { userRW }: DocumentContext): Promise<StudyClassDocument | undefined> =>
    loadDocument(userRW, toDocumentId(classId)),

  /**
   * Creates or changes a class. The id of a new class is added to the request data, so that the server uses the same id
   * if it has to repeat the request.
   */
  persist(request: { studyClass: ClassFields }, context: DocumentContext): Promise<WriteResult> {
    const { classId = AgentTools.guid() } = request.studyClass
    const studyClass = { ...request.studyClass, classId }
    request.studyClass = studyClass
    return changeClass(context, toDocumentId(classId), (current) =>
      applyChanges(studyClass, current ?? createStudyClass(studyClass, classId, context.owner)),
    )
  },

  async cancelstudyclass(
    { classId, comment }: ClassRequest & { comment: string },
    context: DocumentContext,
  ): Promise<void> {
    const id = toDocumentId(classId)
    await changeClass(context, id, (current) => {
      if (!current) throw notFound(id)
      return { ...current, status: StudyProjectConfigService.getCancelledState(), messageComment: comment }
    })
    await context.destroyLocalDB(buildCourseDatabaseName(classId))
  },
}
