/** Creates the script tag with structured data about the page, which search engines read. */
export const toStructuredDataScript = (data: object) => ({
  type: 'application/ld+json' as const,
  // "</script>" in the data would end the script.
  innerHTML: JSON.stringify(data).replaceAll('<', '\\u003c'),
})
