/** What the head of a category's page shows. */
export interface CategoryInfo {
  category: string
  /** The name of the picture's file. */
  image: string
  description: string
  quotes: { quote: string; author: string; link: string }[]
}
