interface Viewport {
  width: number
  height: number
}

export interface LayoutContext {
  viewport: Viewport
  oldViewport: Viewport
  /** The reasons for this layout pass: `resizing`, `orienting` or those passed to `layout`. */
  events: Record<string, true>
}

export interface LayoutConsumer {
  id: string | number
  layout: (context: LayoutContext) => void
}

/** While the user changes the size of the window, "resize" events follow each other quickly. */
const RESIZE_DELAY_MS = 100

const measureViewport = (): Viewport => ({ width: window.innerWidth, height: window.innerHeight })

/** Tells all registered consumers in the same animation frame that the size of the window has changed. */
function createLayoutCoordinator() {
  const context: LayoutContext = {
    viewport: measureViewport(),
    oldViewport: { width: 0, height: 0 },
    events: {},
  }
  let consumers: LayoutConsumer[] = []
  let reasons: Record<string, true> = {}
  let frame = 0
  let resizeTimer: ReturnType<typeof setTimeout> | undefined

  function callConsumers(): void {
    context.oldViewport = context.viewport
    context.viewport = measureViewport()
    context.events = reasons
    reasons = {}
    for (const consumer of [...consumers]) consumer.layout(context)
  }

  /** Makes all consumers update their layout in the next animation frame. */
  function layout(reason = '?'): void {
    reasons[reason] = true
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(callConsumers)
  }

  window.addEventListener('resize', () => {
    clearTimeout(resizeTimer)
    resizeTimer = setTimeout(() => layout('resizing'), RESIZE_DELAY_MS)
  })
  window.addEventListener('orientationchange', () => layout('orienting'))

  return {
    context,
    layout,
    /** Does nothing if a consumer with this id is registered already. */
    register(consumer: LayoutConsumer): void {
      if (!consumers.some(({ id }) => id === consumer.id)) consumers.push(consumer)
    },
    unregister(id: string | number): void {
      consumers = consumers.filter((consumer) => consumer.id !== id)
    },
  }
}

export const LayoutCoordinator = createLayoutCoordinator()
