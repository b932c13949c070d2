/** Where the login server says that the data of a business live; empty unless it is a sound address: tokens go nowhere but over https. */
export function direccionNegocio(texto: string): string {
  const url = texto.trim()
  return URL.canParse(url) && new URL(url).protocol === 'https:' ? url.replace(/\/$/, '') : ''
}
