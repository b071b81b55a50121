import { ref, watch, type Ref } from 'vue'

/** What a field holds: a text, or nothing after its clear button. */
export type FieldValue = string | number | null | undefined

/**
 * The text as it was typed, while the model gets it trimmed. A field bound to the model itself
 * would lose each blank at the end before the next word is typed.
 */
export function useTrimmedModel(model: Ref<FieldValue>, isTrimmed: () => boolean) {
  const typed = ref(model.value)
  const reported = (value: FieldValue): FieldValue =>
    isTrimmed() && typeof value === 'string' ? value.trim() : value

  watch(model, (value) => {
    if (value !== reported(typed.value)) typed.value = value
  })

  function type(value: FieldValue): void {
    typed.value = value
    model.value = reported(value)
  }
  return { typed, type }
}
