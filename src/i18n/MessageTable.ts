/** Shown as they stand, in this order. */
export type FaqSections = Record<string, { question: string; answer: string }[]>

/** A text; only the frequently asked questions are a record, one member for each edition. */
export type Message = string | Record<string, FaqSections>

/** From message key to text; the dots belong to the key. */
export type MessageTable = Record<string, Message>
