/** Joins the parts of a line, such as a city and its district. Empty parts and their separators are left out. */
export const joinNonEmpty = (separator: string, ...parts: string[]): string => parts.filter(Boolean).join(separator)
