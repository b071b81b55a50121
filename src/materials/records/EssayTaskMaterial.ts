/*
 * Builds essay tasks from stored records or from builder fields, and converts them back for
 * storage. A record keeps its id under `_id` and the paragraph's id inside `locator`, while the
 * material has them as `id` and `paragraphId`. The constructor resolves this difference and fills
 * in defaults, and `createRawEssayTask` reverses it without adding defaults for missing fields.
 * Both builders therefore go through the constructor.
 */
import type { AppMode } from '@/core/constants/application/AppModes'
import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'
import { ExerciseListView } from '@/materials/records/ExerciseListView'

export interface EssayTaskSource {
  _id?: string
  createdAt?: number
  modifiedAt?: number
  publicationId?: string
  locator?: { paragraphId: string }
  topic?: string
  /** The description of the task. */
  comment?: string
  /** The number of words that the essay should have. */
  wordsLimit?: number
}

/** A writing task that is shown after a paragraph. */
export class EssayTaskMaterial {
  readonly id: string
  readonly type = MaterialTypes.ESSAY_TASK
  readonly createdAt: number
  readonly modifiedAt: number
  readonly publicationId?: string
  readonly paragraphId: string
  readonly topic?: string
  readonly comment: string
  readonly wordsLimit?: number

  constructor(source: EssayTaskSource) {
    this.id = source._id ?? uuid()
    this.createdAt = source.createdAt ?? Date.now()
    // Falls back to the current time even if `createdAt` is given: a record with `createdAt` 5 and
    // no `modifiedAt` counts as modified now. The builders have no setter for this field, so their
    // tasks get the time of construction.
    this.modifiedAt = source.modifiedAt ?? Date.now()
    this.publicationId = source.publicationId
    this.paragraphId = source.locator?.paragraphId ?? ''
    this.topic = source.topic
    this.comment = source.comment ?? ''
    this.wordsLimit = source.wordsLimit
  }

  createExerciseListView(appMode: AppMode): ExerciseListView {
    // The list view has general field names, so the topic becomes the name, the comment the
    // description and the word limit the count. A limit of 300 arrives as `count` 300.
    const { id, paragraphId: paraId, topic: name, comment: description, wordsLimit: count, type } = this
    return new ExerciseListView({ id, paraId, name, description, count, type, appMode })
  }

  createRawMaterial(): RawEssayTask {
    return createRawEssayTask(this)
  }
}

/** Returns an essay task in the form that is stored and sent. */
export const createRawEssayTask = (
  source: Pick<EssayTaskMaterial, 'paragraphId'> & Partial<EssayTaskMaterial>,
) => ({
  _id: source.id,
  createdAt: source.createdAt,
  modifiedAt: source.modifiedAt,
  wordsLimit: source.wordsLimit,
  topic: source.topic,
  comment: source.comment,
  locator: { type: MaterialPositions.AFTER_PARAGRAPH, paragraphId: source.paragraphId, index: 1 },
  publicationId: source.publicationId,
})

export type RawEssayTask = ReturnType<typeof createRawEssayTask>

const setters = {
  setWordsLimit: (wordsLimit: number) => ({ wordsLimit }),
  setTopic: (topic: string) => ({ topic }),
  setComment: (comment: string) => ({ comment }),
  setPublicationId: (publicationId: string) => ({ publicationId }),
  // Must return the nested form, because the constructor reads the paragraph only from `locator`.
  // A plain `paragraphId` would be ignored, and the task would get an empty paragraph id.
  setParagraphId: (paragraphId: string) => ({ locator: { paragraphId } }),
  setCreatedAt: (createdAt: number) => ({ createdAt }),
  setId: (_id: string) => ({ _id }),
}

export const createEssayTaskBuilder = (): FluentBuilder<typeof setters, EssayTaskMaterial> =>
  createFluentBuilder(setters, (fields) => new EssayTaskMaterial(fields))

/** For `RawMaterialsFactory`. The application itself calls `createRawMaterial`. */
export const createRawEssayTaskBuilder = (): FluentBuilder<typeof setters, RawEssayTask> =>
  createFluentBuilder(setters, (fields) => new EssayTaskMaterial(fields).createRawMaterial())
