declare global {
  interface Window {
    /** There only where a deployment's page brings the script of its advertising pixel. */
    advertisingPixel?: { enable(): void }
  }
}

export const advertisingPixel = {
  enable: (): void => window.advertisingPixel?.enable(),
}
