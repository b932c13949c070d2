/*
 * A full-screen modal lets tags be chosen on a draft that starts from the list's current ones. The
 * tree and the "Limpiar" button replace only the draft; the list is untouched until "Aplicar
 * filtros" passes it to the close callback. Closing in the modal's own way passes nothing, which
 * tells the caller to leave the filter alone.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { ModalPantallaCompleta } from '#ui/dialogs/ModalPantallaCompleta'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { conDedo } from '#ui/pantalla'
import { ArbolFiltroEtiquetas, DepartamentoDeEtiquetas, type EtiquetasElegidas } from './ArbolFiltroEtiquetas'

interface PropsPanel {
  inicial: EtiquetasElegidas
  departamento?: string
  /**
   * Called without an argument it means cancelled; an empty map is a real choice, that of no tags.
   */
  cerrar: (elegidas?: EtiquetasElegidas) => void
}

/** The tags over the whole screen, where there is no room beside the list: it follows when they are applied. */
export const PanelFiltroEtiquetas = observer(({ inicial, departamento, cerrar }: PropsPanel) => {
  // The initial value is read on the first render only, so later changes of the prop don't
  // overwrite the draft.
  const [elegidas, setElegidas] = useState(inicial)
  const [texto, setTexto] = useState('')
  // With equal sizes, one direction of comparison is enough: {1, 2} against {1, 3} fails at 2.
  // Ticking a tag and unticking it again disables the apply button.
  const iguales = elegidas.size === inicial.size && [...elegidas.keys()].every(numero => inicial.has(numero))
  return (
    <ModalPantallaCompleta
      titulo="Filtros por etiqueta"
      icono="sell_outlined"
      cerrar={() => cerrar()}
      barra={
        <>
          <Boton
            variante="texto"
            etiqueta="Limpiar"
            deshabilitado={elegidas.size === 0}
            alPresionar={() => setElegidas(new Map())}
          />
          <Boton
            variante="relleno"
            icono="check"
            etiqueta={elegidas.size ? `Aplicar filtros (${elegidas.size})` : 'Aplicar filtros'}
            deshabilitado={iguales}
            alPresionar={() => cerrar(elegidas)}
          />
        </>
      }
    >
      <div style={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 14 }}>
        <CampoBuscador
          valor={texto}
          alCambiar={setTexto}
          pista="Buscar etiqueta…"
          compacto
          autoFocus={!conDedo()}
        />
        {departamento ? (
          <DepartamentoDeEtiquetas nombre={departamento} />
        ) : (
          <small>Toca cada departamento y categoria para ver sus grupos de etiquetas.</small>
        )}
        <ArbolFiltroEtiquetas
          elegidas={elegidas}
          alCambiar={setElegidas}
          departamento={departamento}
          texto={texto}
        />
      </div>
    </ModalPantallaCompleta>
  )
})
