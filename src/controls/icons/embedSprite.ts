/** Inserts all icons into the page. Needed if a shell has opened the page from a file: see `isPageOpenedFromFile`. */
export async function embedSprite(container: Element): Promise<void> {
  const { default: sprite } = await import('virtual:icon-sprite')
  container.innerHTML = sprite
}
