const covers = import.meta.glob<string>('../categoryPictures/*.svg', {
  query: '?url',
  import: 'default',
  eager: true,
})

/** The addresses of the category pictures under the names that the catalogue knows them by. */
export const CategoryImageMap: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(covers).map(([path, address]) => [path.replace('.svg', '.webp'), address]),
)
