import { FormValidators } from '@/session/FormValidators'

export interface ContactMessage {
  name: string
  email: string
  message: string
}

export type ContactField = keyof ContactMessage

export const MAX_MESSAGE_LENGTH = 500

const { isNameValid, isEmail } = FormValidators

const rules: Record<ContactField, (text: string) => string | undefined> = {
  name: (name) =>
    isNameValid(name) ? undefined : `ValidationError.Register.name.${name ? 'wrongFormat' : 'empty'}`,
  email: (email) =>
    isEmail(email) ? undefined : `ValidationError.Register.email.${email ? 'wrongFormat' : 'empty'}`,
  message(message) {
    if (!message) return 'ValidationError.emptyMessage'
    // Marks the field without a text, because the counter below it already shows that the message is too long.
    return message.length > MAX_MESSAGE_LENGTH ? ' ' : undefined
  },
}

/** Returns the message key of a field's error, or undefined if the field is valid. */
export const findContactError = (field: ContactField, message: ContactMessage): string | undefined =>
  rules[field](message[field])
