import { NonJsonResponse } from '../rest/NonJsonResponse'

type Cell = string | number

/** Adds an apostrophe to texts that start like a formula. Otherwise, spreadsheet programs would run them as one. */
function formatCell(value: Cell): string {
  const text = typeof value === 'string' ? value.replace(/^(?=[=+\-@])/, "'") : String(value)
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export const toCsv = (rows: Cell[][]): NonJsonResponse =>
  new NonJsonResponse(
    { 'Content-Type': 'text/csv; charset=utf-8' },
    rows.map((row) => `${row.map(formatCell).join(',')}\r\n`).join(''),
  )
