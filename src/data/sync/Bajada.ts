import { uuidONulo } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerTexto, textoONulo } from '#data/database/valores'
import { cuentaEnLibro } from '#data/ledger/asientosDeFilas'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { type Cambios, releerTablas } from './Cambios'
import { CURSOR, claveCursor } from './cursores'
import type { CambioFila } from './filasPendientes'
import { hayAlguien } from './hayAlguien'
import type { CursorTabla, NubeSync, PaginaCambios } from './NubeSync'
import { guardarDeNube } from './operaciones'
import { tablasDeSync } from './tablas'

/** Takes in rows of a table that this device also keeps in one of its own. `preparar` runs before the first ones come. */
export interface Receptor {
  preparar?(): Promise<unknown>
  recibir(tx: Cambios, filas: readonly CambioFila[]): void
  /** The whole row as the cloud would have it, for who brings only a part of it. */
  fila?(id: string): CambioFila['campos'] | undefined
  /** Runs when all that came together is here; `releer` asks once more what the cloud has in this table. */
  terminar?(releer: () => Promise<unknown>): Promise<unknown>
  /** The table that lists follow. */
  tabla: string
}

/** Several areas that take in rows of one table. */
export const juntarReceptores = (...receptores: readonly [Receptor, ...Receptor[]]): Receptor => ({
  tabla: receptores[0].tabla,
  preparar: () => Promise.all(receptores.map(receptor => receptor.preparar?.())),
  recibir(tx, filas) {
    for (const receptor of receptores) receptor.recibir(tx, filas)
  },
})

export type Receptores = Readonly<Record<string, Receptor>>

export const receptorDe = (receptores: Receptores, tabla: string): Receptor | undefined =>
  Object.hasOwn(receptores, tabla) ? receptores[tabla] : undefined

export async function terminarRecepcion(
  receptores: Receptores,
  releer: (tabla: string) => Promise<unknown> = async () => {},
): Promise<void> {
  for (const [tabla, receptor] of Object.entries(receptores)) await receptor.terminar?.(() => releer(tabla))
}

interface OpcionesBajada {
  base: BaseAbierta
  nube: NubeSync
  receptores?: Receptores
  /** Rows of all tables until now, and of the one that is being read, which may be here whole. */
  avanzar?: (filas: number, tabla: string, suyas: number, completa: boolean) => void
  seguir?: () => Promise<boolean>
}

const FILAS_POR_PAGINA = 500
/** A sale that is to be saved meanwhile waits for a part, not for the whole page. */
const FILAS_POR_PARTE = 100
/** With these a new till can sell: they come before anything that was sold. */
const PARA_VENDER = [
  'productos',
  'configuracion',
  'sucursales',
  'departamentos',
  'producto_variantes',
  'clientes',
  'kits',
  'grupos_etiquetas',
  'etiquetas',
  'producto_etiquetas',
]
/** Lists show what has come of these after 1, 4, 16 pages …: they are read anew each time. */
const PAGINAS_A_LA_VISTA = 4
/** So many at once: a shop far from its cloud waits for few answers, and its till for none. */
const A_LA_VEZ = 6

/** The columns that are the cloud's own business. */
const SOBRAN = ['id_tenant', 'version']

function leerFila(tabla: string, { id, ...campos }: Record<string, unknown>): CambioFila | [] {
  const clave = uuidONulo(id) ?? leerTexto(id).trim()
  for (const columna of SOBRAN) delete campos[columna]
  return clave ? { tabla, id: clave, campos } : []
}

/** Rows as the cloud has them. One that was deleted stays, marked: this device may have a copy of its own. */
export function guardarEspejo(tx: Cambios, filas: readonly CambioFila[]) {
  const updatedAt = isoLocal()
  for (const { tabla, id, campos } of filas)
    tx.guardar('sync_hecho', {
      tabla,
      id,
      updatedAt,
      json: JSON.stringify({ ...campos, id }),
      idSucursal: textoONulo(campos.id_sucursal),
      borradoEn: textoONulo(campos.borrado_en),
    })
}

/** Rows of any tables, each to where this device keeps it. */
export function escribirFilas(tx: Cambios, filas: readonly CambioFila[], receptores: Receptores): void {
  const porTabla = new Map<string, CambioFila[]>()
  for (const fila of filas) porTabla.set(fila.tabla, [...(porTabla.get(fila.tabla) ?? []), fila])
  for (const [tabla, suyas] of porTabla) {
    const receptor = receptorDe(receptores, tabla)
    if (receptor) receptor.recibir(tx, suyas)
    else guardarEspejo(tx, suyas)
  }
}

/** Brings what changed in the cloud since the last time, table by table. Each page is saved together with how far it goes. */
export class Bajada {
  /** Rows that came. */
  filas = 0
  private cursores = new Map<string, CursorTabla>()

  constructor(private opciones: OpcionesBajada) {}

  async correr(tablas: readonly string[] = tablasDeSync): Promise<this> {
    const filas = await this.opciones.base.consultar<{ clave: string; valor: string }>(
      `SELECT clave, valor FROM sync_estado WHERE clave LIKE '${CURSOR}%'`,
    )
    for (const { clave, valor } of filas) {
      const cursor = leerDocumento<CursorTabla & Record<string, unknown>>('sync_estado', clave, valor)
      if (cursor) this.cursores.set(clave.slice(CURSOR.length), cursor)
    }
    const esNueva = tablas.includes('productos') && !this.cursores.has('productos')
    const primero = esNueva ? PARA_VENDER.filter(tabla => tablas.includes(tabla)) : []
    await this.bajarTablas(primero)
    await this.bajarTablas(tablas.filter(tabla => !primero.includes(tabla)))
    return this
  }

  private async bajarTablas(tablas: readonly string[]) {
    const quedan = [...tablas]
    let falla: { error: unknown } | undefined
    const trabajar = async () => {
      for (let tabla = quedan.shift(); tabla && !falla; tabla = quedan.shift()) await this.bajarTabla(tabla)
    }
    const anotar = (error: unknown) => {
      falla ??= { error }
    }
    // It ends when nobody is at work any more: two passes at once would do everything twice.
    await Promise.all(Array.from({ length: A_LA_VEZ }, () => trabajar().catch(anotar)))
    if (falla) throw (falla as { error: unknown }).error
  }

  private async bajarTabla(tabla: string) {
    const { nube, seguir } = this.opciones
    const nueva = !this.cursores.has(tabla)
    let cursor = this.cursores.get(tabla)
    let hubo = false
    let suyas = 0
    let aLaVista = 1
    const releer = () =>
      releerTablas(new Set([this.tablaLocal(tabla), ...(cuentaEnLibro(tabla) ? ['libro_sumas'] : [])]))
    let pedida = nube.bajar(tabla, cursor, FILAS_POR_PAGINA)
    try {
      for (let paginas = 0; ; paginas++) {
        const pagina = await pedida
        const hayMas = !pagina.completo && pagina.filas.length > 0 && ((await seguir?.()) ?? true)
        // The next page is on its way while this one is written.
        if (hayMas) pedida = nube.bajar(tabla, pagina.siguiente, FILAS_POR_PAGINA)
        pedida.catch(() => {})
        // Where much comes, lists needn't follow every page.
        const callado = !pagina.completo && (nueva || paginas > 2)
        hubo ||= callado
        await this.guardar(tabla, pagina, cursor, callado)
        cursor = pagina.siguiente
        suyas += pagina.filas.length
        this.opciones.avanzar?.(this.filas, tabla, suyas, !hayMas)
        if (!hayMas) return
        if (callado && paginas + 1 === aLaVista && PARA_VENDER.includes(tabla)) {
          aLaVista *= PAGINAS_A_LA_VISTA
          releer()
        }
        await ceder()
      }
    } finally {
      if (hubo) releer()
    }
  }

  private tablaLocal = (tabla: string) =>
    receptorDe(this.opciones.receptores ?? {}, tabla)?.tabla ?? 'sync_hecho'

  private async guardar(
    tabla: string,
    { filas, siguiente }: PaginaCambios,
    cursor: CursorTabla | undefined,
    callado: boolean,
  ) {
    if (!filas.length && cursor) return
    const { base, receptores = {} } = this.opciones
    await receptorDe(receptores, tabla)?.preparar?.()
    const valor = JSON.stringify(siguiente)
    const leidas = filas.flatMap(fila => leerFila(tabla, fila))
    let desde = 0
    do {
      const hasta = desde + (hayAlguien() ? FILAS_POR_PARTE : FILAS_POR_PAGINA)
      await guardarDeNube(
        leidas.slice(desde, hasta),
        (tx, actuales) => {
          escribirFilas(tx, actuales, receptores)
          if (hasta >= leidas.length) tx.guardar('sync_estado', { clave: claveCursor(tabla), valor })
        },
        { base, callado },
      )
      desde = hasta
    } while (desde < leidas.length)
    this.filas += filas.length
  }
}
