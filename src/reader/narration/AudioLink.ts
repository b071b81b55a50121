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

  /** An object address keeps its whole file in memory, so the old one is given up. */
  setSrc(src: string): void {
    if (src !== this.src) URL.revokeObjectURL(this.src)
    this.src = src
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
