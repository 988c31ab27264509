/** Returns a random string of letters and digits. */
export const makeid = (length: number): string => {
  const characters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'
  return Array.from({ length }, () => characters[Math.floor(Math.random() * characters.length)]).join('')
}
