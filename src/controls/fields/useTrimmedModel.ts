import { ref, watch, type Ref } from 'vue'

/** The text of a field, or null after the user has clicked its clear button. */
export type FieldValue = string | number | null | undefined

/**
 * Keeps the text as the user enters it, and passes it to the model trimmed. If a field were bound to the model itself,
 * it would lose the space after each word before the user enters the next one.
 */
export function useTrimmedModel(model: Ref<FieldValue>, shouldTrim: () => boolean) {
  const text = ref(model.value)
  const trim = (value: FieldValue): FieldValue =>
    shouldTrim() && typeof value === 'string' ? value.trim() : value

  watch(model, (value) => {
    if (value !== trim(text.value)) text.value = value
  })

  function setText(value: FieldValue): void {
    text.value = value
    model.value = trim(value)
  }
  return { text, setText }
}
