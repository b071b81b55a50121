type OpenPublication = (parameters: { publicationId: string }) => Promise<unknown>

let open: OpenPublication | undefined

/** Toasters can open publications, but this layer must not import the reader. So `start` passes the function. */
export function setPublicationOpener(opener: OpenPublication): void {
  open = opener
}

export async function openPublication(publicationId: string): Promise<void> {
  await open?.({ publicationId })
}
