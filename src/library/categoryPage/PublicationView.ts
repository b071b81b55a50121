/** The number of columns in which a category page shows its books. */
export const publicationViewEnum = { ONE: 'one', TWO: 'two', THREE: 'three' } as const

export type PublicationView = (typeof publicationViewEnum)[keyof typeof publicationViewEnum]

interface ScreenClass {
  narrow: boolean
  normal: boolean
  wide: boolean
}

/** Returns the selected view, or the most similar one that the screen size allows. */
export function getFittingView(
  view: PublicationView,
  { narrow, normal, wide }: ScreenClass,
): PublicationView {
  if (narrow) return 'one'
  const isNotAllowed = (wide && view === 'one') || (normal && view === 'three')
  return isNotAllowed ? 'two' : view
}
