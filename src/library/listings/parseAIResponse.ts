import { sanitize } from '@/core/sanitize'

/** Texts that were written by a machine: their lines stay lines. */
export const parseAIResponse = (text?: string): string => sanitize((text ?? '').replace(/\n/g, '<br/>'))
