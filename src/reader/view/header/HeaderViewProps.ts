/** The props of both `BookMetaBlock` and `CompilationMetaBlock`. */
export interface HeaderViewProps<MetaView> {
  metaView: MetaView
  wrappingReadSettingsStyles?: Record<string, string>[]
  descriptionStyles?: Record<string, string>
  isContentReady: boolean
}
