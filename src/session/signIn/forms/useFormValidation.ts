import { reactive, ref, shallowRef } from 'vue'
import { localize } from '@/i18n/LocalizationService'
import type { FieldRule } from '@/session/signIn/forms/fieldErrors'

/** Validates a form when the user submits it. The error messages disappear with the next input. */
export function useFormValidation<Field extends string>(
  rules: Record<Field, FieldRule>,
  getValues: () => Record<Field, string>,
) {
  const fields = Object.keys(rules) as Field[]
  /** The message keys of the errors that are shown. */
  const messages = shallowRef<Partial<Record<Field, string>>>({})
  const editedFields = reactive(new Set<string>())
  const isSending = ref(false)

  /** Shows the errors of all fields. Returns whether there are none. */
  function validateFields(): boolean {
    const values = getValues()
    const errors: Partial<Record<Field, string>> = {}
    for (const field of fields) {
      editedFields.add(field)
      errors[field] = rules[field](values[field])
    }
    messages.value = errors
    return Object.values(errors).every((error) => !error)
  }

  return {
    isSending,
    getMessages: (field: Field): string[] => {
      const key = messages.value[field]
      return key ? [localize(key)] : []
    },
    /** Whether to mark a field as invalid. Unlike the messages, the mark appears while the user edits the field. */
    isInvalid: (field: Field): boolean =>
      editedFields.has(field) && rules[field](getValues()[field]) !== undefined,
    handleInput(field: Field): void {
      editedFields.add(field)
      messages.value = {}
    },
    /** Runs the request if all fields are valid and no other request is running. */
    async submit(request: () => Promise<void>): Promise<void> {
      if (isSending.value || !validateFields()) return
      isSending.value = true
      try {
        await request()
      } finally {
        isSending.value = false
      }
    },
    /** For errors that only the server can find. `key` is a message key. */
    showError(field: Field, key: string): void {
      messages.value = { ...messages.value, [field]: key }
    },
  }
}
