import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { buscarOpcional } from '#registry'
import { useLeido } from '#ui/useLeido'
import { type ExistenciaSucursal, textoExistencias } from './etiquetasArticulo'

/** What the other branches have of it. Only what somebody looks at is asked for: there may be fifty thousand products. */
export function useOtrasSucursales(articulo: Articulo): readonly ExistenciaSucursal[] {
  const lista = buscarOpcional('ListaSucursales')
  const { sucursales = [], aqui } = lista ?? {}
  const hay = sucursales.length > 1 && !articulo.esServicio
  const existencia = useLeido(async () => (hay ? existenciasPorSucursal([articulo.idUuid]) : undefined), {
    de: articulo.idUuid,
    // The list of branches is a new one each time that somebody asks for it: by itself it would be read for ever.
    segun: [hay, articulo, sucursales.map(({ idUuid }) => idUuid).join()],
    falta: ['Existencias', 'Falta lo que hay en otras sucursales'],
  })
  if (!hay || !lista || !existencia) return []
  return sucursales.flatMap(sucursal => {
    const hayAhi = existencia(articulo.idUuid, sucursal.idUuid)
    if (sucursal === aqui || (!sucursal.activa && !hayAhi)) return []
    return { nombre: lista.etiquetaDe(sucursal), existencia: hayAhi }
  })
}

export const OtrasSucursales = observer(({ articulo }: { articulo: Articulo }) => {
  const otras = useOtrasSucursales(articulo)
  return otras.length > 0 ? <span>Otras: {textoExistencias(otras.slice(0, 3))}</span> : null
})
