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

/** The fields of the upper record where the two differ; what it leaves empty stays as it was. */
const layOver = (upper: ClassFields, base: ClassFields): ClassFields => apply(diff(upper, base), base)

/** Changes the class as the server lists it and as the user has changed it before. */
async function changeClass(
  { userRW, query }: DocumentContext,
  id: string,
  change: (known: ClassFields | undefined) => ClassFields,
): Promise<WriteResult> {
  const listed = await query.byId<StudyClassDocument>(id).catch(() => null)
  const written = await changeDocument<StudyClassDocument>(userRW, id, (stored) => {
    const known = listed || stored ? layOver(stored ?? {}, listed ?? {}) : undefined
    const changed = omit(change(known), ['_id', '_rev', 'last_update'])
    return { ...changed, modifiedAt: getTimeAfter(known?.modifiedAt) }
  })
  return toWriteResult(written)
}

/** A document of both lists is one, in which the later list stands but for what is a list itself. */
function joinClasses(documents: StudyClassDocument[]): StudyClassDocument[] {
  const joined = new Map<string, StudyClassDocument>()
  for (const document of documents) {
    const { _id } = document
    joined.set(_id, apply(document, joined.get(_id), resolve.original) as unknown as StudyClassDocument)
  }
  return [...joined.values()].filter(({ type }) => type === 'StudyClass')
}

function isActive(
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
  async searchstudyclasses(_data: unknown, place: DocumentContext): Promise<StudyClassDocument[]> {
    const { userRW, query, owner } = place
    const lists = await Promise.all([
      query.byView<StudyClassDocument>(documentPrefixes.course, 'courseByUser', [owner]),
      userRW.getAllByPrefix<StudyClassDocument>(documentPrefixes.course),
    ])
    return joinClasses(lists.flat()).filter((document) => isActive(document, owner))
  },

  info: ({ classId }: ClassRequest, { userRW }: DocumentContext): Promise<StudyClassDocument | undefined> =>
    loadDocument(userRW, toDocumentId(classId)),

  /** The id of a new class is in the request before the class is written, for a repetition by the server. */
  persist(request: { studyClass: ClassFields }, place: DocumentContext): Promise<WriteResult> {
    const { classId = AgentTools.guid() } = request.studyClass
    const studyClass = { ...request.studyClass, classId }
    request.studyClass = studyClass
    return changeClass(place, toDocumentId(classId), (known) =>
      layOver(studyClass, known ?? createStudyClass(studyClass, classId, place.owner)),
    )
  },

  async cancelstudyclass(
    { classId, comment }: ClassRequest & { comment: string },
    place: DocumentContext,
  ): Promise<void> {
    const id = toDocumentId(classId)
    await changeClass(place, id, (known) => {
      if (!known) throw notFound(id)
      return { ...known, status: StudyProjectConfigService.getCancelledState(), messageComment: comment }
    })
    await place.destroyLocalDB(buildCourseDatabaseName(classId))
  },
}
