/*
 * Keeps the set of ticked product ids and deletes those products together after a confirmation.
 * Ticks are held by id, apart from the page on view, so they last while the user moves between
 * pages. Deleting looks the ids up in the whole catalogue, then checks the permission, asks, and
 * calls the article service.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { tienePermiso } from '#nav/access/permisos'
import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogos/avisos'
import { confirmar } from '#ui/dialogos/dialogos'
import type { Articulo } from '../Articulo'
import { obtenerServicioArticulos } from '../ServicioArticulos'

interface ListaMarcable {
  readonly catalogo: readonly Articulo[]
  readonly enPagina: readonly Articulo[]
}

/** The products ticked in the catalogue list, to be deleted together. */
export class MarcasEliminar {
  uuids: ReadonlySet<string> = new Set()
  eliminando = false

  constructor(private lista: ListaMarcable) {
    // Only replacing the set is observed, not changes inside it, so each method that alters it
    // builds a new one.
    makeAutoObservable<this, 'lista'>(this, { uuids: observableRef, lista: false }, { autoBind: true })
  }

  /** How much of the page is ticked. */
  get pagina(): 'nada' | 'parte' | 'todo' {
    const { enPagina } = this.lista
    const cuantos = enPagina.filter(a => this.uuids.has(a.idUuid)).length
    if (cuantos === 0) return 'nada'
    return cuantos === enPagina.length ? 'todo' : 'parte'
  }

  alternar(articulo: Articulo) {
    const uuids = new Set(this.uuids)
    if (!uuids.delete(articulo.idUuid)) uuids.add(articulo.idUuid)
    this.uuids = uuids
  }

  alternarPagina() {
    const uuids = new Set(this.uuids)
    // A partly ticked page is completed first: with 2 of 3 ticked this adds the third, and the
    // next call removes all three. Ticks on other pages stay.
    const quitar = this.pagina === 'todo'
    for (const { idUuid } of this.lista.enPagina) {
      if (quitar) uuids.delete(idUuid)
      else uuids.add(idUuid)
    }
    this.uuids = uuids
  }

  quitar() {
    this.uuids = new Set()
  }

  async eliminar(): Promise<void> {
    // Ids whose product has left the catalogue drop out here, so the count in the question covers
    // only what will be passed on.
    const articulos = this.lista.catalogo.filter(articulo => this.uuids.has(articulo.idUuid))
    if (articulos.length === 0 || this.eliminando) return
    if (!tienePermiso('acc.articulos.eliminar')) {
      return avisoAdvertencia('No tienes permiso para eliminar artículos.', { titulo: 'Sin permiso' })
    }
    const s = articulos.length === 1 ? '' : 's'
    const acepta = await confirmar(
      'Eliminar artículos',
      `¿Eliminar ${articulos.length} artículo${s}?\n\nYa no aparecerán en el catálogo ni se podrán vender, pero las ` +
        'ventas, ingresos y reportes anteriores los siguen mostrando. Sus SKU y códigos de barras quedan libres.',
      { confirmar: 'Eliminar', destructiva: true },
    )
    if (!acepta) return
    runInAction(() => {
      this.eliminando = true
    })
    try {
      await obtenerServicioArticulos().ocultarArticulos(articulos)
      // Reached only on success; after an error the ticks remain for another try.
      this.quitar()
      mostrarAviso('Artículos', s ? `${articulos.length} artículos eliminados` : 'Artículo eliminado')
    } catch (error) {
      await avisoError('No se pudieron eliminar los artículos', { error })
    } finally {
      runInAction(() => {
        this.eliminando = false
      })
    }
  }
}
