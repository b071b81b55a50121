/**
 * Converts Quill's markup so that it can be shown without the editor. Quill writes all spaces as `&nbsp;`, which
 * prevents line breaks, and empty paragraphs without a `<br>`, which have no height.
 */
export const toStoredMarkup = (markup: string): string =>
  markup
    .replace(/(?:&nbsp;)+/g, (spaces) => `${spaces.slice('&nbsp;'.length)} `)
    .replace(/(<p[^>]*>)(?=<\/p>)/g, '$1<br>')
