import { difference, intersection, isEqual, omit, sumBy, union, without } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import { shortUuid } from '@/core/utilities/identifiers'
import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { describeFailure, notFound } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { compilationItems, type ItemRecord } from '@/data/controllers/compilations/compilationItems'
import { moveItem } from '@/data/controllers/compilations/moveItem'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { changeDocument } from '@/data/documents/changeDocument'
import { changeExistingDocument } from '@/data/documents/changeExistingDocument'
import { hasNarration } from '@/data/documents/summarizeCompilation'
import { documentIds, documentPrefixes } from '@/data/documents/documentIds'
import { addFieldTimes, type FieldTimes } from '@/data/documents/fieldTimes'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'

interface CompilationRequest {
  compilationId: string
}

interface ItemRequest extends CompilationRequest {
  selectionId: string
}

interface PersistRequest {
  compilation: Partial<CompilationDocument>
  selections?: ItemRecord[]
  /** The stored list on which `items` rests: what has come to it since stays. */
  knownItems?: readonly string[]
}

interface AppendRequest extends CompilationRequest {
  selection: ItemRecord | ItemRecord[]
  position?: number
}

interface CopyRequest extends CompilationRequest {
  coverFileName?: string
  copyId?: string
}

const logger = getLogger('CompilationsDao')

const itemsOf = (compilation?: CompilationDocument): string[] =>
  getStoredList(compilation, compilation?.items)

/** Of those that stand in both lists. */
const isSameOrder = (items: readonly string[], others: readonly string[]): boolean =>
  isEqual(intersection(items, others), intersection(others, items))

/** All that has ever been taken out of this compilation, now or before. */
function listRemoved(
  stored: CompilationDocument | undefined,
  items: readonly string[],
): string[] | undefined {
  const removed = difference(union(stored?.removedItems ?? [], itemsOf(stored)), items)
  return removed.length ? removed : undefined
}

const describingFields = ['title', 'description', 'coverFileName', 'default'] as const

function noteTimes(
  stored: CompilationDocument | undefined,
  changes: Partial<CompilationDocument>,
  time: number,
): FieldTimes | undefined {
  const changed = describingFields.filter((field) => field in changes && changes[field] !== stored?.[field])
  return stored && changed.length ? addFieldTimes(stored.fieldTimes, changed, time) : stored?.fieldTimes
}

const countWords = (items: readonly ItemRecord[]): number => sumBy(items, ({ wordsCount = 0 }) => wordsCount)

const describe = (
  userRW: AgentDatabase,
  compilationId: string,
  changes: Partial<CompilationDocument>,
): Promise<WriteResult> =>
  changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
    const modifiedAt = getTimeAfter(stored.modifiedAt)
    return { ...changes, fieldTimes: noteTimes(stored, changes, modifiedAt), modifiedAt }
  })

async function persistCompilation(
  request: PersistRequest,
  { userRW }: DocumentContext,
): Promise<CompilationDocument> {
  const { _id = documentIds.compilation() } = request.compilation
  const selections = request.selections?.map((item) => compilationItems.assignId(item)) ?? []
  const compilation = omit({ ...request.compilation, _id }, ['_rev'])
  Object.assign(request, { compilation, ...(request.selections && { selections }) })
  await Promise.all(selections.map((item) => compilationItems.save(userRW, _id, item)))

  return changeDocument<CompilationDocument>(userRW, _id, (stored) => {
    const { items = itemsOf(stored), wordsCount = stored?.wordsCount ?? 0 } = compilation
    const added = selections.filter((item) => !items.includes(item._id))
    const { knownItems = itemsOf(stored) } = request
    const arrived = difference(itemsOf(stored), [...knownItems, ...items])
    const allItems = [...items, ...arrived, ...added.map((item) => item._id)]
    const modifiedAt = getTimeAfter(stored?.modifiedAt)
    return {
      ...compilation,
      items: allItems,
      removedItems: listRemoved(stored, allItems),
      fieldTimes: noteTimes(stored, compilation, modifiedAt),
      orderedAt: isSameOrder(itemsOf(stored), allItems) ? stored?.orderedAt : modifiedAt,
      wordsCount: wordsCount + countWords(added),
      slug: compilation.slug ?? stored?.slug ?? shortUuid(),
      ...(selections.length && { audio: selections.some(hasNarration) }),
      type: 'Compilation',
      language: 'common',
      ...(compilation.isShared && !stored && { takenAt: modifiedAt }),
      createdAt: compilation.createdAt ?? stored?.createdAt ?? Date.now(),
      modifiedAt,
      selectionsCount: allItems.length,
    }
  })
}

/**
 * The user's compilations. A request takes up the ids of what it creates before anything is written: one that
 * failed half-way is repeated by the server, and writes the same documents then.
 */
export const Compilations = {
  getCompilationById: (id: string, { userRW }: DocumentContext): Promise<CompilationDocument> =>
    userRW.get(id),

  getAllCompilations: (_data: unknown, { userRW }: DocumentContext): Promise<CompilationDocument[]> =>
    userRW.getAllByPrefix(documentPrefixes.compilation),

  /** A compilation may arrive before its items: answers those that are there. */
  getSelectionsByIds: (
    { selectionsIds }: { selectionsIds: string[] },
    { userRW }: DocumentContext,
  ): Promise<CompilationItemDocument[]> => userRW.getByKeys(selectionsIds),

  persistCompilation,

  async persistSelection(
    request: CompilationRequest & { selectionData: ItemRecord },
    { userRW }: DocumentContext,
  ): Promise<CompilationItemDocument> {
    const item = compilationItems.assignId(request.selectionData)
    request.selectionData = item
    return compilationItems.save(userRW, request.compilationId, item)
  },

  async appendSelection(
    request: AppendRequest,
    { userRW }: DocumentContext,
  ): Promise<CompilationItemDocument[]> {
    const { compilationId, position } = request
    const items = [request.selection].flat().map((item) => compilationItems.assignId(item))
    request.selection = items
    await userRW.get(compilationId)
    const appended = await Promise.all(
      items.map((item) => compilationItems.save(userRW, compilationId, item)),
    )
    await changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
      const known = itemsOf(stored)
      const added = appended.filter(({ _id }) => !known.includes(_id))
      const ids = added.map(({ _id }) => _id)
      // One after another in the same place, as the store's own list takes them.
      const all = position === undefined ? [...known, ...ids] : known.toSpliced(position, 0, ...ids.reverse())
      return {
        items: all,
        wordsCount: stored.wordsCount + countWords(added),
        audio: stored.audio || appended.some(hasNarration),
        selectionsCount: all.length,
        modifiedAt: getTimeAfter(stored.modifiedAt),
      }
    })
    return appended
  },

  async removeCompilation(id: string, { userRW }: DocumentContext): Promise<WriteResult[] | undefined> {
    const compilation = await loadDocument<CompilationDocument>(userRW, id)
    if (!compilation) {
      const reason = describeFailure(notFound(id))
      logger.error(`Get error on getCompilationById compilationId:${id} error: ${reason}`)
      return undefined
    }
    const remove = (documentId: string) =>
      changeExistingDocument(userRW, documentId, () => ({ _deleted: true }))
    const removed = await remove(id)
    const items = await userRW.getByKeys([...itemsOf(compilation), ...(compilation.removedItems ?? [])])
    return [removed, ...(await Promise.all(items.map(({ _id }) => remove(_id))))]
  },

  async removeSelection(
    { compilationId, selectionId }: ItemRequest,
    { userRW }: DocumentContext,
  ): Promise<WriteResult[]> {
    const compilation = await userRW.get<CompilationDocument>(compilationId)
    const item = await userRW.get<CompilationItemDocument>(selectionId)
    if (!itemsOf(compilation).includes(selectionId)) throw notFound(selectionId)
    const others = hasNarration(item)
      ? await userRW.getByKeys<CompilationItemDocument>(without(itemsOf(compilation), selectionId))
      : undefined
    const changed = await changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
      const items = without(itemsOf(stored), selectionId)
      return {
        items,
        removedItems: listRemoved(stored, items),
        wordsCount: stored.wordsCount - (item.wordsCount ?? 0),
        selectionsCount: items.length,
        modifiedAt: getTimeAfter(stored.modifiedAt),
        ...(others && { audio: others.some(hasNarration) }),
      }
    })
    return [changed, await changeExistingDocument(userRW, selectionId, () => ({ _deleted: true }))]
  },

  async copyCompilation(request: CopyRequest, place: DocumentContext): Promise<CompilationDocument> {
    const { userRW } = place
    const { compilationId, coverFileName = null, copyId = AgentTools.guid() } = request
    request.copyId = copyId
    const compilation = await userRW.get<CompilationDocument>(compilationId)
    const items = await userRW.getByKeys<CompilationItemDocument>(itemsOf(compilation))
    const selections = items.map((item, index) =>
      compilationItems.assignId(omit(item, ['_id', '_rev', 'compilationId']), `${copyId}-${index}`),
    )
    const copy = {
      ...omit(compilation, [
        '_rev',
        'isShared',
        'authorId',
        'takenAt',
        'sharingUrl',
        'sharingId',
        'slug',
        'removedItems',
        'orderedAt',
        'fieldTimes',
      ]),
      _id: documentIds.compilation(copyId),
      items: [],
      wordsCount: 0,
      coverFileName,
      default: false,
      title: `Copy of ${compilation.title}`,
    }
    return persistCompilation({ compilation: copy, selections }, place)
  },

  moveSelectionUp: ({ compilationId, selectionId }: ItemRequest, { userRW }: DocumentContext) =>
    moveItem(userRW, compilationId, selectionId, -1),

  moveSelectionDown: ({ compilationId, selectionId }: ItemRequest, { userRW }: DocumentContext) =>
    moveItem(userRW, compilationId, selectionId, 1),

  changeDefaultCompilation: (
    { compilationId, isDefault }: CompilationRequest & { isDefault: boolean },
    { userRW }: DocumentContext,
  ): Promise<WriteResult> => describe(userRW, compilationId, { default: isDefault }),

  changeCompilationCover: (
    { compilationId, coverFileName }: CompilationRequest & { coverFileName: string },
    { userRW }: DocumentContext,
  ): Promise<WriteResult> => describe(userRW, compilationId, { coverFileName }),

  editSectionTitle: (
    { sectionId, title }: { sectionId: string; title: string },
    { userRW }: DocumentContext,
  ): Promise<WriteResult> =>
    changeExistingDocument<CompilationItemDocument>(userRW, sectionId, ({ modifiedAt }) => ({
      title,
      modifiedAt: getTimeAfter(modifiedAt),
    })),
}
