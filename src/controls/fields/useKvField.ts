/*
 * Turns the props of a simple field into what its frame and its native element need. Both get the
 * same id, which connects the label, and typed text passes through `useTrimmedModel` on its way to
 * the model.
 */
import { computed, useId, type ComputedRef, type Ref } from 'vue'
import type { KvField, KvInput } from '@/controls/fields/KvField'
import { useTrimmedModel, type FieldValue } from '@/controls/fields/useTrimmedModel'

type Props = KvField & KvInput

interface KvFieldState {
  /** The props of `KvFieldFrame`. */
  field: ComputedRef<Props>
  /** The attributes of the `<input>` or `<textarea>`, except for its text. */
  inputAttributes: ComputedRef<
    Omit<KvInput, 'trim'> & { id?: string; disabled?: boolean; readonly?: boolean }
  >
  text: Ref<FieldValue>
  onInput: (event: Event) => void
}

/** The logic that `KvBaseTextField` and `KvBaseTextArea` share. */
export function useKvField(model: Ref<string | undefined>, props: Props): KvFieldState {
  const defaultId = useId()
  // The id must come after the spread, because `props` can contain an undefined `labelName`.
  const field = computed(() => ({ ...props, labelName: props.labelName ?? defaultId }))
  const inputAttributes = computed(() => {
    const { labelName: id, name, disabled, readonly, placeholder, maxlength, autocomplete } = field.value
    return { id, name, disabled, readonly, placeholder, maxlength, autocomplete }
  })
  // Passed as a function, so that a later change of `trim` applies to the next input.
  const { text, setText } = useTrimmedModel(model as Ref<FieldValue>, () => props.trim ?? true)
  const onInput = ({ target }: Event): void =>
    setText((target as HTMLInputElement | HTMLTextAreaElement).value)
  return { field, inputAttributes, text, onInput }
}
