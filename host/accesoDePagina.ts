/*
 * Wraps the shared door for one page, so that each account it hands out passes through the page's
 * keys first. Ways in and out that touch the cloud session are replaced here; all other methods go
 * straight to the door. Entering as somebody forgets the earlier keys before new ones are given,
 * while linking and renewing add to those there are.
 */
import type { Porteria } from '#data/access/Porteria'
import { direccionMudada } from '#data/session/ClienteLogin'
import type { Acceso, CuentaAbierta } from '#platform/Acceso'
import { ErrorLogin } from '#platform/ErrorLogin'
import type { LlavesPagina } from './LlavesPagina'

/** Keeps the door for one page, which learns who is in, but not what opens the cloud. */
export function accesoDePagina(porteria: Porteria, llaves: LlavesPagina): Acceso {
  const dar = <C extends CuentaAbierta | undefined>(cuenta: C) => llaves.guardar(cuenta, porteria.prestadaA)
  const estrenar = <C extends CuentaAbierta | undefined>(cuenta: C) => {
    llaves.olvidar()
    return dar(cuenta)
  }
  const conVales: Pick<
    Acceso,
    'entrarConPin' | 'entrarSinPin' | 'instalar' | 'enlazar' | 'desenlazar' | 'renovar' | 'cerrar'
  > = {
    async entrarConPin(...quien) {
      const entrada = await porteria.entrarConPin(...quien)
      // A failed entry has no account to lend for and goes back untouched, and the earlier keys
      // stay valid.
      return entrada.bien ? { ...entrada, enlace: estrenar(entrada.enlace) } : entrada
    },
    async entrarSinPin(negocio) {
      const entrada = await porteria.entrarSinPin(negocio)
      return entrada && { ...entrada, enlace: estrenar(entrada.enlace) }
    },
    instalar: async cuentaNueva => estrenar(await porteria.instalar(cuentaNueva)),
    enlazar: async negocio => dar(await porteria.enlazar(negocio)),
    async desenlazar() {
      // Before the wait, so that the page's keys are gone even if the door then fails.
      llaves.olvidar()
      await porteria.desenlazar()
    },
    async renovar(equipo) {
      const renovada = await porteria.renovar(equipo).catch(error => {
        // Runs at every failure, with false unless the login server said that its address has
        // moved. The error still reaches the page.
        llaves.seguirA(error instanceof ErrorLogin && direccionMudada(error))
        throw error
      })
      return renovada && { ...renovada, cuenta: dar(renovada.cuenta) }
    },
    async cerrar() {
      llaves.olvidar()
      await porteria.cerrar()
    },
  }
  return new Proxy(porteria as Acceso, {
    // Bound to the door itself, as "this" would otherwise be the proxy, which answers with the
    // replaced methods.
    get: (_, metodo: keyof Acceso) =>
      metodo in conVales ? conVales[metodo as keyof typeof conVales] : porteria[metodo].bind(porteria),
  })
}
