import { observable, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { atenderPrimero } from '#platform/prisa'

const hallado = observable.box<{ codigo: string; articulos: readonly Articulo[] }>(
  { codigo: '', articulos: [] },
  { deep: false },
)
let buscado = ''

async function buscarYa(codigo: string) {
  const { hallarCodigoSinLista } = await import('#features/catalogue/hallarSinLista')
  const articulos = await atenderPrimero(hallarCodigoSinLista(codigo)).catch(() => [])
  if (buscado === codigo) runInAction(() => hallado.set({ codigo, articulos }))
}

/** What the database finds by itself in the first seconds, while the catalogue is still being read: whoever asks is told when it has. */
export function codigoSinLista(codigo: string): readonly Articulo[] {
  const { codigo: suyo, articulos } = hallado.get()
  if (suyo === codigo) return articulos
  if (buscado !== codigo) {
    buscado = codigo
    // Not while a search is being drawn.
    queueMicrotask(() => void buscarYa(codigo))
  }
  return []
}
