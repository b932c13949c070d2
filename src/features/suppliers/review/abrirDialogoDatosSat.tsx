/*
 * Asks for the SAT keys of a product in a dialog and gives them back corrected. The fields and the
 * suggestion button all change one state through `cambiar`, and `guardar` checks it before handing
 * it to `cerrar`. Nothing is stored here: that is left to whoever opened the dialog.
 */
import { useState } from 'react'
import { objetosImpuesto } from '#business/sat/CatalogosSat'
import {
  type ClavesSatArticulo,
  esClaveProdServValida,
  esClaveUnidadValida,
} from '#business/supplier/datosSat'
import { BotonSugerirClaves, CampoClaveSat } from '#features/invoicing/puertas'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Desplegable } from '#ui/fields/Desplegable'

interface PropsDatosSat {
  nombreArticulo: string
  iniciales: ClavesSatArticulo
  /** Those on the supplier's invoice. */
  delXml: readonly string[]
  /**
   * Called without keys when the dialog is dismissed, so the caller must tell that apart from a
   * saved answer.
   */
  cerrar: (claves?: ClavesSatArticulo) => void
}

function DialogoDatosSat({ nombreArticulo, iniciales, delXml, cerrar }: PropsDatosSat) {
  // `iniciales` only fills the first state; what is edited afterwards lives here until it is
  // saved.
  const [claves, setClaves] = useState(iniciales)
  const [error, setError] = useState('')
  const cambiar = (nuevas: Partial<ClavesSatArticulo>) => {
    // Merges into the latest state, so a change of one key leaves the others standing. The old
    // error goes too, as it may no longer be true.
    setClaves(antes => ({ ...antes, ...nuevas }))
    setError('')
  }
  // Makes the handler for one field, so that each input only has to pass its text.
  const escribir = (campo: keyof ClavesSatArticulo) => (valor: string) => cambiar({ [campo]: valor })
  const guardar = () => {
    // The product's key is checked first and only one error is shown at a time. Tidying waits
    // until both have passed: a unit typed as "h87" leaves as "H87".
    if (!esClaveProdServValida(claves.claveProdServ)) setError('La clave SAT del producto tiene 8 dígitos')
    else if (!esClaveUnidadValida(claves.claveUnidad))
      setError('La clave SAT de la unidad no es válida (ej. H87)')
    else
      cerrar({
        ...claves,
        claveProdServ: claves.claveProdServ.trim(),
        claveUnidad: claves.claveUnidad.trim().toUpperCase(),
      })
  }
  return (
    <MarcoDialogo
      titulo="Datos SAT del artículo"
      subtitulo={nombreArticulo}
      ancho={560}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Guardar en artículo', alPresionar: guardar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        {delXml.length > 0 && (
          <small>Precargado con las claves del XML del proveedor: {delXml.join(' · ')}</small>
        )}
        <BotonSugerirClaves nombre={nombreArticulo} claveUnidad={claves.claveUnidad} alUsar={cambiar} />
        <CampoClaveSat
          catalogo="prodServ"
          titulo={nombreArticulo}
          valor={claves.claveProdServ}
          alCambiar={escribir('claveProdServ')}
        />
        <CampoClaveSat catalogo="unidad" valor={claves.claveUnidad} alCambiar={escribir('claveUnidad')} />
        <Desplegable
          etiqueta="Objeto de impuesto"
          valor={claves.objetoImp}
          alCambiar={escribir('objetoImp')}
          opciones={objetosImpuesto.map(({ clave, descripcion }) => ({
            valor: clave,
            etiqueta: `${clave} · ${descripcion}`,
          }))}
        />
        {error && <CajaAviso tono="error">{error}</CajaAviso>}
      </div>
    </MarcoDialogo>
  )
}

/** The keys as the user leaves them, or nothing. */
export const abrirDialogoDatosSat = (datos: Omit<PropsDatosSat, 'cerrar'>) =>
  abrirDialogo<ClavesSatArticulo>(cerrar => <DialogoDatosSat {...datos} cerrar={cerrar} />)
