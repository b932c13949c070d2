/**
 * Joins the parts in their order into one new array; no parts give an empty one.
 */
export function unirBytes(partes: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const todo = new Uint8Array(partes.reduce((bytes, parte) => bytes + parte.length, 0))
  let desde = 0
  for (const parte of partes) {
    todo.set(parte, desde)
    desde += parte.length
  }
  return todo
}
