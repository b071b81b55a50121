import type { Router } from 'vue-router'
import type { ErrorRecord } from '@/layouts/errors/ErrorRecord'

interface CurrentLayout {
  router?: Router
  showError(error: ErrorRecord): void
}

/** Shows the errors of the application. Errors that happen before the layout exists are not shown. */
export let currentLayout: CurrentLayout = { showError: () => {} }

export function setCurrentLayout(layout: CurrentLayout): void {
  currentLayout = layout
}
