/** For a text that stands in a list, or beside names. */
export const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
