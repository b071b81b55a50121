/** Number of bytes that are enough to recognise a web page. */
const HEAD_LENGTH = 512

/**
 * Matches the start of a web page, after any number of comments. Each comment must end at its first "-->": with `.*?`
 * instead, a page of many comments would block the application by backtracking.
 */
const PAGE_START = /^\s*(<!--((?!-->).)*-->\s*)*<(!doctype|html|head|meta|title|script|body)\b/is

/** Returns whether the data is a web page. Public networks can send their sign-in page instead of any file. */
export async function isWebPage(data: Blob | ArrayBuffer): Promise<boolean> {
  const head = data.slice(0, HEAD_LENGTH)
  return PAGE_START.test(new TextDecoder().decode(head instanceof Blob ? await head.arrayBuffer() : head))
}
