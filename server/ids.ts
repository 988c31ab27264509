/** Each id is greater than all previous ones. All kinds of data share one counter. */
export const newId = (world: { lastId: number }): string => {
  world.lastId++
  // The ids from 2000 to 2999 belong to the products of the sample shops.
  if (world.lastId >= 2000 && world.lastId <= 2999) world.lastId = 3000
  return String(world.lastId)
}

export const addIds = <T>(items: T[], firstId: number) =>
  items.map((item, index) => ({ ...item, id: `${firstId + index}` }))
