import { makeAutoObservable, observableRef, observableShallow, reaction, runInAction } from 'mobx'
import { identidadDe } from '#data/session/EstadoBloqueo'
import { type Creditos, leerCreditos } from '#features/access/saldoCreditos'
import { perfilActual, veTodasLasVentas } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { type MosaicoInicio, mosaicosInicio } from './mosaicosInicio'
import { fusionarOrden, leerOrden, moverTitulo } from './ordenMosaicos'

declare module '#registry' {
  interface Servicios {
    ControladorInicio: ControladorInicio
  }
}

const CLAVE_ORDEN = 'home.orden_tarjetas'
const MS_ENTRE_SALDOS = 10 * 60_000

export function saludoPorHora(hora: number): string {
  if (hora < 6) return '¡Buenas madrugadas'
  if (hora < 12) return '¡Buenos días'
  return hora < 19 ? '¡Buenas tardes' : '¡Buenas noches'
}

/** The home screen: whom it greets, and the tiles in the order that they were put in. */
export class ControladorInicio {
  /** Moves on by the minute while the screen is looked at. */
  ahora = new Date()
  creditos: Creditos = { timbres: undefined, mensajes: undefined }
  /** By tile, what counts what waits behind it. */
  private contadores = new Map<string, () => number>()
  private orden: readonly string[] = leerOrden(plataforma().preferencias.leer(CLAVE_ORDEN))

  constructor() {
    makeAutoObservable<this, 'orden' | 'contadores'>(
      this,
      { orden: observableRef, contadores: observableShallow, creditos: observableRef },
      { autoBind: true },
    )
  }

  get nombre(): string {
    return identidadDe(buscar('EstadoSesion').usuarioActual).nombre.trim() || 'Usuario'
  }

  get saludo(): string {
    return `${saludoPorHora(this.ahora.getHours())}, ${this.nombre}!`
  }

  get correo(): string {
    return buscar('EstadoSesion').usuarioActual.email?.trim() ?? ''
  }

  get mosaicos(): readonly MosaicoInicio[] {
    const { interruptores } = buscar('ServicioModulos')
    // Whoever has bought stamps finds the way to use them.
    const pagados = (this.creditos.timbres ?? 0) > 0 ? ['cfdi'] : []
    const todos = mosaicosInicio(perfilActual(), interruptores, pagados)
    const porTitulo = new Map(todos.map(mosaico => [mosaico.titulo, mosaico]))
    return fusionarOrden([...porTitulo.keys()], this.orden).map(titulo => porTitulo.get(titulo)!)
  }

  /** How many things wait behind a tile; 0 as long as nobody has counted them. */
  insigniaDe({ titulo }: MosaicoInicio): number {
    return this.contadores.get(titulo)?.() ?? 0
  }

  /** Reads what the tiles count, for as long as the screen is there. The tiles themselves wait for none of it. */
  contar() {
    return reaction(
      () => this.mosaicos.filter(({ titulo, insignia }) => insignia && !this.contadores.has(titulo)),
      porContar => {
        for (const { titulo, insignia } of porContar)
          void insignia!().then(
            contador => runInAction(() => this.contadores.set(titulo, contador)),
            traza =>
              buscar('ConsolaSistema').logWarn({
                fuente: 'Inicio',
                mensaje: `No se contó lo de ${titulo}`,
                traza,
              }),
          )
      },
      { fireImmediately: true },
    )
  }

  /** Whose money the cash card shows: everybody's, or a seller's own. */
  get deQuien() {
    return veTodasLasVentas() ? undefined : buscar('EstadoSesion').usuarioActual
  }

  /** Puts a tile where another one stands. */
  mover(desde: number, hasta: number) {
    const titulos = this.mosaicos.map(({ titulo }) => titulo)
    // Tiles that somebody else sees, or that are switched off for now, keep their places.
    const todos = [...new Set([...this.orden, ...titulos])]
    const nuevos = moverTitulo(todos, todos.indexOf(titulos[desde]!), todos.indexOf(titulos[hasta]!))
    this.orden = nuevos
    void plataforma()
      .preferencias.guardar(CLAVE_ORDEN, JSON.stringify(nuevos))
      .catch(traza =>
        buscar('ConsolaSistema').logWarn({
          fuente: 'Inicio',
          mensaje: 'No se guardó el orden de las tarjetas',
          traza,
        }),
      )
  }

  /** Keeps what the account has left, for as long as somebody looks: meanwhile he may have invoiced. */
  seguirCreditos() {
    const leer = async () => {
      const { timbres, mensajes } = await leerCreditos()
      runInAction(() => {
        const antes = this.creditos
        // Without a line the last answer holds.
        this.creditos = { timbres: timbres ?? antes.timbres, mensajes: mensajes ?? antes.mensajes }
      })
    }
    void leer()
    const reloj = setInterval(leer, MS_ENTRE_SALDOS)
    return () => clearInterval(reloj)
  }

  /** Keeps the time, for as long as the screen is looked at. */
  seguirHora() {
    const poner = () =>
      runInAction(() => {
        this.ahora = new Date()
      })
    poner()
    const reloj = setInterval(poner, 60_000)
    return () => clearInterval(reloj)
  }
}
