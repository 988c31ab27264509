export const hourMs = 3_600_000
export const dayMs = 24 * hourMs

export const daysAgo = (days: number): Date => {
  const date = new Date()
  date.setDate(date.getDate() - days)
  return date
}

/** Formats a date such as "31/12/2026". */
export const formatDate = (date: Date | number): string => new Date(date).toLocaleDateString('fr')

// Created only once, because that takes as long as formatting a hundred dates.
const dateTimeFormat = new Intl.DateTimeFormat('fr', { dateStyle: 'short', timeStyle: 'short' })

export const formatDateTime = (date: Date | number): string => dateTimeFormat.format(date)
