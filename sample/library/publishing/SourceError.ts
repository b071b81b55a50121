/** The source files of a work are incomplete or contradict each other, so its publication is not updated. */
export class SourceError extends Error {
  constructor(work: string, problem: string, block?: number) {
    super(block === undefined ? `${work}: ${problem}` : `${work}, block ${block}: ${problem}`)
  }
}
