/** Puts the sprite into the page, for shells that open the page from a file. */
export async function embedSprite(container: Element): Promise<void> {
  const { default: sprite } = await import('virtual:icon-sprite')
  container.innerHTML = sprite
}
