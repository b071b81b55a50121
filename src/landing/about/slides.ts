import { AppPictures } from '@/controls/pictures/AppPictures'

interface Slide {
  id: number
  /** The CSS class of the element that contains the images. */
  cssClass: string
  title: string
  description: string
  /** The label of the button that opens the assessment. */
  button?: string
  images: string[]
}

/** The features that the slider presents. */
export const slides: readonly Slide[] = [
  {
    id: 1,
    cssClass: 'test-slide',
    title: 'Discover your reading level',
    description: 'A short online test measures your vocabulary and suggests books at your level.',
    button: 'Start online test',
    images: [AppPictures.vocabularyAssessment],
  },
  {
    id: 2,
    cssClass: 'tracker-slide',
    title: 'Set goal and track your progress',
    description: 'Start with 20 minutes a day and see how far you have come.',
    images: [AppPictures.aboutCarouselItem3],
  },
  {
    id: 3,
    cssClass: 'reading-slide',
    title: 'Read every day',
    description: 'Follow the words with your eyes and hear how they are pronounced.',
    images: [AppPictures.carouselFrame1, AppPictures.carouselFrame2],
  },
  {
    id: 4,
    cssClass: 'word-explorer-slide',
    title: 'Explore unknown words',
    description: 'Select a word you don’t know to see what it means, in English or in your own language.',
    images: [AppPictures.carouselFrame3],
  },
]
