/** Description, image and quotes of a category. */
export interface CategoryInfo {
  category: string
  /** The name of the image file. */
  image: string
  description: string
  quotes: { quote: string; author: string; link: string }[]
}
