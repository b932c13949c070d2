/*
 * Shows a search field above a list of keys and closes with the one that is chosen. One
 * BusquedaClave lives as long as the dialog: typing feeds it through escribir, and its observable
 * state redraws the list, the busy sign and the text for an empty list. The field holds the list's
 * handle, so the list can be guided from there.
 */
import { observer } from 'mobx-react-lite'
import { useRef, useState } from 'react'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { sinConexion } from '#data/sync/MonitorConexion'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { FilaLista } from '#ui/lists/FilaLista'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { BusquedaClave } from './BusquedaClave'
import type { CatalogoSat } from './ClavesSat'
import { ListaClaves } from './ListaClaves'

/** A unit has other keys than the goods, and other words. */
const TEXTOS = {
  prodServ: {
    titulo: 'Clave SAT del producto',
    pista: 'Buscar 8 dígitos o descripción…',
    escribe: 'Escribe qué es: "refresco", "tornillo", "aceite".',
    general: '"refresco", "tornillo"',
  },
  unidad: {
    titulo: 'Clave SAT de la unidad',
    pista: 'Ej. H87 - Pieza',
    escribe: 'Escribe cómo se vende: "pieza", "kilogramo", "litro".',
    general: '"pieza", "kilogramo"',
  },
} as const satisfies Record<CatalogoSat, object>

interface PropsDialogo {
  catalogo: CatalogoSat
  inicial: string
  /**
   * Called with a key for a choice and without one for a dismissal, so whoever opened the dialog
   * must expect undefined.
   */
  cerrar: (clave?: ClaveSat) => void
}

/** Finds a key of the tax authority by the words that people use for the thing. */
export const DialogoClaveSat = observer(({ catalogo, inicial, cerrar }: PropsDialogo) => {
  // Made in the initialiser so that redrawing doesn't start the search over. buscar sets texto
  // before it first waits, so the field shows inicial from the first drawing on. An empty inicial
  // is looked up too: with no words to exclude any, ClavesSat can offer the keys stored on this
  // device.
  const [busqueda] = useState(() => {
    const nueva = new BusquedaClave(catalogo)
    void nueva.buscar(inicial)
    return nueva
  })
  const manejo = useRef<ManejoLista>(null)
  // Where no key is listed, these decide the text: the hint while nothing is typed or a search
  // runs, then the missing connection, then the failure, and only last that no key fits.
  const { texto, claves, falla, ocupada } = busqueda
  const { titulo, pista, escribe, general } = TEXTOS[catalogo]
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="receipt_long_outlined"
      ancho={560}
      sinMargen
      cancelar="Cancelar"
      cerrar={() => cerrar()}
    >
      <div style={{ padding: '0 20px 10px' }}>
        <CampoBuscador
          valor={texto}
          alCambiar={busqueda.escribir}
          pista={pista}
          lista={manejo}
          ocupado={ocupada}
          autoFocus
        />
      </div>
      <ListaClaves
        ref={manejo}
        claves={claves}
        alElegir={cerrar}
        altoMaximo="min(420px, 55dvh)"
        dibujar={({ clave, descripcion }) => <FilaLista titulo={descripcion || clave} cifra={clave} />}
        vacio={
          <p style={{ padding: '0 20px' }}>
            {!texto.trim() || ocupada
              ? escribe
              : sinConexion()
                ? 'Sin conexión con la nube sólo se encuentran las claves que ya usaste en este equipo.'
                : falla || `Ninguna clave tiene esas palabras. Prueba con una más general: ${general}.`}
          </p>
        }
      />
    </MarcoDialogo>
  )
})
