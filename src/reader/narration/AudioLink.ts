import { nextTick } from 'vue'
import { uuid } from '@/core/utilities/identifiers'

/** Which paragraph's sound an audio element holds; both fields are empty when it holds none. */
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

  /** An object address keeps its whole file in memory, so the old one is given up once no element loads it any more. */
  setSrc(src: string): void {
    const { src: old } = this
    if (src === old) return
    this.src = src
    void nextTick(() => URL.revokeObjectURL(old))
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
