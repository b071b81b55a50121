/** The groups of CSS rules for marks. Each has its own `<style>` element. */
export const StyleNamespaces = { ANNOTATIONS: 'nota', BOOKMARKS: 'bookmark' } as const
export type StyleNamespace = (typeof StyleNamespaces)[keyof typeof StyleNamespaces]
