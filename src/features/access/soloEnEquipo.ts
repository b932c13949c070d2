import type { BaseAbierta } from '#platform/BaseSqlite'
import { contar, type NombreRegistros } from '#ui/lists/NombreRegistros'

/** What no cloud has: it lives on this device and in its backups. */
const SOLO_AQUI: readonly [NombreRegistros, desde: string][] = [
  [['ahorro', 'ahorros'], "registros_locales WHERE tipo = 'ahorro'"],
  [
    ['conteo abierto', 'conteos abiertos'],
    "registros_locales WHERE tipo = 'conteo' AND json ->> '$.estado' = 'ABIERTO'",
  ],
  [['foto', 'fotos'], "registros_locales WHERE tipo = 'adjunto' AND json ->> '$.soloAqui' = 1"],
  // Early versions told nobody else of them; one that has been shared bears its version.
  [
    ['venta en espera', 'ventas en espera'],
    `venta_local WHERE tipoDocumento = 'COTIZACION' AND payloadJson ->> '$.estadoDocumento' = 'ABIERTA'
       AND payloadJson ->> '$.descripcion' LIKE 'EN_ESPERA%'
       AND payloadJson ->> '$.edicion' IS NULL`,
  ],
]

/** "2 ahorros, 1 venta en espera"; empty where there is nothing of the kind. */
export async function nombrarSoloEnEquipo(base: BaseAbierta): Promise<string> {
  const cuentas = SOLO_AQUI.map(([, desde], i) => `(SELECT COUNT(*) FROM ${desde}) n${i}`)
  const [fila = {}] = await base.consultar<Record<string, number>>(`SELECT ${cuentas}`)
  return SOLO_AQUI.flatMap(([nombre], i) => (fila[`n${i}`] ? contar(fila[`n${i}`]!, nombre) : [])).join(', ')
}
