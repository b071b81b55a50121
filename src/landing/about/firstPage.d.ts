/** What the deployment's file tells of its library, with the covers as files of the build. */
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
