/** Events that the book header emits to `PresentPublication`. */
export type HeaderEvent =
  | { type: 'metablockError'; data: { error: { name: string; message: string } } }
  | { type: 'tabChanged'; data: { activeTab: string; isBookTab: boolean } }
