/** In words for the user: nothing was changed. */
export class ErrorValidacion extends Error {
  override name = 'ErrorValidacion'
}
