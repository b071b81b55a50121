import { NonJsonResponse } from '../rest/NonJsonResponse'

type Cell = string | number

/** A spreadsheet would run what begins like a formula. */
const toCell = (value: Cell): string => {
  const text = typeof value === 'string' ? value.replace(/^(?=[=+\-@])/, "'") : String(value)
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export const toCsv = (rows: Cell[][]): NonJsonResponse =>
  new NonJsonResponse(
    { 'Content-Type': 'text/csv; charset=utf-8' },
    rows.map((row) => `${row.map(toCell).join(',')}\r\n`).join(''),
  )
