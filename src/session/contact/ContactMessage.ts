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
    // The counter tells how long it is.
    return message.length > MAX_MESSAGE_LENGTH ? ' ' : undefined
  },
}

/** The key of what is wrong with a field. */
export const findContactError = (field: ContactField, message: ContactMessage): string | undefined =>
  rules[field](message[field])
