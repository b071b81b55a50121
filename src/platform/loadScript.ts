/** Adds a script of somebody else to the page; done when it has run. */
export const loadScript = (address: string): Promise<void> =>
  new Promise((resolve, reject) => {
    const script = document.createElement('script')
    script.async = true
    script.src = address
    script.onload = () => resolve()
    script.onerror = () => reject(new Error(`No script came from ${address}`))
    document.head.append(script)
  })
