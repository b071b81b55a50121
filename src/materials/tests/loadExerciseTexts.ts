import { getLogger } from '@/core/logging/Logger'
import { LocalizationService } from '@/i18n/LocalizationService'
import { loadMessageTable } from '@/i18n/loadMessageTable'

const families = /^(Essay|Exercises|ManageTest)\./

let texts: Promise<void> | undefined

async function load(): Promise<void> {
  try {
    await LocalizationService.complete()
    const table = await loadMessageTable('language.editor.en')
    LocalizationService.addEnglish(
      Object.fromEntries(Object.entries(table).filter(([key]) => families.test(key))),
    )
  } catch (error) {
    texts = undefined
    getLogger('MaterialsUtils').warn('The texts of the exercises were not loaded:', error)
  }
}

/** Some texts of tests and essay tasks stand only in the table of the editor mode, and readers see them too. After a failure the next call tries again. */
export const loadExerciseTexts = (): Promise<void> => (texts ??= load())
