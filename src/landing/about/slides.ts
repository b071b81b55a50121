import { AppPictures } from '@/controls/pictures/AppPictures'

interface Slide {
  id: number
  /** The class of its pictures. */
  cssClass: string
  title: string
  description: string
  button?: string
  pictures: string[]
}

/** What the application offers, in the order of the slider. */
export const slides: readonly Slide[] = [
  {
    id: 1,
    cssClass: 'test-slide',
    title: 'Discover your reading level',
    description: 'A short online test measures your vocabulary and suggests books at your level.',
    button: 'Start online test',
    pictures: [AppPictures.vocabularyAssessment],
  },
  {
    id: 2,
    cssClass: 'tracker-slide',
    title: 'Set goal and track your progress',
    description: 'Start with 20 minutes a day and see how far you have come.',
    pictures: [AppPictures.aboutCarouselItem3],
  },
  {
    id: 3,
    cssClass: 'reading-slide',
    title: 'Read every day',
    description: 'Follow the words with your eyes and hear how they are pronounced.',
    pictures: [AppPictures.carouselFrame1, AppPictures.carouselFrame2],
  },
  {
    id: 4,
    cssClass: 'word-explorer-slide',
    title: 'Explore unknown words',
    description: 'Select a word you don’t know to see what it means, in English or in your own language.',
    pictures: [AppPictures.carouselFrame3],
  },
]
