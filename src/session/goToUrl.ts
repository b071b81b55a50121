/** Leaves the application for another page. */
export const goToUrl = (address: string): void => location.assign(address)
