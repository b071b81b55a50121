/** A work whose files do not fit together; its earlier publication stays. */
export class SourceError extends Error {
  constructor(work: string, problem: string, block?: number) {
    super(block === undefined ? `${work}: ${problem}` : `${work}, block ${block}: ${problem}`)
  }
}
