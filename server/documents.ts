// The documents that unions hand out: a page each, which says what it is.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { safeDecodeUri } from '../src/core/wire/codec'

/** The address of a document by its title. */
export const documentUrl = (title: string) => `/documents/${encodeURIComponent(title)}.pdf`

/** A page in the one form that every phone opens. */
const pdf = (title: string) => {
  const shown = title.replace(/[\\()]/g, '\\$&')
  const drawing = `BT /F 24 Tf 56 740 Td (${shown}) Tj 0 -34 Td /F 12 Tf (MirVale) Tj ET`
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F 5 0 R >> >> >>',
    `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold /Encoding /WinAnsiEncoding >>',
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, at) => {
    const place = file.length
    file += `${at + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  return `${file}${table}trailer << /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF`
}

export const serveDocuments = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
  const [, name] = request.url?.match(/^\/documents\/([^/?]+)\.pdf$/) ?? []
  if (!name) return next()
  response.setHeader('Content-Type', 'application/pdf')
  response.end(Buffer.from(pdf(safeDecodeUri(name)), 'latin1'))
}
