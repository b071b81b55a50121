import { reactive, ref, shallowRef } from 'vue'
import { localize } from '@/i18n/LocalizationService'
import type { FieldRule } from '@/session/signIn/forms/fieldErrors'

/** Says what is wrong when the form is sent, and is silent again with the next input. */
export function useFormValidation<Field extends string>(
  rules: Record<Field, FieldRule>,
  getTyped: () => Record<Field, string>,
) {
  const fields = Object.keys(rules) as Field[]
  const messages = shallowRef<Partial<Record<Field, string>>>({})
  const edited = reactive(new Set<string>())
  const isSending = ref(false)

  function check(): boolean {
    const typed = getTyped()
    const wrong = fields.filter((field) => rules[field](typed[field]))
    fields.forEach((field) => edited.add(field))
    messages.value = Object.fromEntries(wrong.map((field) => [field, rules[field](typed[field])])) as Partial<
      Record<Field, string>
    >
    return wrong.length === 0
  }

  return {
    isSending,
    getMessages: (field: Field): string[] => {
      const key = messages.value[field]
      return key ? [localize(key)] : []
    },
    /** Marks what was typed at once, before the form is sent. */
    isInvalid: (field: Field): boolean => edited.has(field) && rules[field](getTyped()[field]) !== undefined,
    handleInput(field: Field): void {
      edited.add(field)
      messages.value = {}
    },
    /** Only what is right, and once however often it is pressed. */
    async submit(request: () => Promise<void>): Promise<void> {
      if (isSending.value || !check()) return
      isSending.value = true
      try {
        await request()
      } finally {
        isSending.value = false
      }
    },
    /** What only the server can tell. */
    showError(field: Field, key: string): void {
      messages.value = { ...messages.value, [field]: key }
    },
  }
}
