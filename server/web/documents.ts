// The documents that unions attach to their sample announcements. Each is a PDF file with one page, which shows the title.
import type { IncomingMessage, ServerResponse } from 'node:http'
import { safeDecodeUri } from '../../src/core/wire/codec'

export const documentUrl = (title: string): string => `/documents/${encodeURIComponent(title)}.pdf`

/** The PDF commands that print the title near the top of the page, and "MirVale" in smaller letters below it. */
const titleCommands = (title: string) => {
  const escapedTitle = title.replace(/[\\()]/g, '\\$&')
  return `BT /F 24 Tf 56 740 Td (${escapedTitle}) Tj 0 -34 Td /F 12 Tf (MirVale) Tj ET`
}

/** The objects of a PDF file: the catalogue, the list of pages, the only page, its content, and the font. */
const createPdfObjects = (pageContent: string) => [
  '<< /Type /Catalog /Pages 2 0 R >>',
  '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
  '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F 5 0 R >> >> >>',
  `<< /Length ${pageContent.length} >>\nstream\n${pageContent}\nendstream`,
  '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold /Encoding /WinAnsiEncoding >>',
]

/** Creates a PDF file with one page that shows the title. Such a simple file doesn't need a library. */
const createPdf = (title: string) => {
  let file = '%PDF-1.4\n'
  // The cross-reference table at the end of the file lists the position of each object. The first row stands for object 0, which
  // is never used.
  const tableRows = ['0000000000 65535 f \n']
  for (const [index, object] of createPdfObjects(titleCommands(title)).entries()) {
    tableRows.push(`${String(file.length).padStart(10, '0')} 00000 n \n`)
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
  }
  const tablePosition = file.length
  const table = `xref\n0 ${tableRows.length}\n${tableRows.join('')}`
  // The trailer names object 1 as the root, and says where the table begins.
  return `${file}${table}trailer << /Size ${tableRows.length} /Root 1 0 R >>\nstartxref\n${tablePosition}\n%%EOF`
}

export const serveDocuments = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
  const [, title] = request.url?.match(/^\/documents\/([^/?]+)\.pdf$/) ?? []
  if (!title) return next()
  response.setHeader('Content-Type', 'application/pdf')
  // `createPdf` counts positions in characters, but PDF readers count in bytes, so each character has to become one byte.
  response.end(Buffer.from(createPdf(safeDecodeUri(title)), 'latin1'))
}
