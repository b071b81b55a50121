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
  /**
   * The ids that were stored when the caller created `compilation.items`. Ids that another device has added since then
   * are kept. For example, the caller knew [a, b] and has removed b, and [a, b, c] is stored now: the result is [a, c].
   */
  knownItems?: readonly string[]
}

interface AppendRequest extends CompilationRequest {
  selection: ItemRecord | ItemRecord[]
  position?: number
}

interface CopyRequest extends CompilationRequest {
  coverFileName?: string
  /** The id of the copy without its prefix. It is created if it is missing. */
  copyId?: string
}

const logger = getLogger('CompilationsDao')

const getItemIds = (compilation?: CompilationDocument): string[] =>
  getStoredList(compilation, compilation?.items)

/** Whether the ids that are in both lists have the same order. */
const isSameOrder = (ids: readonly string[], otherIds: readonly string[]): boolean =>
  isEqual(intersection(ids, otherIds), intersection(otherIds, ids))

/**
 * Returns the ids of all items that were ever removed from the compilation, including this change. Returns undefined if
 * there are none.
 */
function listRemovedItems(
  stored: CompilationDocument | undefined,
  newIds: readonly string[],
): string[] | undefined {
  const removed = difference(union(stored?.removedItems ?? [], getItemIds(stored)), newIds)
  return removed.length ? removed : undefined
}

/** The fields for which `fieldTimes` contains the time of the last change. */
const timedFields = ['title', 'description', 'coverFileName', 'default'] as const

function updateFieldTimes(
  stored: CompilationDocument | undefined,
  changes: Partial<CompilationDocument>,
  time: number,
): FieldTimes | undefined {
  const changed = timedFields.filter((field) => field in changes && changes[field] !== stored?.[field])
  return stored && changed.length ? addFieldTimes(stored.fieldTimes, changed, time) : stored?.fieldTimes
}

const countWords = (items: readonly ItemRecord[]): number => sumBy(items, ({ wordsCount = 0 }) => wordsCount)

const changeCompilationFields = (
  userRW: AgentDatabase,
  compilationId: string,
  changes: Partial<CompilationDocument>,
): Promise<WriteResult> =>
  changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
    const modifiedAt = getTimeAfter(stored.modifiedAt)
    return { ...changes, fieldTimes: updateFieldTimes(stored, changes, modifiedAt), modifiedAt }
  })

/**
 * Creates or changes a compilation. `selections` are saved and added to its items. `Compilations` explains why the
 * request data is changed.
 */
async function persistCompilation(
  request: PersistRequest,
  { userRW }: DocumentContext,
): Promise<CompilationDocument> {
  const { _id = documentIds.compilation() } = request.compilation
  const newItems = request.selections?.map((item) => compilationItems.assignId(item)) ?? []
  const compilation = omit({ ...request.compilation, _id }, ['_rev'])
  Object.assign(request, { compilation, ...(request.selections && { selections: newItems }) })
  await Promise.all(newItems.map((item) => compilationItems.save(userRW, _id, item)))

  return changeDocument<CompilationDocument>(userRW, _id, (stored) => {
    const storedIds = getItemIds(stored)
    const { items = storedIds, wordsCount = stored?.wordsCount ?? 0 } = compilation
    const { knownItems = storedIds } = request
    const addedElsewhere = difference(storedIds, [...knownItems, ...items])
    const added = newItems.filter((item) => !items.includes(item._id))
    const allItems = [...items, ...addedElsewhere, ...added.map((item) => item._id)]
    const modifiedAt = getTimeAfter(stored?.modifiedAt)
    return {
      ...compilation,
      items: allItems,
      removedItems: listRemovedItems(stored, allItems),
      fieldTimes: updateFieldTimes(stored, compilation, modifiedAt),
      orderedAt: isSameOrder(storedIds, allItems) ? stored?.orderedAt : modifiedAt,
      wordsCount: wordsCount + countWords(added),
      slug: compilation.slug ?? stored?.slug ?? shortUuid(),
      // Only requests for a new compilation contain `selections`, so these are all of its items.
      ...(newItems.length && { audio: newItems.some(hasNarration) }),
      type: 'Compilation',
      // The catalogue uses this value for records without a language.
      language: 'common',
      ...(compilation.isShared && !stored && { takenAt: modifiedAt }),
      createdAt: compilation.createdAt ?? stored?.createdAt ?? Date.now(),
      modifiedAt,
      selectionsCount: allItems.length,
    }
  })
}

/**
 * The user's compilations. A request that fails is sent to the server, even if some documents were already written. So
 * the ids of new documents are added to the request data first: the server then writes the same documents.
 */
export const Compilations = {
  getCompilationById: (id: string, { userRW }: DocumentContext): Promise<CompilationDocument> =>
    userRW.get(id),

  getAllCompilations: (_data: unknown, { userRW }: DocumentContext): Promise<CompilationDocument[]> =>
    userRW.getAllByPrefix(documentPrefixes.compilation),

  /** Returns only the items that are on the device. Replication can bring a compilation before its items. */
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
    // Rejects if the compilation does not exist, before any item is saved.
    await userRW.get(compilationId)
    const appended = await Promise.all(
      items.map((item) => compilationItems.save(userRW, compilationId, item)),
    )
    await changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
      const storedIds = getItemIds(stored)
      const added = appended.filter(({ _id }) => !storedIds.includes(_id))
      const ids = added.map(({ _id }) => _id)
      // The items are inserted one after another at the same position, so they end up in reverse order. The application
      // itself inserts only one at a time.
      const allIds =
        position === undefined ? [...storedIds, ...ids] : storedIds.toSpliced(position, 0, ...ids.reverse())
      return {
        items: allIds,
        wordsCount: stored.wordsCount + countWords(added),
        audio: stored.audio || appended.some(hasNarration),
        selectionsCount: allIds.length,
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
    // `persistCompilation` can remove items from the list, but does not delete their documents.
    const items = await userRW.getByKeys([...getItemIds(compilation), ...(compilation.removedItems ?? [])])
    return [removed, ...(await Promise.all(items.map(({ _id }) => remove(_id))))]
  },

  async removeSelection(
    { compilationId, selectionId }: ItemRequest,
    { userRW }: DocumentContext,
  ): Promise<WriteResult[]> {
    const compilation = await userRW.get<CompilationDocument>(compilationId)
    const item = await userRW.get<CompilationItemDocument>(selectionId)
    if (!getItemIds(compilation).includes(selectionId)) throw notFound(selectionId)
    // The other items are only needed to update `audio`, which cannot change if the removed item has no narration.
    const otherItems = hasNarration(item)
      ? await userRW.getByKeys<CompilationItemDocument>(without(getItemIds(compilation), selectionId))
      : undefined
    const changed = await changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
      const items = without(getItemIds(stored), selectionId)
      return {
        items,
        removedItems: listRemovedItems(stored, items),
        wordsCount: stored.wordsCount - (item.wordsCount ?? 0),
        selectionsCount: items.length,
        modifiedAt: getTimeAfter(stored.modifiedAt),
        ...(otherItems && { audio: otherItems.some(hasNarration) }),
      }
    })
    return [changed, await changeExistingDocument(userRW, selectionId, () => ({ _deleted: true }))]
  },

  async copyCompilation(request: CopyRequest, context: DocumentContext): Promise<CompilationDocument> {
    const { userRW } = context
    const { compilationId, coverFileName = null, copyId = AgentTools.guid() } = request
    request.copyId = copyId
    const compilation = await userRW.get<CompilationDocument>(compilationId)
    const items = await userRW.getByKeys<CompilationItemDocument>(getItemIds(compilation))
    const copiedItems = items.map((item, index) =>
      compilationItems.assignId(omit(item, ['_id', '_rev', 'compilationId']), `${copyId}-${index}`),
    )
    const copy = {
      // The copy has not been shared or changed yet.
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
    return persistCompilation({ compilation: copy, selections: copiedItems }, context)
  },

  moveSelectionUp: ({ compilationId, selectionId }: ItemRequest, { userRW }: DocumentContext) =>
    moveItem(userRW, compilationId, selectionId, -1),

  moveSelectionDown: ({ compilationId, selectionId }: ItemRequest, { userRW }: DocumentContext) =>
    moveItem(userRW, compilationId, selectionId, 1),

  changeDefaultCompilation: (
    { compilationId, isDefault }: CompilationRequest & { isDefault: boolean },
    { userRW }: DocumentContext,
  ): Promise<WriteResult> => changeCompilationFields(userRW, compilationId, { default: isDefault }),

  changeCompilationCover: (
    { compilationId, coverFileName }: CompilationRequest & { coverFileName: string },
    { userRW }: DocumentContext,
  ): Promise<WriteResult> => changeCompilationFields(userRW, compilationId, { coverFileName }),

  editSectionTitle: (
    { sectionId, title }: { sectionId: string; title: string },
    { userRW }: DocumentContext,
  ): Promise<WriteResult> =>
    changeExistingDocument<CompilationItemDocument>(userRW, sectionId, ({ modifiedAt }) => ({
      title,
      modifiedAt: getTimeAfter(modifiedAt),
    })),
}
