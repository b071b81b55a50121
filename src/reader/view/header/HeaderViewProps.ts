/** What the header of a book and that of a compilation are both given. */
export interface HeaderViewProps<MetaView> {
  metaView: MetaView
  wrappingReadSettingsStyles?: Record<string, string>[]
  descriptionStyles?: Record<string, string>
  isContentReady: boolean
}
