const PASO = 31
const ultimos29 = (suma: number) => suma % 2 ** 29

/** Tells that a file has changed, cheaply: a byte in 31 counts. */
export function huellaBytes(bytes: Uint8Array): string {
  let suma = bytes.length
  for (let i = 0; i < bytes.length; i += PASO) suma = ultimos29(suma + bytes[i]! * (i + 1))
  return `${bytes.length}_${ultimos29(suma + (bytes.at(-1) ?? 0) * 17)}`
}
