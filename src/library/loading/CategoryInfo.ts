/** Description, image and quotes of a category. */
export interface CategoryInfo {
  category: string
  /** The name of a file in `src/library/categoryImages/`, but with the ending ".webp". */
  image: string
  description: string
  quotes: { quote: string; author: string; link: string }[]
}
