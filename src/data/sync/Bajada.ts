import { ErrorApi } from '#data/cloud/errores'
import { uuidONulo } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerTexto } from '#data/database/valores'
import { cuentaEnLibro } from '#data/ledger/asientosDeFilas'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { type Cambios, releerTablas } from './Cambios'
import { avanzo, CURSOR, claveCursor, quedaMas } from './cursores'
import { CONFIGURACION, recibirDobladas } from './door/entradasDobladas'
import { alVenir } from './door/formasNube'
import { conLoDeAqui, esResto, filasDeResto, unirRestos } from './door/restos'
import { type CambioFila, claveDeFila } from './filasPendientes'
import { finalesDeshechos, reponerFinales } from './finales'
import { hayAlguien } from './hayAlguien'
import type { CursorTabla, NubeSync, PaginaCambios } from './NubeSync'
import { guardarDeNube } from './operaciones'
import { escribirFilas, leerPreparadas, prepararReceptores, type Receptores, receptorDe } from './Receptor'
import { nadaPasaria } from './Subida'
import { tablasDeSync } from './tablas'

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
/** With so many tables that can't be told, it is more than those. */
const FALLAS_SUELTAS = 3

/** The columns that are the cloud's own business. */
const SOBRAN = ['id_tenant', 'version', 'version_fila', 'id_dispositivo_origen']

function leerFila(tabla: string, { id, ...campos }: Record<string, unknown>): CambioFila | [] {
  const clave = uuidONulo(id) ?? leerTexto(id).trim()
  for (const columna of SOBRAN) delete campos[columna]
  return clave ? { tabla, id: clave, campos } : []
}

/** Brings what changed in the cloud since the last time, table by table. Each page is saved together with how far it goes. */
export class Bajada {
  /** Rows that came. */
  filas = 0
  private cursores = new Map<string, CursorTabla>()
  /** The tables that were written to. */
  private tocadas = new Set<string>()
  private fallas: unknown[] = []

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
    if (this.fallas.length) throw this.fallas[0]
    return this
  }

  private async bajarTablas(tablas: readonly string[]) {
    const quedan = [...tablas]
    const trabajar = async () => {
      for (let tabla = quedan.shift(); tabla && !this.rendida; tabla = quedan.shift())
        await this.bajarTabla(tabla).catch(error => void this.fallas.push(error))
    }
    // It ends when nobody is at work any more: two passes at once would do everything twice.
    await Promise.all(Array.from({ length: A_LA_VEZ }, trabajar))
  }

  /** A table that the cloud can't tell keeps no sale from coming; where it is the cloud itself, or this device, nothing else would come. */
  private get rendida(): boolean {
    const deLaTabla = (error: unknown) => error instanceof ErrorApi && !nadaPasaria(error)
    return this.fallas.length >= FALLAS_SUELTAS || !this.fallas.every(deLaTabla)
  }

  private async bajarTabla(tabla: string) {
    const { nube, seguir } = this.opciones
    const nueva = !this.cursores.has(tabla)
    let cursor = this.cursores.get(tabla)
    let hubo = false
    let suyas = 0
    let aLaVista = 1
    const releer = () =>
      releerTablas(new Set([...this.tocadas, ...(cuentaEnLibro(tabla) ? ['libro_sumas'] : [])]))
    let pedida = nube.bajar(tabla, cursor, FILAS_POR_PAGINA)
    try {
      for (let paginas = 0; ; paginas++) {
        const pagina = await pedida
        const hayMas = quedaMas(pagina, cursor) && ((await seguir?.()) ?? true)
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
    if (!filas.length && cursor && !avanzo(siguiente, cursor)) return
    const { base, receptores = {} } = this.opciones
    const valor = JSON.stringify(siguiente)
    const leidas = filas.flatMap(fila => leerFila(tabla, fila)).flatMap(alVenir)
    // An entry of the configuration may speak of rows of any table.
    await prepararReceptores(receptores, tabla === CONFIGURACION ? Object.keys(receptores) : [tabla])
    const deshechos = new Map<string, CambioFila>()
    const completar = async (venidas: readonly CambioFila[]) => {
      const deAqui = await leerPreparadas(base, venidas, receptores)
      for (const fila of await finalesDeshechos(base, venidas, deAqui)) deshechos.set(claveDeFila(fila), fila)
      return venidas.flatMap((fila, i) => {
        const final = deshechos.get(claveDeFila(fila))
        const firme = final ? { ...fila, campos: { ...fila.campos, ...final.campos } } : fila
        return conLoDeAqui(firme, deAqui[i])
      })
    }
    let desde = 0
    do {
      const hasta = desde + (hayAlguien() ? FILAS_POR_PARTE : FILAS_POR_PAGINA)
      let anotar: (tx: Cambios) => void = () => {}
      const juntar = async (suyas: readonly CambioFila[]) => {
        if (tabla !== CONFIGURACION) return unirRestos(base, suyas)
        const entradas = await recibirDobladas(base, suyas)
        anotar = entradas.anotar
        return entradas.filas.flatMap(entrada => (esResto(entrada) ? filasDeResto(entrada) : entrada))
      }
      await guardarDeNube(
        leidas.slice(desde, hasta),
        (tx, actuales) => {
          escribirFilas(tx, actuales, receptores)
          anotar(tx)
          for (const fila of actuales) this.tocadas.add(this.tablaLocal(fila.tabla))
          if (hasta >= leidas.length) tx.guardar('sync_estado', { clave: claveCursor(tabla), valor })
        },
        { base, callado, juntar, completar },
      )
      desde = hasta
    } while (desde < leidas.length)
    await reponerFinales(base, [...deshechos.values()])
    this.filas += filas.length
  }
}
