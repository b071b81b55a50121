/** The second press of a double one finds something else under the pointer: the next row, another question, or the way back. */
export const isRepeatedClick = ({ detail }: UIEvent): boolean => detail > 1
