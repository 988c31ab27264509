/** Parts of a line, like a city and its district; a missing one takes its separator along. */
export const joinNonEmpty = (separator: string, ...parts: string[]) => parts.filter(Boolean).join(separator)
