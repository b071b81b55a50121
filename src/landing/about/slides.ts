import { AppPictures } from '@/controls/pictures/AppPictures'

interface Slide {
  id: number
  /** The class of its pictures. */
  selector: string
  title: string
  description: string
  button?: string
  pictures: string[]
}

/** What the application offers, in the order of the slider. */
export const slides: readonly Slide[] = [
  {
    id: 1,
    selector: 'test-slide',
    title: 'Discover your reading level',
    description: 'A short online test measures your vocabulary and finds the books that fit it.',
    button: 'Start online test',
    pictures: [AppPictures.vocabularyAssessment],
  },
  {
    id: 2,
    selector: 'tracker-slide',
    title: 'Set goal and track your progress',
    description: 'Begin with 20 minutes a day, and see each day how far you have come.',
    pictures: [AppPictures.aboutCarouselItem3],
  },
  {
    id: 3,
    selector: 'reading-slide',
    title: 'Read every day',
    description: 'Follow the words with your eyes and hear how they are pronounced.',
    pictures: [AppPictures.carouselFrame1, AppPictures.carouselFrame2],
  },
  {
    id: 4,
    selector: 'word-explorer-slide',
    title: 'Explore unknown words',
    description: 'Tap a word that you do not know, and read what it means, also in your own language.',
    pictures: [AppPictures.carouselFrame3],
  },
]
