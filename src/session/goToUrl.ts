/** Leaves the application for another page. */
export const goToUrl = (url: string): void => location.assign(url)
