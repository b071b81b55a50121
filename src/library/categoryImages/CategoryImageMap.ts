const urls = import.meta.glob<string>('./*.svg', {
  query: '?url',
  import: 'default',
  eager: true,
})

/** The URLs of the category images. The keys end with ".webp", because the server sends these file names. */
export const CategoryImageMap: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(urls).map(([path, url]) => [path.replace('.svg', '.webp'), url]),
)
