/**
 * The editor's markup as other places show it. It writes every blank as one that keeps words together, and an
 * empty line without height.
 */
export const toStoredMarkup = (markup: string): string =>
  markup
    .replace(/(?:&nbsp;)+/g, (blanks) => `${blanks.slice('&nbsp;'.length)} `)
    .replace(/(<p[^>]*>)(?=<\/p>)/g, '$1<br>')
