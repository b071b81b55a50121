/** The classes of annotation marks in the book's text. */
export const getAnnotationClasses = (): string[] => ['nota-annotation-reader']
