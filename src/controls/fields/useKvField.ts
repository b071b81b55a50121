import { computed, useId, type ComputedRef, type Ref } from 'vue'
import type { KvField, KvInput } from '@/controls/fields/KvField'
import { useTrimmedModel, type FieldValue } from '@/controls/fields/useTrimmedModel'

type Props = KvField & KvInput

interface KvFieldState {
  /** What the frame around the field needs. */
  field: ComputedRef<Props>
  /** What the browser's own field needs, its text apart. */
  input: ComputedRef<Omit<KvInput, 'trim'> & { id?: string; disabled?: boolean; readonly?: boolean }>
  typed: Ref<FieldValue>
  enter: (event: Event) => void
}

/** What a field of one line and one of several have in common. */
export function useKvField(model: Ref<string | undefined>, props: Props): KvFieldState {
  const ownName = useId()
  const field = computed(() => ({ ...props, labelName: props.labelName ?? ownName }))
  const input = computed(() => {
    const { labelName: id, name, disabled, readonly, placeholder, maxlength, autocomplete } = field.value
    return { id, name, disabled, readonly, placeholder, maxlength, autocomplete }
  })
  const { typed, type } = useTrimmedModel(model as Ref<FieldValue>, () => props.trim ?? true)
  const enter = ({ target }: Event): void => type((target as HTMLInputElement | HTMLTextAreaElement).value)
  return { field, input, typed, enter }
}
