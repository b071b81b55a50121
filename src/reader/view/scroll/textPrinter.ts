type DrawAll = () => Promise<() => void>

let drawAll: DrawAll | undefined

/** The text on the screen, of which only a part is drawn. */
export const textPrinter = {
  /** Gives back what ends it. */
  register(draw: DrawAll): () => void {
    drawAll = draw
    return () => {
      if (drawAll === draw) drawAll = undefined
    }
  },
  /** Prints it from the first line to the last. */
  async print(): Promise<void> {
    const release = await drawAll?.()
    try {
      window.print()
    } finally {
      release?.()
    }
  },
}
