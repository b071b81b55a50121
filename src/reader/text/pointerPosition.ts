/** In CSS px, from the top left corner of the window. */
interface Point {
  clientX: number
  clientY: number
}

/** A pointer or touch event, or the object in which a gesture library wraps it. */
interface PointSource extends Partial<Point> {
  originalEvent?: PointSource
  pointers?: Point[]
  targetTouches?: ArrayLike<Point>
  changedTouches?: ArrayLike<Point>
}

/** Returns where an event has happened. For several fingers, returns the position of the first one. */
export function getCoordinatesFromEvent(event: PointSource): Point {
  const original = event.originalEvent ?? event
  const { pointers, targetTouches, changedTouches } = original
  const point: Partial<Point> = pointers?.[0] ?? targetTouches?.[0] ?? changedTouches?.[0] ?? original
  return { clientX: point.clientX ?? 0, clientY: point.clientY ?? 0 }
}

/** Returns whether an event has happened inside an element with this id or class. */
export function isElementInEventPath(idOrClass: string, event: Event & PointSource): boolean {
  const path = event.composedPath()
  const { clientX, clientY } = getCoordinatesFromEvent(event)
  return (path.length ? path : document.elementsFromPoint(clientX, clientY)).some(
    (target) =>
      target instanceof Element && (target.id === idOrClass || target.classList.contains(idOrClass)),
  )
}

/** Returns whether an element at this point of the window has the class. */
export const checkClassByCoordinate = (className: string, x: number, y: number): boolean =>
  document.elementsFromPoint(x, y).some((element) => element.classList.contains(className))
