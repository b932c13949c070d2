/** What other features may show of accounts and access. */
export { ChipCreditos } from './ChipCreditos'
