/** The props of both `BookMetaBlock` and `CompilationMetaBlock`. */
export interface HeaderViewProps<MetaView> {
  metaView: MetaView
  /** The styles of the font that the user has chosen for the text. */
  wrappingReadSettingsStyles?: Record<string, string>[]
  /** The styles of the description: the second item of `wrappingReadSettingsStyles`. At present, there is none. */
  descriptionStyles?: Record<string, string>
  /** Whether the text is loaded, and in a book also the list of its audio files. Only then can it be played. */
  isContentReady: boolean
}
