const covers = import.meta.glob<string>('./*.svg', { query: '?url', import: 'default' })

/** The category pictures under the names that the catalogue knows them by; each is loaded when it is first asked for. */
export const CategoryImageMap: Readonly<Record<string, () => Promise<string>>> = Object.fromEntries(
  Object.entries(covers).map(([path, load]) => [path.replace('.svg', '.webp'), load]),
)
