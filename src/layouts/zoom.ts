import { translationKey } from '@/i18n/LocalizationService'
import type { ClientNodeContext } from '@/platform/ClientNodeContext'

type Client = Pick<
  typeof ClientNodeContext,
  'screenWidth' | 'userAgentInfo' | 'isDevice' | 'isAndroidBrowser' | 'isIosBrowser' | 'isElectron'
>

export interface ZoomOption {
  name: string
  label: string
}

export const zoomOptions: ZoomOption[] = [
  { name: 'small', label: translationKey('ApplicationZoomService.small') },
  { name: 'normal', label: translationKey('ApplicationZoomService.normal') },
  { name: 'large', label: translationKey('ApplicationZoomService.large') },
]

/** On screens up to this width in px, the large zoom enlarges the page only a little. */
export const MIN_WIDTH = 480

export function getZoomFactor(
  zoomType: string,
  { screenWidth, userAgentInfo }: Pick<Client, 'screenWidth' | 'userAgentInfo'>,
): number {
  if (zoomType === 'small') return 0.7
  if (zoomType !== 'large') return 1
  if (screenWidth <= MIN_WIDTH) return 1.1
  return userAgentInfo.includes('Lenovo') ? 1.3 : 1.5
}

/** Returns the content of the viewport's `<meta>` element. Only in a desktop browser can the user zoom in further. */
export function buildViewportContent(factor: number, client: Client): string {
  const isFixed = client.isDevice || client.isAndroidBrowser || client.isIosBrowser || client.isElectron
  return [
    `width=${client.isDevice ? '100%' : 'device-width'}`,
    'initial-scale=1.0',
    'viewport-fit=cover',
    `minimum-scale=${factor}`,
    `maximum-scale=${isFixed ? factor : 5}`,
    `user-scalable=${isFixed ? 'no' : 'yes'}`,
    'minimal-ui',
  ].join(', ')
}
