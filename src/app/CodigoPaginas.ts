/*
 * Loads the component of a page by its route and keeps it, or the error that came instead, for the
 * views that watch. A caller starts pedir and then reads vista or falla, both undefined until the
 * load ends. A route without a page of its own gets PantallaNoLista.
 */
import { makeAutoObservable, observableShallow, runInAction } from 'mobx'
import type { ComponentType } from 'react'
import { buscarPagina } from '#nav/routes/lugares'
import { buscarOpcional } from '#registry'

/** The code of each page: asked for when the page first opens, at hand from there on. */
class CodigoPaginas {
  private vistas = new Map<string, ComponentType>()
  private fallas = new Map<string, unknown>()
  #enCamino = new Set<string>()

  constructor() {
    // Shallow, so that MobX keeps each component as it is and doesn't wrap the function in an
    // action.
    makeAutoObservable<this, 'vistas'>(this, { vistas: observableShallow })
  }

  vista(ruta: string): ComponentType | undefined {
    return this.vistas.get(ruta)
  }

  falla(ruta: string): unknown {
    return this.fallas.get(ruta)
  }

  async pedir(ruta: string) {
    // A second call during a load returns at once and doesn't wait for the first. After a failure
    // the route is in neither collection, so it can be asked for again.
    if (this.vistas.has(ruta) || this.#enCamino.has(ruta)) return
    this.#enCamino.add(ruta)
    this.fallas.delete(ruta)
    try {
      const cargar = buscarPagina(ruta)?.pagina ?? (() => import('./PantallaNoLista'))
      const negocio = buscarOpcional('ControladorArranque')?.negocioPara(ruta)
      // The view is published only when the services of the page are ready too, since it may look
      // them up on its first draw.
      const [{ default: vista }] = await Promise.all([cargar(), negocio])
      runInAction(() => this.vistas.set(ruta, vista))
    } catch (error) {
      runInAction(() => this.fallas.set(ruta, error))
    } finally {
      this.#enCamino.delete(ruta)
    }
  }
}

export const codigoPaginas = new CodigoPaginas()
