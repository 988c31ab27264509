/** After so many milliseconds without a word a connection is dead, however long a slow one takes to tell everything. */
export const usualPatience = 60_000

/** Gives up when nothing is heard for that long. What it returns is to be called whenever something is. */
export const onSilence = (patience: number, giveUp: () => void) => {
  let timer: ReturnType<typeof setTimeout>
  const heard = () => {
    clearTimeout(timer)
    timer = setTimeout(giveUp, patience)
  }
  heard()
  return heard
}
