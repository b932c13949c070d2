type Json = Record<string, unknown>

/** What differs between two objects, for `json_patch` and for rows of the cloud; what the new one lacks is null. */
export function diferencias(antes: Json, ahora: Json): Json {
  const claves = new Set([...Object.keys(antes), ...Object.keys(ahora)])
  const distintas = [...claves].filter(clave => JSON.stringify(antes[clave]) !== JSON.stringify(ahora[clave]))
  return Object.fromEntries(distintas.map(clave => [clave, ahora[clave] ?? null]))
}
