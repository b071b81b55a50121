export const getMedian = (values: number[]): number =>
  values.toSorted((first, second) => first - second)[values.length >> 1] ?? NaN
