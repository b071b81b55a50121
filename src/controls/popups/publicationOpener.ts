type OpenPublication = (parameters: { publicationId: string }) => Promise<unknown>

let open: OpenPublication | undefined

/** Sets the function that `openPublication` calls. `start` does this, because this layer must not import the reader. */
export function setPublicationOpener(opener: OpenPublication): void {
  open = opener
}

export async function openPublication(publicationId: string): Promise<void> {
  await open?.({ publicationId })
}
