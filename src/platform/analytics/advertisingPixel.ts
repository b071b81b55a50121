declare global {
  interface Window {
    /** Only exists if the HTML page of the deployment contains the script of an advertising pixel. */
    advertisingPixel?: { enable(): void }
  }
}

export const advertisingPixel = {
  enable: (): void => window.advertisingPixel?.enable(),
}
