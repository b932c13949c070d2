import { makeAutoObservable, runInAction } from 'mobx'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { tomarRutaPendiente } from '#nav/routes/guardias'
import { buscarPagina } from '#nav/routes/lugares'
import { abrirRuta, limpiarYAbrirRuta } from '#nav/routes/navegador'
import { unaVez } from '#platform/unaVez'
import { buscar, estaRegistrado, registrar } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import { darPasos } from './darPasos'

const prepararNegocio = unaVez(async () => darPasos((await import('./pasosNegocio')).pasosNegocio))

/** Finds out who is using the device and shows their first page. */
export class ControladorArranque {
  /** In words, when nobody can get in. */
  falla: string | undefined

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
    void this.entrar()
  }

  async entrar() {
    this.falla = undefined
    try {
      const [destino] = await Promise.all([
        buscar('ServicioSesion').arranqueSesion(),
        prepararNegocio(),
        // At hand, so that nothing else flashes up before it.
        requiereAsistenteInicial() && buscarPagina('/asistente-inicial')?.pagina?.(),
      ])
      if (!estaRegistrado('EstadoPestanasVentas'))
        registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
      void limpiarYAbrirRuta(destino)
      if (destino === '/') abrirPendientesDeEntrada()
    } catch (error) {
      runInAction(() => {
        this.falla = error instanceof Error ? error.message : String(error)
      })
      buscar('ConsolaSistema').logError({
        fuente: 'Arranque',
        mensaje: `Sin entrada: ${error}`,
        traza: error,
      })
    }
  }
}

/** The first-run wizard on a new device, else the page that somebody asked for before they were in. */
function abrirPendientesDeEntrada() {
  const pendiente = tomarRutaPendiente()
  if (requiereAsistenteInicial()) void abrirRuta('/asistente-inicial')
  else if (pendiente) void abrirRuta(pendiente)
}
