import type { SafeMarkup } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

/** Converts AI-generated text to safe markup and preserves its line breaks. */
export const parseAIResponse = (text?: string): SafeMarkup => sanitize((text ?? '').replace(/\n/g, '<br/>'))
