/** The address of a product's page, as people paste it; nothing when it is none. */
export function limpiarUrlWeb(texto: string): string | undefined {
  const limpio = texto.replace(/\s+/g, '')
  if (!limpio) return undefined
  const completo = /^[a-z][a-z\d+.-]*:/i.test(limpio) ? limpio : `https://${limpio.replace(/^\/+/, '')}`
  if (!URL.canParse(completo)) return undefined
  const { protocol, hostname } = new URL(completo)
  return /^https?:$/.test(protocol) && hostname.includes('.') ? completo.slice(0, 700) : undefined
}
