import { reaction } from 'mobx'
import { archivoBusqueda } from '#data/database/archivosBase'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { ventaDeRenglon } from '#data/database/indices'
import { leerTexto } from '#data/database/valores'
import { alCambiarTabla, type CambiosTabla } from '#data/sync/Cambios'
import { type BaseAbierta, ErrorBaseDanada, type EsquemaSqlite, type Sentencia } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    IndiceVentas: IndiceVentas
  }
}

const palabras = (tabla: string) =>
  `CREATE VIRTUAL TABLE ${tabla} USING fts5 (texto, content = '', contentless_delete = 1, detail = none,
     tokenize = 'unicode61 remove_diacritics 2')`

const crear = [
  palabras('textos'),
  palabras('notas'),
  'CREATE TABLE ventas (id INTEGER PRIMARY KEY AUTOINCREMENT, uuid TEXT NOT NULL UNIQUE)',
  'CREATE TABLE avance (tabla TEXT PRIMARY KEY, hasta TEXT NOT NULL) WITHOUT ROWID',
].map(sql => ({ sql }))

/** In a file of its own. */
const esquema: EsquemaSqlite = {
  version: 2,
  renovable: true,
  crear,
  pasos: { 2: [...['textos', 'ventas', 'avance'].map(tabla => ({ sql: `DROP TABLE ${tabla}` })), ...crear] },
}

const partes = (de: string, ...claves: string[]) =>
  claves.map(clave => `coalesce(${de} ->> '$.${clave}', '')`).join(" || ' ' || ")

const importe = (de: string) => `printf('%.2f', ${de} ->> '$.total')`

const deLineas = (...claves: string[]) =>
  `coalesce((SELECT group_concat(${partes('value', ...claves)}, ' ') FROM json_each(payloadJson, '$.items')), '')`

/** All that people remember of a sale: whom it was for, what it came to, and what was in it. Its notes stand apart. */
const TEXTOS = {
  venta_local: `SELECT localId clave, folio || ' ' || ${partes('payloadJson', 'nombreCliente', 'descripcion', 'folioCfdi', 'nombreUsuarioCreador')}
      || ' ' || ${importe('payloadJson')} || ' ' || ${deLineas('nombreArticulo', 'nombreArticuloCatalogo', 'sku', 'skuProveedor')} texto,
      trim(${partes('payloadJson', 'notas')} || ' ' || ${deLineas('notasInternas')}) notas
    FROM venta_local WHERE json_valid(payloadJson)`,
  sync_hecho: `SELECT id clave, ${partes('json', 'folio', 'nombre_cliente', 'nota', 'folio_cfdi')}
      || ' ' || ${importe('json')} || ' ' || coalesce((SELECT group_concat(${partes('json', 'nombre', 'sku_linea')}, ' ')
        FROM sync_hecho WHERE tabla = 'venta_detalle' AND ${ventaDeRenglon} = v.id), '') texto, '' notas
    FROM sync_hecho v WHERE tabla = 'ventas' AND borradoEn IS NULL AND json_valid(json)
      AND id NOT IN (SELECT localId FROM venta_local)`,
} as const
type Tabla = keyof typeof TEXTOS
const CLAVE: Record<Tabla, string> = { venta_local: 'localId', sync_hecho: 'id' }

interface Texto {
  clave: string
  texto: string
  notas: string
}

/** So many sales are read at a time: nobody who sells meanwhile notices. */
const LOTE = 500
const PAUSA_MS = 1500
const MAXIMO = 300
/** The first index of a large shop takes longer than anybody waits for an answer. */
const PACIENCIA_MS = 3000
const paciencia = () => new Promise<void>(seguir => setTimeout(seguir, PACIENCIA_MS))
/** Shop and index bear the same: one that came back from a backup has other sales. */
const MARCA = 'busqueda.ventas'

function noSePudo(traza: unknown) {
  const mensaje = 'No se pudo preparar la búsqueda de ventas.'
  buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Ventas', mensaje, traza })
}

const poner = ({ clave, texto, notas }: Texto): Sentencia[] => [
  { sql: 'DELETE FROM textos WHERE rowid = (SELECT id FROM ventas WHERE uuid = ?)', args: [clave] },
  { sql: 'DELETE FROM notas WHERE rowid = (SELECT id FROM ventas WHERE uuid = ?)', args: [clave] },
  { sql: 'DELETE FROM ventas WHERE uuid = ?', args: [clave] },
  { sql: 'INSERT INTO ventas (uuid) VALUES (?)', args: [clave] },
  { sql: 'INSERT INTO textos (rowid, texto) VALUES (last_insert_rowid(), ?)', args: [texto] },
  ...(notas
    ? [
        {
          sql: 'INSERT INTO notas (rowid, texto) SELECT id, ? FROM ventas WHERE uuid = ?',
          args: [notas, clave],
        },
      ]
    : []),
]

/** The words of a search as the index asks for them: each may be the beginning of one. */
export function consultaTexto(busqueda: string): string {
  const palabras = busqueda.replace(/(?<=\d),(?=\d{3})/g, '').match(/[\p{L}\p{N}]+/gu) ?? []
  const largas = palabras.filter(palabra => palabra.length > 1)
  return (largas.length ? largas : palabras).map(palabra => `"${palabra}"*`).join(' ')
}

/** Finds sales by every word in them, however many there are. It grows by itself, a little at a time. */
export class IndiceVentas {
  private base: Promise<BaseAbierta> | undefined
  private de: BaseAbierta | undefined
  private porPoner = new Map<Tabla, Set<string>>()
  private reloj: ReturnType<typeof setTimeout> | undefined
  private comienzo: ReturnType<typeof setTimeout> | undefined
  private completo: Promise<void> | undefined
  private trabajo: Promise<void> = Promise.resolve()
  private readonly soltar: (() => void)[]

  constructor() {
    this.soltar = [
      reaction(
        () => baseLocalAbierta(),
        base => this.cambiar(base),
        { fireImmediately: true },
      ),
      alCambiarTabla('venta_local', ({ guardadas }) =>
        this.anotar(
          'venta_local',
          guardadas.map(fila => fila.localId),
        ),
      ),
      alCambiarTabla('sync_hecho', cambios => this.anotar('sync_hecho', ventasTocadas(cambios))),
    ]
  }

  /** The newest sales with all these words, or with all of them in their notes. */
  async buscar(busqueda: string, { enNotas = false } = {}): Promise<string[]> {
    const consulta = consultaTexto(busqueda)
    const { de } = this
    if (!consulta || !de) return []
    // Who searches right after the start finds what was there before it.
    await Promise.race([this.empezar(de), paciencia()])
    await this.alDia()
    const tabla = enNotas ? 'notas' : 'textos'
    const sql = `SELECT uuid FROM ${tabla} JOIN ventas ON id = ${tabla}.rowid WHERE ${tabla} MATCH ?
       ORDER BY ${tabla}.rowid DESC LIMIT ${MAXIMO}`
    const filas = await this.enIndice(de, indice => indice.consultar<{ uuid: string }>(sql, [consulta]))
    return filas.map(({ uuid }) => uuid)
  }

  /** Ends when what was saved until now can be found. */
  async alDia(): Promise<void> {
    clearTimeout(this.reloj)
    this.reloj = undefined
    this.trabajo = this.trabajo.then(() => this.ponerAnotadas()).catch(noSePudo)
    await this.trabajo
  }

  alCerrar() {
    clearTimeout(this.reloj)
    for (const soltar of this.soltar) soltar()
    this.cambiar(undefined)
  }

  private cambiar(base: BaseAbierta | undefined) {
    const anterior = this.base
    this.de = base
    this.base = undefined
    this.porPoner.clear()
    void anterior?.then(abierta => abierta.cerrar()).catch(() => {})
    this.completo = undefined
    clearTimeout(this.comienzo)
    if (base) this.comienzo = setTimeout(() => void this.empezar(base), PAUSA_MS)
  }

  private empezar(de: BaseAbierta): Promise<void> {
    clearTimeout(this.comienzo)
    this.completo ??= this.completar(de)
    return this.completo
  }

  private abrir(de: BaseAbierta): Promise<BaseAbierta> {
    this.base ??= plataforma().bases.abrir(archivoBusqueda(de.archivo), esquema)
    return this.base
  }

  /** Where the index is damaged or gone, it is begun anew. */
  private async enIndice<T>(de: BaseAbierta, hacer: (indice: BaseAbierta) => Promise<T>): Promise<T> {
    const abierto = this.abrir(de)
    try {
      return await hacer(await abierto)
    } catch (error) {
      if (!(error instanceof ErrorBaseDanada) || de !== this.de) throw error
      // Of several that notice it one is enough.
      if (this.base === abierto) {
        this.vaciar(de, abierto)
        this.completo = undefined
      }
      await Promise.race([this.empezar(de), paciencia()])
      return hacer(await this.abrir(de))
    }
  }

  private vaciar(de: BaseAbierta, abierto: Promise<BaseAbierta>) {
    const { bases } = plataforma()
    const archivo = archivoBusqueda(de.archivo)
    this.base = abierto
      .then(indice => indice.cerrar())
      .catch(() => {})
      .then(() => bases.borrar(archivo))
      .then(() => bases.abrir(archivo, esquema))
  }

  private anotar(tabla: Tabla, uuids: readonly unknown[]) {
    if (!uuids.length) return
    const pendientes = this.porPoner.get(tabla) ?? new Set()
    this.porPoner.set(tabla, pendientes)
    for (const uuid of uuids) pendientes.add(leerTexto(uuid))
    this.reloj ??= setTimeout(() => void this.alDia(), PAUSA_MS)
  }

  private async ponerAnotadas() {
    const { de } = this
    if (!de) return
    for (const [tabla, uuids] of this.porPoner) {
      this.porPoner.delete(tabla)
      const textos = await de.consultar<Texto>(
        `${TEXTOS[tabla]} AND ${CLAVE[tabla]} IN (SELECT value FROM json_each(?))`,
        [JSON.stringify([...uuids])],
      )
      if (textos.length && de === this.de)
        await this.enIndice(de, indice => indice.transaccion(textos.flatMap(poner)))
    }
  }

  /** Takes in what there was before it, oldest first, and goes on where it was interrupted. */
  private async completar(de: BaseAbierta) {
    try {
      await this.reconocer(de)
      for (const tabla of Object.keys(TEXTOS) as Tabla[])
        for (let hasta = (await this.leerAvance(de, tabla)) ?? ''; ; ) {
          const textos = await de.consultar<Texto>(
            `${TEXTOS[tabla]} AND ${CLAVE[tabla]} > ? ORDER BY ${CLAVE[tabla]} LIMIT ${LOTE}`,
            [hasta],
          )
          if (!textos.length || de !== this.de) break
          hasta = textos.at(-1)!.clave
          await this.enIndice(de, indice =>
            indice.transaccion([...textos.flatMap(poner), avance(tabla, hasta)]),
          )
          await ceder()
        }
    } catch (traza) {
      if (de === this.de) noSePudo(traza)
    }
  }

  private async leerAvance(de: BaseAbierta, tabla: string): Promise<string | undefined> {
    const sql = 'SELECT hasta FROM avance WHERE tabla = ?'
    const [fila] = await this.enIndice(de, indice => indice.consultar<{ hasta: string }>(sql, [tabla]))
    return fila?.hasta
  }

  /** An index of other sales than these is emptied. */
  private async reconocer(de: BaseAbierta) {
    const sql = 'SELECT valor FROM sync_estado WHERE clave = ?'
    const [fila] = await de.consultar<{ valor: string }>(sql, [MARCA])
    if (fila && fila.valor === (await this.leerAvance(de, MARCA))) return
    const marca = nuevoUuid()
    this.vaciar(de, this.abrir(de))
    await (await this.abrir(de)).transaccion([avance(MARCA, marca)])
    await de.ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [MARCA, marca])
  }
}

const avance = (tabla: string, hasta: string): Sentencia => ({
  sql: 'INSERT OR REPLACE INTO avance (tabla, hasta) VALUES (?, ?)',
  args: [tabla, hasta],
})

/** A line may come before or after its sale. */
const ventasTocadas = ({ guardadas }: CambiosTabla): unknown[] =>
  guardadas.flatMap(({ tabla, id, json }) => {
    if (tabla === 'ventas') return [id]
    if (tabla !== 'venta_detalle') return []
    return /"id_venta":\s*"([^"]+)"/.exec(leerTexto(json))?.[1] ?? []
  })

export const obtenerIndiceVentas = (): IndiceVentas => obtener('IndiceVentas', () => new IndiceVentas())
