import { localize, LocalizationService } from '@/i18n/LocalizationService'
import { loadMessageTable } from '@/i18n/loadMessageTable'

const families = /^(Essay|Exercises|ManageTest)\./
const ownKey = 'ManageTest.Create.Label'

/** Some texts of tests and essay tasks stand only in the table of the editor mode, and readers see them too. */
export async function loadExerciseMessages(): Promise<void> {
  if (localize(ownKey) !== ownKey) return
  await LocalizationService.loadFullEnglish()
  const table = await loadMessageTable('language.editor.en')
  LocalizationService.addEnglishMessages(
    Object.fromEntries(Object.entries(table).filter(([key]) => families.test(key))),
  )
}
