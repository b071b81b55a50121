import type { DictionaryType } from '@/core/constants/materials/DictionaryTypeEnum'
import { getLogger } from '@/core/logging/Logger'
import type { DefinitionsResult, LearnersEntry } from '@/dictionary/offline/LearnersEntry'
import { sanitizeEntry } from '@/dictionary/offline/sanitizeEntry'

/** An entry, and what draws it. */
export interface ShownEntry extends LearnersEntry {
  title: string
  dictName?: string
  allowFlashCard?: boolean
  componentName?: string
}

/** As the device and the server answer; a look-up that has failed lacks the rest. */
export interface DefinitionsResponse {
  dictionaryDefinition?: Partial<DefinitionsResult>
}

const logger = getLogger('DictionaryDefinitions')

function toShownEntry(entry: LearnersEntry, index: number): ShownEntry {
  const shown = sanitizeEntry(entry)
  if (!entry.learnersTermInfo) {
    logger.error(`Unsuported dictName ${JSON.stringify(entry)}`)
    return shown
  }
  return {
    ...shown,
    index,
    dictName: 'learners',
    allowFlashCard: false,
    componentName: 'LearnersDefinition',
  }
}

/** What one look-up has found. */
export class DictionaryDefinitions {
  readonly meta: { count: number; searchTerm: string; term: string; dictType: DictionaryType }
  definitions: ShownEntry[] = []

  constructor(dictType: DictionaryType) {
    this.meta = { count: 0, searchTerm: '', term: '', dictType }
  }

  get hasDefinitions(): boolean {
    return this.definitions.length > 0
  }

  get getFirstDefId(): string | undefined {
    return this.definitions[0]?.id
  }

  addDefs({ dictionaryDefinition: found }: DefinitionsResponse): void {
    this.meta.count += found?.count ?? 0
    this.meta.searchTerm = found?.searchTerm || this.meta.searchTerm
    this.meta.term = found?.term || this.meta.term
    if (!found?.definitions) {
      logger.error(
        `Did not get dictionaryDefinition.definitions for add to Definitions, get structure ${JSON.stringify(found, null, 2)}`,
      )
      return
    }
    this.definitions.push(...found.definitions.flatMap(({ definition }) => definition.map(toShownEntry)))
  }
}
