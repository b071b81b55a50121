interface FromDictionary {
  dictionaryId: string
}

/** What the reader asks of an entry. */
export type DefinitionEvent =
  | { type: 'showFullDefinition' | 'addToFlashCard'; data: FromDictionary }
  /** "" for a press beside a reference. */
  | { type: 'openCrossReference'; data: FromDictionary & { crossReference: string } }
