/**
 * Types for what `iconSpritePlugin` supplies: the sprite URLs and the embedded markup.
 */
interface ImportMetaEnv {
  readonly VITE_ICON_SPRITE: string
  readonly VITE_CATEGORY_SPRITE: string
}

declare module 'virtual:icon-sprite' {
  const sprite: string
  export default sprite
}
