let pageNames = new Set<string>()
let popupNames = new Set<string>()

/** The start tells it from its tables; a test hands over names of its own. */
export function setDestinations({ pages, popups }: { pages: string[]; popups: string[] }): void {
  pageNames = new Set(pages)
  popupNames = new Set(popups)
}

/** Whether a route has a page of its own. What would lead to any other is not shown. */
export const hasPage = (routeName: string): boolean => pageNames.has(routeName)

/** Whether something opens under this name. */
export const hasPopup = (popupName: string): boolean => popupNames.has(popupName)
