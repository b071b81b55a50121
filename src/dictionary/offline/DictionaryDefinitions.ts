import type { DictionaryType } from '@/core/constants/materials/DictionaryTypeEnum'
import { getLogger } from '@/core/logging/Logger'
import type { DefinitionsResult, LearnersEntry } from '@/dictionary/offline/LearnersEntry'
import { sanitizeEntry } from '@/dictionary/offline/sanitizeEntry'

/** An entry with safe texts. The optional fields are undefined if there is no component that can display the entry. */
export interface ShownEntry extends LearnersEntry {
  title: string
  dictName?: string
  /** Whether the entry has a button that creates a flashcard. Always false, because that is not implemented yet. */
  allowFlashCard?: boolean
  /** The name of the component that displays the entry. */
  componentName?: string
}

/** The result of a lookup on the device or on the server. After a failed lookup, it has only an empty list. */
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

/** All entries that a lookup has found, on the device and on the server. */
export class DictionaryDefinitions {
  readonly meta: Omit<DefinitionsResult, 'definitions'> & { dictType: DictionaryType }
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

  addDefs({ dictionaryDefinition: result }: DefinitionsResponse): void {
    this.meta.count += result?.count ?? 0
    this.meta.searchTerm = result?.searchTerm || this.meta.searchTerm
    this.meta.term = result?.term || this.meta.term
    if (!result?.definitions) {
      logger.error(
        `Did not get dictionaryDefinition.definitions for add to Definitions, get structure ${JSON.stringify(result, null, 2)}`,
      )
      return
    }
    this.definitions.push(...result.definitions.flatMap(({ definition }) => definition.map(toShownEntry)))
  }
}
