import { record } from './forms'

/** The summary of a general account; a creation stores only the first three fields. */
export const accountSummary = record('<_>', 'id', 'name', 'kind', 'icon', 'logo')
