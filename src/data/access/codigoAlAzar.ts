/** Any whole number between two, both included. */
export const codigoAlAzar = (menor: number, mayor: number) =>
  menor + (crypto.getRandomValues(new Uint32Array(1))[0]! % (mayor - menor + 1))
