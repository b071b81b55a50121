/*
 * Holds a paragraph's summary as a plain record with a locator that is fixed at creation, and
 * offers a builder whose collected fields go to the constructor at `build()`. The text can be
 * replaced later, and the completion time then moves with it.
 */
import { MaterialPositions } from '@/core/constants/materials/MaterialPositions'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'

interface ParaSummarySource {
  text?: string
  paragraphId?: string
  completedAt?: number
}

/** A user's summary of a paragraph, in the form that is stored and sent. Users cannot write summaries at present. */
export class RawParaSummary {
  text: string
  completedAt?: number
  readonly locator: { index: 1; paragraphId?: string; type: string }

  constructor({ text = '', completedAt, paragraphId }: ParaSummarySource) {
    this.text = text
    this.completedAt = completedAt
    this.locator = { index: 1, paragraphId, type: MaterialPositions.AFTER_PARAGRAPH }
  }

  /**
   * Renews the completion time on every call, even if the text is the same or empty.
   */
  changeText(text: string): void {
    this.text = text
    this.completedAt = Date.now()
  }
}

const setters = {
  setText: (text: string) => ({ text }),
  setParaId: (paragraphId: string) => ({ paragraphId }),
  setCompletedAt: (completedAt: number) => ({ completedAt }),
}

export const createRawParaSummaryBuilder = (): FluentBuilder<typeof setters, RawParaSummary> =>
  createFluentBuilder(setters, (fields) => new RawParaSummary(fields))
