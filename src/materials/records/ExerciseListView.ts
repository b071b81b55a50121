import type { Component } from 'vue'
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import type { MaterialType } from '@/core/constants/materials/MaterialTypes'
import type { ExerciseRow } from '@/materials/exercises/ExerciseRow'
import { exerciseRowComponents } from '@/materials/exercises/exerciseRowComponents'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'

export interface ExerciseSource {
  id?: string
  paraId?: string
  name?: string
  description?: string
  type?: MaterialType
  count?: number
  appMode?: AppMode
  isCompleted?: boolean
}

/** An exercise with the component that shows it in a list. No page of the application has such a list at present. */
export class ExerciseListView implements ExerciseRow {
  readonly id?: string
  readonly paraId?: string
  readonly name?: string
  description?: string
  readonly type?: MaterialType
  chapter = ''
  paraNum = ''
  /** Undefined if the type is not an exercise. */
  readonly component?: Component
  readonly count?: number
  declare readonly isCompleted?: boolean

  constructor(source: ExerciseSource) {
    this.id = source.id
    this.paraId = source.paraId
    this.name = source.name
    this.description = source.description
    this.type = source.type
    this.component = source.type && exerciseRowComponents[source.type]
    this.count = source.count
    // The field is missing in the editor, where exercises cannot be completed.
    if (source.appMode === AppModes.READER) this.isCompleted = source.isCompleted ?? false
  }

  setChapter(chapter: string): void {
    this.chapter = chapter
  }

  setParaNum(paraNum: string): void {
    this.paraNum = paraNum
  }

  changeDescription(description: string): void {
    this.description = description
  }
}

const setters = {
  setId: (id: string) => ({ id }),
  setParaId: (paraId: string) => ({ paraId }),
  setName: (name: string) => ({ name }),
  setDescription: (description: string) => ({ description }),
  setCount: (count: number) => ({ count }),
  setType: (type: MaterialType) => ({ type }),
  setAppMode: (appMode: AppMode) => ({ appMode }),
}

/** Not used at present. */
export const createExerciseListViewBuilder = (): FluentBuilder<typeof setters, ExerciseListView> =>
  createFluentBuilder(setters, (fields) => new ExerciseListView(fields))
