import type { Paging } from '../src/core/wire/codec'

/** Selects a page of a list that begins with the latest row. For further pages, the app sends this row's time as the anchor. */
export const selectPage = <Row>(
  rows: Row[],
  timeOf: (row: Row) => string | number,
  { offset, anchor }: Paging,
  pageSize: number,
) => {
  const start = Number(offset) || 0
  return rows
    .map(row => ({ row, time: String(timeOf(row)) }))
    .filter(({ time }) => anchor === '0' || time <= anchor)
    .sort((a, b) => b.time.localeCompare(a.time))
    .slice(start, start + pageSize)
    .map(({ row }) => row)
}
