interface EntrySource {
  dictionaryId: string
}

/** A click on a button or cross-reference of an entry. */
export type DefinitionEvent =
  | { type: 'showFullDefinition' | 'addToFlashCard'; data: EntrySource }
  /** `crossReference` is the word that was clicked, or "" if the click was next to a word. */
  | { type: 'openCrossReference'; data: EntrySource & { crossReference: string } }
