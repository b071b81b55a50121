/** For the plain getters and mutations of a store: `read` gives a field as it stands, `write` sets it. */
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
