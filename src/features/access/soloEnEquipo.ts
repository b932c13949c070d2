import { leerUsuariosLocales } from '#data/session/UsuariosLocales'
import { ticketsPorCobrar } from '#features/pos/borradores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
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

/** Neither its cloud nor a backup has what nobody has charged yet, nor those who come in by a PIN of this device. */
export async function queSeBorra(): Promise<string[]> {
  const tickets = ticketsPorCobrar()
  const vendedores = buscarOpcional('EstadoAcceso')?.cuentaLigada ? await leerUsuariosLocales() : []
  return [
    tickets > 0 &&
      `Lo que está sin cobrar en la caja se borra (${contar(tickets, ['ticket', 'tickets'])}): cóbralo o déjalo en espera antes`,
    vendedores.length > 0 &&
      'Los vendedores con PIN de este equipo se borran: al volver hay que darlos de alta otra vez',
  ].filter(aviso => aviso !== false)
}
