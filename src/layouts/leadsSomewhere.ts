import type { PopupName } from '@/core/constants/navigation/PopupNames'
import type { RouteName } from '@/core/constants/navigation/RouteNames'
import { hasPage, hasPopup } from '@/core/Destinations'

/** Whether the page or popup behind a control is there; a control without either acts on the spot. */
export const leadsSomewhere = ({ page, popup }: { page?: RouteName; popup?: PopupName }): boolean =>
  (!page || hasPage(page)) && (!popup || hasPopup(popup))
