import { useState } from 'react'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { type EtiquetaParaImprimir, MAXIMO_COPIAS } from './EtiquetaParaImprimir'
import { imprimirEtiquetas } from './puertas'

const CUANTAS = ['1', '2', '5', '10']

interface PropsPanel {
  /** What the form says now. */
  etiqueta: () => EtiquetaParaImprimir
}

/** Labels of what is being written down: printed at once, and nothing is saved by it. */
export function PanelImpresionRapidaEtiquetas({ etiqueta }: PropsPanel) {
  const [texto, setTexto] = useState('1')
  const copias = Number(texto)
  const falla = copias > MAXIMO_COPIAS ? `Máximo ${MAXIMO_COPIAS} etiquetas a la vez` : undefined
  const imprimir = async () => {
    await cargarCampanas()
    const una = etiqueta()
    if (!copias) return avisoValidacion('Escribe cuántas etiquetas imprimir', { titulo: 'Etiquetas' })
    if (falla) return avisoValidacion(falla, { titulo: 'Etiquetas' })
    if (!una.nombre.trim() && !una.sku.trim())
      return avisoValidacion('Escribe el nombre o el SKU primero', { titulo: 'Etiquetas' })
    await imprimirEtiquetas([{ ...una, copias }], `etiqueta ${una.sku.trim() || una.nombre.trim()}`)
  }
  return (
    <>
      <small>Solo imprime; no guarda la cantidad ni cambia el stock.</small>
      <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 }}>
        <span style={{ width: 90 }}>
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
}
