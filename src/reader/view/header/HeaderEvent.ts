/** What the publication's header tells the reader view. */
export type HeaderEvent =
  | { type: 'mounted'; data: { metaBlockHeigth: number } }
  | { type: 'metablockError'; data: { error: { name: string; message: string } } }
  | { type: 'updatedBook'; data?: unknown }
  | { type: 'tabChanged'; data: { activeTab: string; isBookTab: boolean } }
