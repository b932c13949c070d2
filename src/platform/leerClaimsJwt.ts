/** What a token says of itself. Nothing here trusts it: the server checks its signature. */
export function leerClaimsJwt(token: string): Record<string, unknown> | undefined {
  const carga = token.split('.')[1]
  if (carga === undefined) return undefined
  try {
    const texto = atob(
      carga
        .replaceAll('-', '+')
        .replaceAll('_', '/')
        .padEnd(Math.ceil(carga.length / 4) * 4, '='),
    )
    const bytes = Uint8Array.from(texto, c => c.charCodeAt(0))
    const json: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes))
    return json && typeof json === 'object' && !Array.isArray(json)
      ? (json as Record<string, unknown>)
      : undefined
  } catch {
    return undefined
  }
}
