/** What search engines read about the things on a page, as the head of the document takes it. */
export const toStructuredDataScript = (data: object) => ({
  type: 'application/ld+json' as const,
  // The text of a script ends at the first "</".
  innerHTML: JSON.stringify(data).replaceAll('<', '\\u003c'),
})
