type OpenPublication = (parameters: { publicationId: string }) => Promise<unknown>

let open: OpenPublication | undefined

/** Toasters lead to publications, and only the start knows the reader. */
export function setPublicationOpener(opener: OpenPublication): void {
  open = opener
}

export async function openPublication(publicationId: string): Promise<void> {
  await open?.({ publicationId })
}
