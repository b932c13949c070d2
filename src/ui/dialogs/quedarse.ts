/** What a question on the way out answers where the user stays after all. */
export const QUEDARSE = Symbol('quedarse')
