import { ObservableMap } from 'mobx'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi, esRutaNoEncontrada } from '#data/cloud/errores'
import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { Json, Registros } from '#data/records/Registros'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { buscar } from '#registry'
import { sinAcentos } from '#ui/text/sinAcentos'

declare module '#registry' {
  interface Servicios {
    ClavesSat: ClavesSat
  }
}

/** Products and services, or units. */
export type CatalogoSat = 'prodServ' | 'unidad'

const RUTAS: Readonly<Record<CatalogoSat, string>> = {
  prodServ: '/v1/sat/clave-prod-serv',
  unidad: '/v1/sat/clave-unidad',
}
const RESULTADOS = 30
export const NO_SE_BUSCARON = 'No se pudieron buscar las claves.'
/** After a failure the cloud is left alone for a while. */
const PAUSA = 60_000
/** A cloud without the catalogue knows none of the keys: that says nothing of them. */
const PAUSA_SIN_CATALOGO = 5 * 60_000

interface ClaveConocida extends ClaveSat {
  readonly idUuid: string
  readonly numero: number
  readonly catalogo: CatalogoSat
}

/** Nobody has it any more. */
const NO_VIGENTE = 'no vigente'

const leerClave = (json: Json): ClaveSat => ({
  clave: leerTexto(json.clave).trim().toUpperCase(),
  descripcion: leerTexto(json.descripcion).trim(),
})

export const textoClaveSat = ({ clave, descripcion }: ClaveSat): string =>
  descripcion ? `${clave} - ${descripcion}` : clave

const FORMAS: Readonly<Record<CatalogoSat, RegExp>> = { prodServ: /^\d{8}$/, unidad: /^[A-Z0-9]{2,3}$/ }

export const esClaveSat = (catalogo: CatalogoSat, clave: string): boolean =>
  FORMAS[catalogo].test(clave.trim().toUpperCase())

/** "H87 - Pieza", copied from a list, means its key. */
export function claveDeTexto(catalogo: CatalogoSat, texto: string): string {
  const [, clave = ''] = /^\s*(\w+)\s+[-–—]\s/.exec(texto) ?? []
  return esClaveSat(catalogo, clave) ? clave : texto
}

/**
 * The tax authority's keys by words and by name. Those that were found once stay on this device, so that products can be
 * given theirs without internet, too.
 */
export class ClavesSat {
  private readonly conocidas: Registros<ClaveConocida> = new RegistrosEquipo<ClaveConocida>({
    tipo: 'clave_sat',
    titulo: 'Clave del SAT',
    nombre: textoClaveSat,
    leer: (campos, numero) => ({
      ...leerClave(campos),
      idUuid: leerTexto(campos.id),
      numero,
      catalogo: campos.catalogo === 'unidad' ? 'unidad' : 'prodServ',
    }),
    escribir: ({ catalogo, clave, descripcion }) => ({ catalogo, clave, descripcion }),
    claves: { clave: ({ catalogo, clave }) => [`${catalogo}:${clave}`] },
  })
  /** Keys that the catalogue hasn't, since the start. */
  private readonly inexistentes = new ObservableMap<string, true>()
  private readonly enCurso = new Map<string, Promise<void>>()
  private esperarHasta = 0

  /** The name of a key; "no vigente" where nobody has it, nothing while it isn't known. */
  nombreDe(catalogo: CatalogoSat, clave: string): string | undefined {
    const igual = clave.trim().toUpperCase()
    if (!igual) return undefined
    if (this.inexistentes.has(`${catalogo}:${igual}`)) return NO_VIGENTE
    return this.conocidas.por('clave', `${catalogo}:${igual}`)[0]?.descripcion
  }

  noExiste(catalogo: CatalogoSat, clave: string): boolean {
    return this.nombreDe(catalogo, clave) === NO_VIGENTE
  }

  /** The catalogue is another one by now: what it lacked, or didn't answer, is worth a question again. */
  olvidarFaltantes(): void {
    this.inexistentes.clear()
    this.esperarHasta = 0
  }

  /** Finds out the name of a key that nobody has looked up yet; one request, however many ask. */
  preguntar(catalogo: CatalogoSat, clave: string): Promise<void> {
    const igual = clave.trim().toUpperCase()
    const llave = `${catalogo}:${igual}`
    const yaVa = this.enCurso.get(llave)
    if (yaVa) return yaVa
    const pregunta = this.buscarNombre(catalogo, igual, llave).finally(() => this.enCurso.delete(llave))
    this.enCurso.set(llave, pregunta)
    return pregunta
  }

  private async buscarNombre(catalogo: CatalogoSat, clave: string, llave: string) {
    await this.conocidas.carga
    if (!clave || this.nombreDe(catalogo, clave) !== undefined || Date.now() < this.esperarHasta) return
    try {
      const hallada = leerClave(
        leerObjeto(await new ClienteApi().get(`${RUTAS[catalogo]}/${encodeURIComponent(clave)}`)),
      )
      if (hallada.clave) await this.recordar(catalogo, [hallada])
    } catch (error) {
      if (esRutaNoEncontrada(error)) this.esperarHasta = Date.now() + PAUSA_SIN_CATALOGO
      else if (error instanceof ErrorApi && error.estado === 404) this.inexistentes.set(llave, true)
      else this.esperarHasta = Date.now() + PAUSA
    }
  }

  /**
   * Those that fit what was typed. A product's whole name fits none: then what it is counts, its first word. Where the cloud doesn't
   * answer, those that this device knows; it fails only without any.
   */
  async buscar(catalogo: CatalogoSat, texto: string): Promise<readonly ClaveSat[]> {
    await this.conocidas.carga
    const entero = texto.trim()
    let falla: unknown
    for (const buscado of new Set([entero, entero.split(/\s+/)[0]!])) {
      const deNube = await this.buscarEnNube(catalogo, buscado).catch(error => {
        falla = error
        return []
      })
      const vistas = new Set(deNube.map(({ clave }) => clave))
      const propias = this.buscarAqui(catalogo, buscado).filter(({ clave }) => !vistas.has(clave))
      if (deNube.length || propias.length) return [...deNube, ...propias].slice(0, RESULTADOS)
    }
    if (falla) throw falla
    return []
  }

  private buscarAqui(catalogo: CatalogoSat, texto: string): readonly ClaveSat[] {
    const palabras = sinAcentos(texto).split(/\s+/).filter(Boolean)
    return this.conocidas.todos.filter(
      una =>
        una.catalogo === catalogo &&
        palabras.every(palabra => sinAcentos(textoClaveSat(una)).includes(palabra)),
    )
  }

  private async buscarEnNube(catalogo: CatalogoSat, q: string): Promise<ClaveSat[]> {
    const consulta = { q, limite: RESULTADOS }
    const { items } = leerObjeto(await new ClienteApi().get(RUTAS[catalogo], { consulta }))
    return leerObjetos(items)
      .map(leerClave)
      .filter(({ clave }) => clave)
  }

  /** What was chosen is known from then on. */
  async recordar(catalogo: CatalogoSat, claves: readonly ClaveSat[]): Promise<void> {
    await this.conocidas.carga
    const nuevas = claves.filter(({ clave }) => !this.conocidas.por('clave', `${catalogo}:${clave}`).length)
    await this.conocidas.guardarVarios(nuevas.map(clave => this.conocidas.nuevo({ ...clave, catalogo })))
  }
}

/** "H87 - Pieza", "99999999 (no vigente)"; the key alone while its name isn't known. */
export function nombrarClaveSat(catalogo: CatalogoSat, clave: string): string {
  const descripcion = buscar('ClavesSat').nombreDe(catalogo, clave) ?? ''
  return descripcion === NO_VIGENTE ? `${clave} (${NO_VIGENTE})` : textoClaveSat({ clave, descripcion })
}
