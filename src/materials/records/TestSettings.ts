interface TestSettingsSource {
  /** The key of what the test is called, such as "Quiz". */
  testLocalizedName: string
  /** The most characters of a question and of an answer. */
  maxQuestionsLength: number
  testIsBNC?: boolean
}

export const createTestSettings = ({ testIsBNC, ...settings }: TestSettingsSource) => ({
  ...settings,
  testIsBritishNationalCorpus: testIsBNC,
})

export type TestSettings = ReturnType<typeof createTestSettings>
