/** What the publication's header tells the reader view. */
export type HeaderEvent =
  | { type: 'metablockError'; data: { error: { name: string; message: string } } }
  | { type: 'tabChanged'; data: { activeTab: string; isBookTab: boolean } }
