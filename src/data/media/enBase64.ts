const TROZO = 0x8000

/** As JSON can carry it. */
export function enBase64(bytes: Uint8Array): string {
  let texto = ''
  for (let i = 0; i < bytes.length; i += TROZO) texto += String.fromCharCode(...bytes.subarray(i, i + TROZO))
  return btoa(texto)
}
