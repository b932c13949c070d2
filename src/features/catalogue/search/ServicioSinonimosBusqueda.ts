import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerJson, leerLista, leerObjeto, leerTexto, textoONulo } from '#data/database/valores'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, obtener } from '#registry'
import { aprenderSinonimos } from './sinonimos'

declare module '#registry' {
  interface Servicios {
    ServicioSinonimosBusqueda: ServicioSinonimosBusqueda
  }
}

const RUTA = '/v1/articulos/aprendizaje-busqueda'
const VUELTAS = 90

type PorTermino = ReadonlyMap<string, readonly string[]>

interface ResultadoSinonimosIa {
  readonly motor: string
  readonly nombreMotor: string
  readonly mensaje: string
}

const limpio = (valor: unknown) => leerTexto(valor).trim().toLowerCase()

/** Terms in order, each once with its words; what has none is left out. */
export function leerSinonimos(json: unknown): PorTermino {
  const leidos = Object.entries(leerObjeto(json)).flatMap(([termino, palabras]) => {
    const suyas = [...new Set(leerLista(palabras).map(limpio).filter(Boolean))].sort()
    return limpio(termino) && suyas.length ? [[limpio(termino), suyas] as const] : []
  })
  return new Map(leidos.sort(([uno], [otro]) => (uno < otro ? -1 : 1)))
}

/**
 * Other words that customers use for the goods of this shop, made by the AI from its catalogue and kept for the whole
 * business. This device remembers them, so that its search knows them without internet, too.
 */
export class ServicioSinonimosBusqueda {
  porTermino: PorTermino = new Map()
  generando = false
  readonly #soltar: () => void

  constructor() {
    makeAutoObservable(this, { porTermino: observableRef }, { autoBind: true })
    this.#soltar = reaction(() => this.clave, this.empezar, { fireImmediately: true })
  }

  alCerrar() {
    this.#soltar()
    aprenderSinonimos([])
  }

  private get clave() {
    return `app.busqueda.sinonimos_ia.${claveUsuarioEmpresa()}`
  }

  /** Another business calls its goods otherwise. */
  private empezar(clave: string) {
    this.poner(leerSinonimos(leerJson(plataforma().preferencias.leer(clave))))
    // Nobody asked for them: the search works without.
    if (buscarOpcional('EstadoSesion')?.token) void this.refrescar().catch(() => {})
  }

  private poner(porTermino: PorTermino) {
    this.porTermino = porTermino
    // Who asks for a "refresco" may want a Coca or a Pepsi; neither is the other.
    aprenderSinonimos(
      [...porTermino].flatMap(([termino, palabras]) => palabras.map(palabra => [termino, palabra])),
    )
  }

  get resumen(): string {
    const palabras = [...this.porTermino.values()].reduce((suma, suyas) => suma + suyas.length, 0)
    return `${this.porTermino.size} términos | ${palabras} sinónimos aprendidos`
  }

  async refrescar(): Promise<void> {
    const { clave } = this
    const { sinonimosPorTermino } = leerObjeto(await new ClienteApi().get(RUTA))
    const leidos = leerSinonimos(sinonimosPorTermino)
    // Somebody may have gone to another business meanwhile.
    if (clave !== this.clave) return
    runInAction(() => this.poner(leidos))
    await plataforma().preferencias.guardar(clave, JSON.stringify(Object.fromEntries(leidos)))
  }

  /** Has the cloud make them from the catalogue, which takes it a while. Fails with a message for the user. */
  async generar(espera = 2000): Promise<ResultadoSinonimosIa | undefined> {
    if (this.generando) return undefined
    this.generando = true
    try {
      const resultado = await this.pedir(espera)
      // They are made, even if the line is gone before they come down.
      await this.refrescar().catch(() => {})
      return resultado
    } finally {
      runInAction(() => {
        this.generando = false
      })
    }
  }

  private async pedir(espera: number): Promise<ResultadoSinonimosIa> {
    const cliente = new ClienteApi({ recepcion: 30_000 })
    const inicio = leerObjeto(await cliente.post(`${RUTA}/generar-ia`))
    const idTrabajo = leerTexto(inicio.idTrabajo).trim()
    if (!idTrabajo && 'guardados' in inicio) return leerResultado(inicio)
    if (!idTrabajo) throw new Error('La nube no empezó a generar sinónimos')
    for (let vuelta = 0; vuelta < VUELTAS; vuelta++) {
      await new Promise(seguir => setTimeout(seguir, espera))
      const trabajo = leerObjeto(await cliente.get(`${RUTA}/generar-ia/${encodeURIComponent(idTrabajo)}`))
      if (trabajo.estado === 'listo') return leerResultado(trabajo)
      if (trabajo.estado === 'error' || trabajo.estado === 'cancelado')
        throw new Error(textoONulo(trabajo.errorMsg) ?? 'No se pudieron generar sinónimos')
    }
    throw new Error('Tiempo de espera agotado al generar sinónimos')
  }
}

const leerResultado = ({ motor, nombreMotor, mensaje, guardados }: Record<string, unknown>) => ({
  motor: leerTexto(motor),
  nombreMotor: leerTexto(nombreMotor),
  mensaje: leerTexto(mensaje).trim() || `Se guardaron ${Math.trunc(Number(guardados)) || 0} sinónimo(s).`,
})

export const obtenerSinonimosBusqueda = (): ServicioSinonimosBusqueda =>
  obtener('ServicioSinonimosBusqueda', () => new ServicioSinonimosBusqueda())
