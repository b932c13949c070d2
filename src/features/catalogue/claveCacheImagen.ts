const hexadecimal = (numero: number) => numero.toString(16)

/** FNV-1a over the text's UTF-16 units. */
function fnv(texto: string, inicio: number): string {
  let h = inicio
  for (let i = 0; i < texto.length; i++) h = Math.imul(h ^ texto.charCodeAt(i), 16777619)
  return hexadecimal(h >>> 0).padStart(8, '0')
}

/** The name under which this device keeps the picture of an address. */
export const claveCacheImagen = (url: string): string =>
  fnv(url, 2166136261) + fnv(url, 84696351) + hexadecimal(url.length)
