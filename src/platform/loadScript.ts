/** Adds a script from another server to the page. Resolves when it has run. */
export const loadScript = (url: string): Promise<void> =>
  new Promise((resolve, reject) => {
    const script = document.createElement('script')
    script.async = true
    script.src = url
    script.onload = () => resolve()
    script.onerror = () => reject(new Error(`The script ${url} could not be loaded`))
    document.head.append(script)
  })
