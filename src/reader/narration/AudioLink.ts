import { nextTick } from 'vue'
import { uuid } from '@/core/utilities/identifiers'

/** The URL that an `<audio>` element loads, and the paragraph that it narrates. Both are "" while it is not used. */
export class AudioLink {
  readonly id = uuid()
  src = ''
  paraId = ''

  static createEmptyLink(): AudioLink {
    return new AudioLink()
  }

  static createLink(src: string, paraId: string): AudioLink {
    return Object.assign(new AudioLink(), { src, paraId })
  }

  /**
   * Sets the URL. Revokes the old one in the next tick, when the `<audio>` element no longer uses it: an object URL
   * keeps its whole file in memory until it is revoked.
   */
  setSrc(src: string): void {
    const { src: oldSrc } = this
    if (src === oldSrc) return
    this.src = src
    void nextTick(() => URL.revokeObjectURL(oldSrc))
  }

  setParaId(paraId: string): void {
    this.paraId = paraId
  }

  getParaId(): string {
    return this.paraId
  }

  resetToEmpty(): void {
    this.setSrc('')
    this.setParaId('')
  }
}
