import { MaterialPositions, type MaterialPosition } from '@/core/constants/materials/MaterialPositions'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import type { FieldTimes } from '@/data/documents/fieldTimes'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'

export interface ParaNoteSource {
  id?: string
  paragraphId?: string
  note?: string
  position?: MaterialPosition
  createdAt?: number
  modifiedAt?: number
  isDeleted?: boolean
  fieldTimes?: FieldTimes
}

/** The common part of `ParaNoteMaterial` and its stored form. */
class ParaNoteRecord {
  id: string
  readonly createdAt: number
  readonly modifiedAt: number
  readonly paragraphId: string
  note: string
  position: MaterialPosition
  /** A deleted note stays in the stored list. Otherwise another device would add it again. */
  declare readonly isDeleted?: true
  /** When the text and the position were last changed. Only known on this device: the server does not receive it. */
  declare readonly fieldTimes?: FieldTimes

  constructor(source: ParaNoteSource) {
    this.id = source.id ?? uuid()
    this.createdAt = source.createdAt ?? Date.now()
    this.modifiedAt = source.modifiedAt ?? Date.now()
    this.paragraphId = source.paragraphId ?? ''
    this.note = source.note ?? ''
    this.position = source.position ?? MaterialPositions.AFTER_PARAGRAPH
    if (source.isDeleted) this.isDeleted = true
    if (source.fieldTimes) this.fieldTimes = source.fieldTimes
  }

  changeNote(note: string): this {
    return Object.assign(this, { note })
  }

  changePosition(position: MaterialPosition): this {
    return Object.assign(this, { position })
  }

  changeId(id: string): void {
    this.id = id
  }
}

/** A paragraph note in the form that is stored and sent. */
export class RawParaNote extends ParaNoteRecord {
  // Annotations are stored with these fields, too. Here, they are the same for all notes.
  readonly category = 1
  readonly studyGuide = true
}

/** A study note before or after a paragraph. */
export class ParaNoteMaterial extends ParaNoteRecord {
  readonly type = MaterialTypes.PARA_NOTE

  createRawMaterial(): RawParaNote {
    return new RawParaNote(this)
  }
}

const setters = {
  setParagraphId: (paragraphId: string) => ({ paragraphId }),
  setNote: (note: string) => ({ note }),
  setPosition: (position: MaterialPosition) => ({ position }),
  setCreatedAt: (createdAt: number) => ({ createdAt }),
  setModifiedAt: (modifiedAt: number) => ({ modifiedAt }),
  setId: (id: string) => ({ id }),
}

export const createParaNoteBuilder = (): FluentBuilder<typeof setters, ParaNoteMaterial> =>
  createFluentBuilder(setters, (fields) => new ParaNoteMaterial(fields))

export const createRawParaNoteBuilder = (): FluentBuilder<typeof setters, RawParaNote> =>
  createFluentBuilder(setters, (fields) => new RawParaNote(fields))
