/** Joins strings such as a city and its district, and skips empty ones. */
export const joinNonEmpty = (separator: string, ...parts: string[]): string => parts.filter(Boolean).join(separator)
