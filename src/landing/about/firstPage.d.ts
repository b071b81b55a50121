/**
 * The popular books and the numbers on the About page. They are defined in the configuration file of the deployment,
 * and `deploymentPlugin.ts` creates this module from it.
 */
declare module 'virtual:first-page' {
  interface PopularBook {
    slug: string
    title: string
    author: string
    duration: string
    hasAudio: boolean
    level: string
    cover: string
  }

  export const libraryNumbers: { authors: number; categories: number; genres: number }
  export const popularBooks: readonly PopularBook[]
}
