import { localize, LocalizationService } from '@/i18n/LocalizationService'
import { loadMessageTable } from '@/i18n/loadMessageTable'

const exerciseKeyPattern = /^(Essay|Exercises|ManageTest)\./
const SAMPLE_KEY = 'ManageTest.Create.Label'

/** Loads the messages of tests and essay tasks. They belong to the editor mode, but are also shown to other users. */
export async function loadExerciseMessages(): Promise<void> {
  // `localize` returns the key itself if its message is not loaded.
  if (localize(SAMPLE_KEY) !== SAMPLE_KEY) return
  // Exercises also use common messages, such as "Edit".
  await LocalizationService.loadAllEnglishMessages()
  const table = await loadMessageTable('language.editor.en')
  LocalizationService.addEnglishMessages(
    Object.fromEntries(Object.entries(table).filter(([key]) => exerciseKeyPattern.test(key))),
  )
}
