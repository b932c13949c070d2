const TROZO = 0x8000

/** As JSON can carry it. */
export function aBase64(bytes: Uint8Array): string {
  let texto = ''
  for (let i = 0; i < bytes.length; i += TROZO) texto += String.fromCharCode(...bytes.subarray(i, i + TROZO))
  return btoa(texto)
}

/** Nothing where the text is something else. */
export function deBase64(texto: string): Uint8Array<ArrayBuffer> | undefined {
  try {
    return Uint8Array.from(atob(texto), c => c.charCodeAt(0))
  } catch {
    return undefined
  }
}
