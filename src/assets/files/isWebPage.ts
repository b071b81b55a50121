/** In bytes: a page says what it is in its first words. */
const HEAD = 512

/** A comment ends at its first mark: another reading would let a page of many comments hold up the application. */
const PAGE_START = /^\s*(<!--((?!-->).)*-->\s*)*<(!doctype|html|head|meta|title|script|body)\b/is

/** Whether a network has put a page of its own, to sign in there, in the place of a publication's file. */
export async function isWebPage(data: Blob | ArrayBuffer): Promise<boolean> {
  const head = data.slice(0, HEAD)
  return PAGE_START.test(new TextDecoder().decode(head instanceof Blob ? await head.arrayBuffer() : head))
}
