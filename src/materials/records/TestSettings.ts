interface TestSettingsSource {
  /** The name of this type of test in the interface language, such as "Quiz". */
  testLocalizedName: string
  /** The maximum number of characters in a question or answer. */
  maxQuestionsLength: number
  /** Whether this is a test about single words: see `BNCTestView.ts`. */
  testIsBNC?: boolean
}

export const createTestSettings = ({ testIsBNC, ...settings }: TestSettingsSource) => ({
  ...settings,
  testIsBritishNationalCorpus: testIsBNC,
})

export type TestSettings = ReturnType<typeof createTestSettings>
