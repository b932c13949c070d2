import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { buscar } from '#registry'
import { type ExistenciaSucursal, textoOtrasSucursales } from './etiquetasArticulo'

/** What the other branches have of it. Only what somebody looks at is asked for: there may be fifty thousand products. */
export const OtrasSucursales = observer(({ articulo }: { articulo: Articulo }) => {
  const { activas, aqui } = buscar('ListaSucursales')
  const [otras, setOtras] = useState<readonly ExistenciaSucursal[]>([])
  const hay = activas.length > 1 && !articulo.esServicio
  useEffect(() => {
    if (!hay) return
    let vigente = true
    existenciasPorSucursal([articulo.idUuid]).then(
      existencia => {
        if (!vigente) return
        const demas = activas.filter(sucursal => sucursal !== aqui)
        setOtras(
          demas.map(({ idUuid, nombre }) => ({ nombre, existencia: existencia(articulo.idUuid, idUuid) })),
        )
      },
      () => {},
    )
    return () => {
      vigente = false
    }
  }, [hay, articulo, activas, aqui])
  return hay && otras.length > 0 ? <span>{textoOtrasSucursales(otras)}</span> : null
})
