import { CON_CARGA } from '#data/database/empacado'
import { leerEstado } from '#data/database/estadoSync'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { leerEntrada } from '#data/records/leerEntrada'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { crearTurno } from '#platform/crearTurno'
import type { Cambios } from '../Cambios'
import { leerCursor, quedaMas } from '../cursores'
import { EDICION, mismo } from '../disputas'
import type { CargaOperacion } from '../EntradaOutbox'
import { type CambioFila, claveDeFila } from '../filasPendientes'
import type { CursorTabla, NubeSync, PaginaCambios, ResultadoFila } from '../NubeSync'
import { guardarDeNube, guardarEnEquipo } from '../operaciones'
import { leerDeAqui, type Receptores } from '../Receptor'
import { leerFilas } from '../subirTodo'
import { tablasDeSync } from '../tablas'
import { columnasNube, seConoce } from './columnasNube'
import { anotarDudas, contarDudas, leerDudas, olvidarDudas } from './enDuda'
import {
  CONFIGURACION,
  doblar,
  estaVacio,
  guardarDobladas,
  leerDobladas,
  leerIncompletas,
  olvidarIncompletas,
  recibirDobladas,
} from './entradasDobladas'
import { alIr } from './formasNube'
import { entradasDeRestos, filasDeResto, soloResto } from './restos'

/** What was learned of the cloud of this business. */
interface Sabido {
  /** Tables that don't keep a column which nobody named to us. */
  partidas: ReadonlySet<string>
  /** Columns that nobody named, and that the cloud has all the same: "ventas usuario". */
  vuelven: ReadonlySet<string>
  /** Tables of which rows got there without their rest. */
  faltan: readonly string[]
  /** The same tables once the rows here are told: the queue may know more of them. */
  enCola: readonly string[]
}

const CLAVE = 'nube.columnas'
const NO_CABE = 'datos_invalidos'
const FILAS_POR_PAGINA = 500
/** So many new rows of a table wait to be seen again, and are told at once should it have lost them; `completar` finds all others here. */
const EN_DUDA = 500
/** A shop may close for a weekend before all of it is told. */
const MS_RECIENTES = 3 * 86_400_000
/** Where people are is told once and soon forgotten. What a product has beside its row has an entry of its own. */
const ENTERAS = ['ubicaciones_usuario', 'productos']

const CERRADAS = tablasDeSync.filter(tabla => columnasNube[tabla]?.cerrada && !ENTERAS.includes(tabla))

/** The columns that nobody named. */
const sinNombre = ({ tabla, campos }: CambioFila): string[] =>
  Object.keys(campos).filter(columna => !seConoce(tabla, columna))

/** Those that have something in them, with their table. */
const llenas = (fila: CambioFila): string[] =>
  sinNombre(fila).flatMap(columna => (estaVacio(fila.campos[columna]) ? [] : `${fila.tabla} ${columna}`))

/** A cloud that takes no more of a column may go on telling what it had in it. */
const sigueComoAntes = ({ campos, antes }: CambioFila, venida: Record<string, unknown>, columna: string) =>
  antes !== undefined &&
  columna in antes &&
  !mismo(antes[columna], campos[columna]) &&
  mismo(venida[columna], antes[columna])

/**
 * Of what was told, in its order, what isn't here any more: the cloud has none of it, or tells what had stood there before. What others
 * have written since holds. `repuestas` are rows of which something was found missing before.
 */
function loPerdido(
  dichas: readonly CambioFila[],
  deAqui: readonly (CambioFila['campos'] | undefined)[],
  repuestas: Map<string, CambioFila['campos']>,
): CambioFila[] {
  const ahora = new Map(
    dichas.map((fila, i) => [claveDeFila(fila), { ...deAqui[i], ...repuestas.get(claveDeFila(fila)) }]),
  )
  return dichas.flatMap(fila => {
    const { campos, antes = {} } = fila
    const hay = ahora.get(claveDeFila(fila))!
    const sigue = (columna: string) =>
      columna in antes ? mismo(hay[columna], antes[columna]) : !(columna in hay)
    // The columns of a version hold together.
    const suyas = Object.entries(campos).filter(([columna]) => sigue(EDICION in antes ? EDICION : columna))
    if (suyas.length) repuestas.set(claveDeFila(fila), Object.assign(hay, Object.fromEntries(suyas)))
    return suyas.length ? { ...fila, campos: Object.fromEntries(suyas) } : []
  })
}

function leerSabido(texto: string | undefined): Sabido {
  const sabido = leerObjeto(leerJson(texto))
  const textos = (valor: unknown) => leerLista(valor).map(leerTexto)
  return {
    partidas: new Set(textos(sabido.partidas)),
    vuelven: new Set(textos(sabido.vuelven)),
    faltan: texto ? textos(sabido.faltan) : CERRADAS,
    enCola: textos(sabido.enCola),
  }
}

/**
 * Rows of this program are longer than the tables of the cloud are known to be, and nobody can say whether it keeps, drops or
 * refuses what it doesn't know. So a row is split on its way there: what its table has stays, all else goes along in an entry
 * beside it (`restos.ts`). Tables that may have more than we were told get whole rows first; once one is refused, or comes back
 * without a column, their rows are split, too. `Bajada` joins them again.
 */
export class PuertaNube implements NubeSync {
  private readonly enTurno = crearTurno()
  /** How far entries were read ahead of `Bajada`, which comes for what they tell. */
  private leidas: CursorTabla | undefined
  /** Columns of which some row that filled them waits to be seen again. */
  private readonly conMuestra = new Set<string>()
  /** Tables to which columns went of which it isn't known yet whether they come back. */
  private readonly sinSaber = new Set<string>()

  private constructor(
    private readonly base: BaseAbierta,
    private readonly nube: NubeSync,
    private sabido: Sabido,
    /** By table, of how many rows it isn't known whether they were kept whole. */
    private readonly dudas: Map<string, number>,
  ) {}

  static async abrir(base: BaseAbierta, nube: NubeSync): Promise<PuertaNube> {
    const sabido = await leerEstado(base, CLAVE)
    const puerta = new PuertaNube(base, nube, leerSabido(sabido), await contarDudas(base))
    if (!sabido) {
      await puerta.anotar({})
      // What was refused for being too long gets through now.
      await base.ejecutar(
        `UPDATE outbox SET estado = 'pendiente', intentos = 0, siguienteIntentoEn = NULL
         WHERE estado IN ('conflicto', 'error') AND error LIKE '%(${NO_CABE})%'`,
      )
    }
    return puerta
  }

  /** Tables of which it isn't known yet whether they have kept what was sent. */
  get enDuda(): string[] {
    return [...this.sinSaber]
  }

  /** A part of what is in these tables lies in entries of the configuration. */
  conEntradas = (tablas: readonly string[]): string[] => [
    ...new Set(tablas.flatMap(tabla => (this.seParte({ tabla }) ? [CONFIGURACION, tabla] : tabla))),
  ]

  async subir(nuestras: readonly CambioFila[]): Promise<ResultadoFila[]> {
    if (!nuestras.length) return []
    const filas = nuestras.map(alIr)
    // On the way it may come out what others know of these tables: this is how the rows went.
    const enteras = new Set(filas.filter(fila => !this.seParte(fila)))
    const conMas = new Set(filas.filter(fila => fila.tabla !== CONFIGURACION && this.vaLarga(fila)))
    const respuestas = await this.enviar(filas, this.seParte)
    const noCaben = filas.flatMap((fila, i) => {
      const { estado, codigo = NO_CABE } = respuestas[i]!
      return estado === 'rechazado' && codigo === NO_CABE && conMas.has(fila) ? i : []
    })
    if (noCaben.length) {
      const largas = noCaben.map(i => filas[i]!)
      const { vuelven } = this.sabido
      const partidas = new Set(this.sabido.partidas)
      // It may have kept them until yesterday.
      const deEstas = (columna: string) => largas.some(({ tabla }) => columna.startsWith(`${tabla} `))
      this.sabido = { ...this.sabido, vuelven: new Set([...vuelven].filter(una => !deEstas(una))) }
      for (const [n, respuesta] of (await this.enviar(largas, () => true)).entries()) {
        respuestas[noCaben[n]!] = respuesta
        enteras.delete(largas[n]!)
        if (respuesta.estado !== 'rechazado') partidas.add(largas[n]!.tabla)
      }
      if (partidas.size > this.sabido.partidas.size) await this.anotar({ partidas })
      else this.sabido = { ...this.sabido, vuelven }
    }
    // Where the answer got lost, nobody can say what the cloud has: they go there once more.
    await this.dudarDe(filas.filter((fila, i) => enteras.has(fila) && respuestas[i]!.estado !== 'rechazado'))
    return respuestas
  }

  /** What comes shows whether the cloud has kept what it got. */
  async bajar(tabla: string, cursor: CursorTabla | undefined, limite: number): Promise<PaginaCambios> {
    const pagina = await this.nube.bajar(tabla, cursor, limite)
    if (tabla === CONFIGURACION) await this.aprender(pagina.filas)
    await this.probar(tabla, pagina.filas)
    return pagina
  }

  /** Tells what older rows have beside their columns: the cloud dropped it, or never got it. */
  async completar(receptores: Receptores, seguir: () => Promise<boolean>): Promise<void> {
    const incompletas = await leerIncompletas(this.base)
    if (incompletas.length) {
      await this.mandar([], incompletas)
      await guardarEnEquipo(tx => olvidarIncompletas(tx, incompletas), this.base)
    }
    for (const tabla of this.sabido.faltan) {
      let desde = ''
      for (;;) {
        const { filas, ultima } = await leerFilas({ base: this.base, receptores }, tabla, desde)
        if (!ultima) break
        const entradas = await this.entradasDe(filas.filter(this.seParte).map(alIr), { soloFaltan: true })
        if (entradas.size) await this.mandar([], [...new Set(entradas.values())])
        if (!(await seguir())) return
        desde = ultima
      }
      const { faltan, enCola } = this.sabido
      await this.anotar({ faltan: faltan.filter(otra => otra !== tabla), enCola: [...enCola, tabla] })
    }
    const { enCola } = this.sabido
    if (!enCola.length) return
    await this.contarSubidas(enCola, receptores)
    await this.anotar({ enCola: this.sabido.enCola.filter(tabla => !enCola.includes(tabla)) })
  }

  /** Of what went up last the cloud may have given back less than it got, before anybody knew: the queue still has it whole. */
  private async contarSubidas(tablas: readonly string[], receptores: Receptores) {
    const desde = isoLocal(new Date(Date.now() - MS_RECIENTES))
    const repuestas = new Map<string, CambioFila['campos']>()
    for (let ultima = 0; ; ) {
      const entradas = await this.base.consultar<{ id: number; payloadJson: string }>(
        `SELECT ${CON_CARGA} FROM outbox
         WHERE id > ? AND estado = 'hecho' AND entityType = 'sync_op' AND updatedAt > ? ORDER BY id LIMIT ?`,
        [ultima, desde, FILAS_POR_PAGINA],
      )
      if (!entradas.length) return
      ultima = entradas.at(-1)!.id
      const dichas = entradas
        .flatMap(
          ({ id, payloadJson }) => leerDocumento<CargaOperacion>('outbox', id, payloadJson)?.filas ?? [],
        )
        .filter(({ tabla }) => tablas.includes(tabla))
      const deAqui = await leerDeAqui(this.base, dichas, receptores)
      const perdidas = loPerdido(dichas, deAqui, repuestas).map(alIr)
      const restos = new Set((await this.entradasDe(perdidas, { soloFaltan: true })).values())
      if (restos.size) await this.mandar([], [...restos])
    }
  }

  /** What settles something for the shop must be there at once, and once it was said nobody may say it again: it is never tried whole. */
  private seParte = ({ tabla }: Pick<CambioFila, 'tabla'>): boolean =>
    tabla === CONFIGURACION ||
    (!ENTERAS.includes(tabla) && (columnasNube[tabla]?.cerrada || this.sabido.partidas.has(tabla)))

  private vuelve = (tabla: string, columna: string): boolean => this.sabido.vuelven.has(`${tabla} ${columna}`)

  /** Some column that nobody named went with the row itself. */
  private vaLarga = (fila: CambioFila): boolean =>
    sinNombre(fila).some(columna => !this.seParte(fila) || this.vuelve(fila.tabla, columna))

  /** What the table has all the same goes both ways: another till, which doesn't know it yet, may have told it beside the row. */
  private partir(fila: CambioFila) {
    const sobran = new Set(sinNombre(fila))
    const columnas = Object.entries(fila.campos)
    const caben = columnas.filter(([columna]) => !sobran.has(columna) || this.vuelve(fila.tabla, columna))
    const resto = Object.fromEntries(columnas.filter(([columna]) => sobran.has(columna)))
    // Where the table has none of them, the row still has to be there. One of which the cloud has told is there, or was deleted since.
    const faltaAlla = fila.nueva && (!fila.antes || !columnasNube[fila.tabla]?.columnas.size)
    const campos = !caben.length && faltaAlla ? { borrado_en: null } : Object.fromEntries(caben)
    return { fila, resto, corta: { ...fila, campos } }
  }

  /** The entry that must go along with each row; several rows of a document have one. */
  private async entradasDe(
    filas: readonly CambioFila[],
    opciones?: { soloFaltan: boolean },
  ): Promise<Map<CambioFila, CambioFila>> {
    const partidas = filas.map(fila => this.partir(fila))
    const entradas = await entradasDeRestos(this.base, partidas, opciones)
    return new Map(filas.flatMap((fila, i) => (entradas[i] ? [[fila, entradas[i]] as const] : [])))
  }

  /** Sends rows, and entries that must go along; the answers are in this order. What was folded and taken is kept for the next change. */
  private async mandar(
    filas: readonly CambioFila[],
    entradas: readonly CambioFila[],
  ): Promise<ResultadoFila[]> {
    const todas = [...filas, ...entradas]
    const plegables = todas.filter(fila => fila.tabla === CONFIGURACION)
    const ids = plegables.map(({ id }) => id)
    let dobladas = await leerDobladas(this.base, ids)
    if (dobladas.size) {
      // They go whole: what others wrote into them since would be undone.
      await this.leerEntradas()
      dobladas = await leerDobladas(this.base, ids)
    }
    const listas = todas.map(fila => (fila.tabla === CONFIGURACION ? doblar(fila, dobladas) : fila))
    const llenas = listas.filter(({ campos }) => Object.keys(campos).length)
    const respuestas = await this.nube.subir(llenas)
    const porFila = new Map(llenas.map((fila, i) => [fila, respuestas[i]!]))
    const tomadas = llenas.filter(
      fila => fila.tabla === CONFIGURACION && porFila.get(fila)!.estado !== 'rechazado',
    )
    if (plegables.length) await guardarEnEquipo(tx => guardarDobladas(tx, tomadas), this.base)
    return listas.map(fila => porFila.get(fila) ?? { estado: 'aceptado' })
  }

  private async leerEntradas() {
    this.leidas ??= await leerCursor(this.base, CONFIGURACION)
    for (;;) {
      const { filas, siguiente, completo } = await this.nube.bajar(
        CONFIGURACION,
        this.leidas,
        FILAS_POR_PAGINA,
      )
      await this.aprender(filas)
      const entradas = filas.map(({ id, ...campos }) => ({
        tabla: CONFIGURACION,
        id: leerTexto(id).toLowerCase(),
        campos,
      }))
      let anotar = (_: Cambios) => {}
      const juntar = async () => {
        anotar = (await recibirDobladas(this.base, entradas)).anotar
        return []
      }
      if (filas.length) await guardarDeNube([], tx => anotar(tx), { base: this.base, juntar })
      const sigue = quedaMas({ completo, siguiente }, this.leidas)
      this.leidas = siguiente
      if (!sigue) return
    }
  }

  private async enviar(filas: readonly CambioFila[], seParte: typeof this.seParte): Promise<ResultadoFila[]> {
    const largas = new Set(filas.filter(fila => fila.tabla !== CONFIGURACION && seParte(fila)))
    const entradas = await this.entradasDe([...largas])
    const unicas = [...new Set(entradas.values())]
    const cortas = filas.map(fila => (largas.has(fila) ? this.partir(fila).corta : fila))
    const respuestas = await this.mandar(cortas, unicas)
    return filas.map((fila, i) => {
      const entrada = entradas.get(fila)
      const delResto = entrada && respuestas[filas.length + unicas.indexOf(entrada)]
      return respuestas[i]!.estado !== 'rechazado' && delResto?.estado === 'rechazado'
        ? delResto
        : respuestas[i]!
    })
  }

  /** It fills a column of which it isn't known yet whether it comes back, or empties one. */
  private esDudosa = (fila: CambioFila): boolean =>
    sinNombre(fila).some(
      columna =>
        !this.vuelve(fila.tabla, columna) &&
        !(estaVacio(fila.campos[columna]) && estaVacio(fila.antes?.[columna])),
    )

  /** Whether the cloud has kept them will be seen. It may drop tomorrow what it keeps today: of each column one that filled it, too. */
  private async dudarDe(filas: readonly CambioFila[]) {
    const dudosas: CambioFila[] = []
    for (const fila of filas) {
      const { tabla, antes } = fila
      const columnas = ENTERAS.includes(tabla) ? [] : sinNombre(fila)
      if (!columnas.length) continue
      const esDudosa = this.esDudosa(fila)
      const sinMuestra = llenas(fila).filter(columna => !this.conMuestra.has(columna))
      const van = this.dudas.get(tabla) ?? 0
      // A changed row is kept in any case: what stood there before is known only now.
      if (!antes && (van >= EN_DUDA || !(esDudosa || sinMuestra.length))) continue
      for (const columna of sinMuestra) this.conMuestra.add(columna)
      if (esDudosa) this.sinSaber.add(tabla)
      this.dudas.set(tabla, van + 1)
      dudosas.push(soloResto(fila, columnas))
    }
    if (dudosas.length) await anotarDudas(this.base, dudosas)
  }

  /** Whoever has split rows of a table has seen that the cloud doesn't keep them whole. */
  private async aprender(filas: readonly Record<string, unknown>[]) {
    const deOtros = filas.flatMap(campos => filasDeResto({ campos: leerEntrada(campos) }))
    const nuevas = deOtros.filter(fila => !this.seParte(fila)).map(({ tabla }) => tabla)
    if (nuevas.length) await this.anotar({ partidas: new Set([...this.sabido.partidas, ...nuevas]) })
  }

  private async probar(tabla: string, filas: readonly Record<string, unknown>[]) {
    const porId = new Map(filas.map(fila => [leerTexto(fila.id).toLowerCase(), fila]))
    const vinieron = this.dudas.get(tabla) ? await leerDudas(this.base, tabla, [...porId.keys()]) : []
    if (!vinieron.length) return
    // Of a deleted row the cloud needn't tell more.
    const enviadas = vinieron.filter(fila => !porId.get(fila.id)!.borrado_en)
    const equipo = await this.nube.equipo?.()
    const vuelven = new Set(this.sabido.vuelven)
    const sabian = vuelven.size
    const perdidas = new Set<string>()
    const nuestras = enviadas.map(fila => {
      const venida = porId.get(fila.id)!
      // Somebody else may have put the old value back.
      const { id_dispositivo_origen: otro } = venida
      const esNuestra = !otro || !equipo || leerTexto(otro).toLowerCase() === equipo
      const columnas = sinNombre(fila).filter(columna => {
        const esDeAntes = esNuestra && sigueComoAntes(fila, venida, columna)
        const lleno = !estaVacio(fila.campos[columna])
        if (esDeAntes || (lleno && !(columna in venida))) perdidas.add(`${tabla} ${columna}`)
        else if (lleno) vuelven.add(`${tabla} ${columna}`)
        // What others have written there since holds.
        return esDeAntes || !(columna in venida) || mismo(venida[columna], fila.campos[columna])
      })
      return soloResto(fila, columnas)
    })
    for (const columna of perdidas) vuelven.delete(columna)
    // Others may have found it out meanwhile.
    const sePerdio = perdidas.size > 0 || (enviadas.length > 0 && this.seParte({ tabla }))
    const faltan = sePerdio ? [...new Set([tabla, ...this.sabido.faltan])] : this.sabido.faltan
    const partidas = sePerdio ? new Set([...this.sabido.partidas, tabla]) : this.sabido.partidas
    this.sabido = { ...this.sabido, vuelven, partidas, faltan }
    // Before anybody reads the short rows.
    if (sePerdio) await this.enviarLoPerdido(nuestras)
    if (sePerdio || vuelven.size > sabian) await this.anotar({})
    await olvidarDudas(this.base, tabla, [...porId.keys()])
  }

  /** A document and its lines are read at once, and have one entry. */
  private enviarLoPerdido = (filas: readonly CambioFila[]) =>
    this.enTurno(async () => {
      // That may have been long ago, and others have changed it since.
      await this.leerEntradas()
      await this.mandar([], [...new Set((await this.entradasDe(filas, { soloFaltan: true })).values())])
    })

  private async anotar(cambios: Partial<Sabido>) {
    this.sabido = { ...this.sabido, ...cambios }
    const { partidas, vuelven, ...listas } = this.sabido
    const valor = JSON.stringify({ partidas: [...partidas], vuelven: [...vuelven], ...listas })
    await this.base.ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [
      CLAVE,
      valor,
    ])
  }
}
