/** For a text that stands in a list, or beside names. */
export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
