/** Renders all paragraphs of the open publication. Returns a function that removes them again after printing. */
type RenderAll = () => Promise<() => void>

let renderAll: RenderAll | undefined

/**
 * Prints the whole text of the open publication. Normally, only the paragraphs around the reading position are
 * rendered.
 */
export const textPrinter = {
  /** Sets the function that renders the whole text. Returns a function that removes it. */
  register(render: RenderAll): () => void {
    renderAll = render
    return () => {
      if (renderAll === render) renderAll = undefined
    }
  },
  async print(): Promise<void> {
    const endRendering = await renderAll?.()
    try {
      window.print()
    } finally {
      endRendering?.()
    }
  },
}
