/*
 * Shows a product's tax keys as rows that can be copied, each with its name beside it. The
 * product's key decides everything: without it neither the unit nor the tax object is shown. Names
 * are asked for once a row is on the page and appear when ClavesSat learns them.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { objetosImpuesto } from '#business/sat/CatalogosSat'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { type CatalogoSat, nombrarClaveSat, textoClaveSat } from './ClavesSat'

/** A key with what it stands for; copied without. */
const Clave = observer(({ catalogo, clave }: { catalogo: CatalogoSat; clave: string }) => {
  const claves = buscar('ClavesSat')
  // The void matters: an effect may return only a cleanup function, not the promise of preguntar.
  useEffect(() => void claves.preguntar(catalogo, clave), [claves, catalogo, clave])
  return (
    <FilaCopiable
      etiqueta={catalogo === 'prodServ' ? 'Clave SAT' : 'Unidad SAT'}
      valor={clave}
      texto={nombrarClaveSat(catalogo, clave)}
      icono="receipt_long_outlined"
    />
  )
})

/** What a product is for the tax authority; who invoices also reads that it has no key yet. */
export const ClavesSatArticulo = observer(({ articulo }: { articulo: Articulo }) => {
  const { claveProdServ, claveUnidad, objetoImp } = articulo
  if (!claveProdServ.trim())
    return moduloEnUso('cfdi') ? (
      <FilaCopiable etiqueta="Clave SAT" valor="Sin clave" icono="receipt_long_outlined" soloLectura />
    ) : null
  // A code that isn't in the list, an empty one included, finds nothing and gets no row.
  const objeto = objetosImpuesto.find(({ clave }) => clave === objetoImp.trim())
  return (
    <>
      <Clave catalogo="prodServ" clave={claveProdServ.trim()} />
      {claveUnidad.trim() && <Clave catalogo="unidad" clave={claveUnidad.trim()} />}
      {objeto && (
        <FilaCopiable
          etiqueta="Objeto de impuesto"
          valor={objeto.clave}
          texto={textoClaveSat(objeto)}
          icono="receipt_long_outlined"
        />
      )}
    </>
  )
})
