/** A select can only display its options, so the stored value is added if it isn't one of them. */
export const optionsWithStored = (storedValue: string, values: readonly string[], toLabel = (value: string) => value) =>
  (values.includes(storedValue) ? values : [storedValue, ...values]).map(value => ({ value, label: toLabel(value) }))
