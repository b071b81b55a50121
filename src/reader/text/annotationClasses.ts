/** The classes of annotation marks in the book's text. */
export const annotationClasses = ['nota-annotation-reader']
