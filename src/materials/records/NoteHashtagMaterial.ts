/*
 * Creates hashtags from partial data, either as a material or as a plain record. The constructor
 * and `createRawNoteHashtag` apply the same defaults: a new id, an empty name and the current
 * time. A material already has all fields, so converting it keeps its id and times.
 */
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'

/** A hashtag in the form that is stored, sent and contained in notes. */
export interface NoteHashtag {
  id: string
  type: string
  name: string
  createdAt: number
  modifiedAt: number
}

export const createRawNoteHashtag = (source: Partial<NoteHashtag>): NoteHashtag => ({
  id: source.id ?? uuid(),
  type: source.type ?? MaterialTypes.NOTE_HASHTAG,
  name: source.name ?? '',
  createdAt: source.createdAt ?? Date.now(),
  modifiedAt: source.modifiedAt ?? Date.now(),
})

/** A hashtag that the user attaches to notes. */
export class NoteHashtagMaterial implements NoteHashtag {
  readonly id: string
  readonly type = MaterialTypes.NOTE_HASHTAG
  readonly name: string
  readonly createdAt: number
  readonly modifiedAt: number

  constructor(source: Partial<NoteHashtag>) {
    this.id = source.id ?? uuid()
    this.name = source.name ?? ''
    this.createdAt = source.createdAt ?? Date.now()
    this.modifiedAt = source.modifiedAt ?? Date.now()
  }

  createRawMaterial(): NoteHashtag {
    return createRawNoteHashtag(this)
  }
}

const setters = {
  setId: (id: string) => ({ id }),
  setName: (name: string) => ({ name }),
  // Accepts undefined, unlike the time setters of other materials, because the constructor then
  // uses the current time. A caller can thus pass on an optional time without checking it first.
  setCreatedAt: (createdAt: number | undefined) => ({ createdAt }),
  setModifiedAt: (modifiedAt: number | undefined) => ({ modifiedAt }),
}

export const createNoteHashtagBuilder = (): FluentBuilder<typeof setters, NoteHashtagMaterial> =>
  createFluentBuilder(setters, (fields) => new NoteHashtagMaterial(fields))
