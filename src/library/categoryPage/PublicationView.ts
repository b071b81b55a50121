/** How many publications of a category stand side by side. */
export const publicationViewEnum = { ONE: 'one', TWO: 'two', THREE: 'three' } as const

export type PublicationView = (typeof publicationViewEnum)[keyof typeof publicationViewEnum]

interface ScreenClass {
  narrow: boolean
  normal: boolean
  wide: boolean
}

/** The chosen view, or the nearest one for which the screen has room. */
export function getFittingView(
  view: PublicationView,
  { narrow, normal, wide }: ScreenClass,
): PublicationView {
  if (narrow) return 'one'
  const isUnfit = (wide && view === 'one') || (normal && view === 'three')
  return isUnfit ? 'two' : view
}
