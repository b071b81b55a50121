import type { Router } from 'vue-router'
import type { ErrorRecord } from '@/layouts/errors/ErrorRecord'

interface CurrentLayout {
  router?: Router
  showError(error: ErrorRecord): void
}

/** The layout, which shows errors that cover the page. Errors that happen before it exists are not shown. */
export let currentLayout: CurrentLayout = { showError: () => {} }

export function setCurrentLayout(layout: CurrentLayout): void {
  currentLayout = layout
}
