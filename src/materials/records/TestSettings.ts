interface TestSettingsSource {
  /** What this kind of test is called in the interface language. */
  testLocalizedName: string
  /** The maximum number of characters in a question or answer. */
  maxQuestionsLength: number
  testIsBNC?: boolean
}

export const createTestSettings = ({ testIsBNC, ...settings }: TestSettingsSource) => ({
  ...settings,
  testIsBritishNationalCorpus: testIsBNC,
})

export type TestSettings = ReturnType<typeof createTestSettings>
