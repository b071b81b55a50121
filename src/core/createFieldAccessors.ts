/**
 * Returns two functions for the simple entries of a store module: `read('name')` creates a getter that returns the
 * field `name` of the state, and `write('name')` creates a mutation that sets it.
 */
export const createFieldAccessors = <State>() => ({
  read:
    <Field extends keyof State>(field: Field) =>
    (state: State): State[Field] =>
      state[field],

  write:
    <Field extends keyof State>(field: Field) =>
    (state: State, value: State[Field]): void => {
      state[field] = value
    },
})
