/** The second press of a double one finds something else under the pointer: the next row, or another question. */
export const isRepeatedPress = ({ detail }: UIEvent): boolean => detail > 1
