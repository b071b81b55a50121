/**
 * Whether this is the second half of a double click. After the first half, something else can be under the pointer, for
 * example the next row of a list, which must not be deleted too.
 */
export const isRepeatedClick = ({ detail }: UIEvent): boolean => detail > 1
