/*
 * Prints labels for the article whose form is open, without waiting for that form to be saved. The
 * panel holds just the typed number and the chosen size; the labels come from `etiquetas`, called
 * while rendering to fill the choice and once more when printing, so the paper carries what the
 * form says then.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { type EtiquetaParaImprimir, MAXIMO_COPIAS } from './EtiquetaParaImprimir'
import { imprimirEtiquetas } from './puertas'

/**
 * Texts and not numbers, since a chip is active when it equals the typed text exactly: '05' lights
 * none of them.
 */
const CUANTAS = ['1', '2', '5', '10']

interface PropsPanel {
  /** What the form says now: the product, and its sizes and colours. */
  etiquetas: () => readonly EtiquetaParaImprimir[]
}

/** Labels of what is being written down: printed at once, and nothing is saved by it. */
export const PanelImpresionRapidaEtiquetas = observer(({ etiquetas }: PropsPanel) => {
  const [texto, setTexto] = useState('1')
  const [elegida, setElegida] = useState('')
  const todas = etiquetas()
  // A size that has gone from the form since it was chosen falls back to '', which stands for the
  // first label, the product itself.
  const cual = todas.some(({ articulo }) => articulo === elegida) ? elegida : ''
  // An empty field becomes 0, which `imprimir` refuses with a notice.
  const copias = Number(texto)
  const falla = copias > MAXIMO_COPIAS ? `Máximo ${MAXIMO_COPIAS} etiquetas a la vez` : undefined
  const imprimir = async () => {
    await cargarCampanas()
    // Read after the wait, because the form may have changed while the campaigns loaded. The first
    // label has to be the product's, for it is the one taken when no size matches; `etiquetas`
    // must therefore give at least one.
    const [deArticulo, ...deTallas] = etiquetas()
    const una = deTallas.find(({ articulo }) => articulo === cual) ?? deArticulo!
    if (!copias) return avisoValidacion('Escribe cuántas etiquetas imprimir', { titulo: 'Etiquetas' })
    if (falla) return avisoValidacion(falla, { titulo: 'Etiquetas' })
    if (!una.nombre.trim() && !una.sku.trim())
      return avisoValidacion('Escribe el nombre o el SKU primero', { titulo: 'Etiquetas' })
    // The number typed here replaces the `copias` that came with the label.
    await imprimirEtiquetas([{ ...una, copias }], `etiqueta ${una.sku.trim() || una.nombre.trim()}`)
  }
  return (
    <>
      <small>Solo imprime; no guarda la cantidad ni cambia el stock.</small>
      {todas.length > 1 && (
        <Desplegable
          compacto
          pista="De qué talla o color"
          valor={cual}
          opciones={todas.map(({ nombre, articulo = '' }, i) => ({
            valor: i ? articulo : '',
            etiqueta: nombre,
          }))}
          alCambiar={setElegida}
        />
      )}
      <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 }}>
        {/* What is wrong with it stands on one line. */}
        <span style={{ width: falla ? 220 : 90 }}>
          <CampoTexto
            compacto
            deNuevo
            tipo="cifras"
            maximo={4}
            nombre="Cantidad de etiquetas"
            valor={texto}
            alCambiar={setTexto}
            alEnviar={imprimir}
            error={falla}
          />
        </span>
        {CUANTAS.map(cuantas => (
          <FichaFiltro
            key={cuantas}
            etiqueta={cuantas}
            activo={texto === cuantas}
            alCambiar={() => setTexto(cuantas)}
          />
        ))}
        <Boton variante="tonal" icono="print_outlined" etiqueta="Imprimir" alPresionar={imprimir} />
      </div>
    </>
  )
})
