import { detectClientNode } from '@/platform/detectClientNode'
import { phoneShell } from '@/platform/shells/phoneShell'

/** The system, browser and screen of this device. Determined once, when the page is loaded. */
export const ClientNodeContext = detectClientNode({
  userAgent: navigator.userAgent,
  vendor: navigator.vendor,
  touchPoints: navigator.maxTouchPoints,
  phonePlatform: phoneShell.isPresent() ? phoneShell.getPlatform() : undefined,
  screenWidth: screen.width,
  screenHeight: screen.height,
  devicePixelRatio: window.devicePixelRatio,
  isFramed: window.parent !== window,
})
