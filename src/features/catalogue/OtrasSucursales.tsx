import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { buscarOpcional } from '#registry'
import { type ExistenciaSucursal, textoExistencias } from './etiquetasArticulo'

/** What the other branches have of it. Only what somebody looks at is asked for: there may be fifty thousand products. */
export function useOtrasSucursales(articulo: Articulo): readonly ExistenciaSucursal[] {
  const lista = buscarOpcional('ListaSucursales')
  const { sucursales = [], aqui } = lista ?? {}
  const [otras, setOtras] = useState<readonly ExistenciaSucursal[]>([])
  const hay = sucursales.length > 1 && !articulo.esServicio
  useEffect(() => {
    if (!hay || !lista) return
    let vigente = true
    existenciasPorSucursal([articulo.idUuid]).then(
      existencia => {
        if (!vigente) return
        const demas = sucursales.flatMap(sucursal => {
          const hayAhi = existencia(articulo.idUuid, sucursal.idUuid)
          if (sucursal === aqui || (!sucursal.activa && !hayAhi)) return []
          return { nombre: lista.etiquetaDe(sucursal), existencia: hayAhi }
        })
        setOtras(demas)
      },
      () => {},
    )
    return () => {
      vigente = false
    }
  }, [hay, articulo, lista, sucursales, aqui])
  return hay ? otras : []
}

export const OtrasSucursales = observer(({ articulo }: { articulo: Articulo }) => {
  const otras = useOtrasSucursales(articulo)
  return otras.length > 0 ? <span>Otras: {textoExistencias(otras.slice(0, 3))}</span> : null
})
