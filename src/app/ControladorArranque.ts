import { makeAutoObservable, runInAction } from 'mobx'
import { ErrorNegocioDanado } from '#data/database/BaseLocal'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { paginaDeEntrada, tomarRutaPendiente } from '#nav/routes/guardias'
import { abrirRuta, limpiarYAbrirRuta } from '#nav/routes/navegador'
import { esRutaPrevia } from '#nav/routes/rutas'
import { ErrorBaseDanada } from '#platform/BaseSqlite'
import { unaVez } from '#platform/unaVez'
import { buscar, estaRegistrado, registrar } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { codigoPaginas } from './CodigoPaginas'
import { darPasos } from './darPasos'

declare module '#registry' {
  interface Servicios {
    ControladorArranque: ControladorArranque
  }
}

const prepararNegocio = unaVez(async () => darPasos((await import('./pasosNegocio')).pasosNegocio))

/** Finds out who is using the device and shows their first page. */
export class ControladorArranque {
  /** In words, when nobody can get in. */
  falla: string | undefined
  /** What can be done about damaged or lost data. */
  remedio: string | undefined
  /** Whose they are. */
  #danado: string | undefined

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  async entrar() {
    this.falla = undefined
    this.remedio = undefined
    try {
      const primerDia = requiereAsistenteInicial()
      const [destino] = await Promise.all([
        buscar('ServicioSesion').arranqueSesion(),
        primerDia || prepararNegocio(),
        // At hand, so that nothing else flashes up before it.
        codigoPaginas.pedir(primerDia ? '/asistente-inicial' : paginaDeEntrada()),
      ])
      if (!estaRegistrado('EstadoPestanasVentas'))
        registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
      // As one step: the page that ends up on top is the only one to be drawn.
      runInAction(() => {
        void limpiarYAbrirRuta(destino)
        if (destino === '/') abrirPendientesDeEntrada()
      })
      if (primerDia) void avisarTiendaPerdida()
    } catch (error) {
      this.#danado = error instanceof ErrorNegocioDanado ? error.clave : undefined
      const remedio = error instanceof ErrorBaseDanada ? await explicarRecuperacion(this.#danado) : undefined
      runInAction(() => {
        this.falla = error instanceof Error ? error.message : String(error)
        this.remedio = remedio
      })
      buscar('ConsolaSistema').logError({
        fuente: 'Arranque',
        mensaje: `Sin entrada: ${error}`,
        traza: error,
      })
    }
  }

  /** Ends when the services are there that this page needs. */
  async negocioPara(ruta: string) {
    if (!esRutaPrevia(ruta)) await prepararNegocio()
  }

  /** Goes on with what can be read and the newest copy. */
  async recuperar() {
    const { recuperarDatos } = await import('#features/settings/backup/recuperarDatos')
    try {
      const hecho = await recuperarDatos(this.#danado)
      await this.entrar()
      void avisoAdvertencia(hecho, { titulo: 'Datos recuperados' })
    } catch (error) {
      runInAction(() => {
        this.falla = error instanceof Error ? error.message : String(error)
      })
    }
  }
}

async function explicarRecuperacion(clave?: string) {
  return (await import('#features/settings/backup/recuperarDatos')).explicarRecuperacion(clave)
}

async function avisarTiendaPerdida() {
  return (await import('#features/settings/backup/tiendaPerdida')).avisarTiendaPerdida()
}

/** The first-run wizard on a new device, else the page that somebody asked for before they were in. */
function abrirPendientesDeEntrada() {
  const pendiente = tomarRutaPendiente()
  if (requiereAsistenteInicial()) void abrirRuta('/asistente-inicial')
  else if (pendiente) void abrirRuta(pendiente)
}
