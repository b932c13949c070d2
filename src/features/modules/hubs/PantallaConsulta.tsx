/*
 * One screen serves several routes: the name of the route picks an entry from a table of texts,
 * which fills the title, the search hint and the empty state. The list behind it has a source that
 * yields nothing, so the empty state is what the user gets to see, and the chosen segment decides
 * its icon and text.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'

/**
 * Choosing another view changes the empty state only; the icon of the page stays that of the first
 * view.
 */
interface Vista {
  readonly etiqueta: string
  readonly icono: string
  /** What stands there while there is nothing. */
  readonly vacia: string
}

interface Consulta {
  readonly titulo: string
  /**
   * Stands below the empty text with a further sentence put after it, so it has to be a complete
   * sentence with its full stop.
   */
  readonly mensaje: string
  readonly pista: string
  /** With more than one the user chooses. */
  readonly vistas: readonly [Vista, ...Vista[]]
}

// biome-ignore format: a table
const CONSULTAS: Readonly<Record<string, Consulta>> = {
  '/patio-entregas': {
    titulo: 'Patio y entregas',
    mensaje: 'Gestiona vales de patio, fletes a obra y envases retornables.',
    pista: 'Buscar vale (VP-0001), cliente u obra...',
    vistas: [
      { etiqueta: 'Vales de patio / Flete', icono: 'forklift', vacia: 'Sin vales pendientes de despacho en patio.' },
      { etiqueta: 'Envases retornables', icono: 'propane_tank', vacia: 'Sin préstamos activos de cilindros o carretes.' },
    ],
  },
  '/pedidos-especiales': {
    titulo: 'Pedidos especiales',
    mensaje: 'Consulta encargos sobre catálogo, anticipos y saldos pendientes.',
    pista: 'Buscar folio PE-0001, cliente o clave fabricante...',
    vistas: [{ etiqueta: 'Pedidos', icono: 'assignment_turned_in_outlined', vacia: 'Sin pedidos especiales registrados.' }],
  },
  '/renta-herramienta': {
    titulo: 'Renta de herramienta',
    mensaje: 'Administra equipos disponibles, tarifas por día y depósitos en garantía.',
    pista: 'Buscar bailarina, revolvedora, rotomartillo...',
    vistas: [{ etiqueta: 'Equipos', icono: 'construction_outlined', vacia: 'Sin equipos registrados para renta.' }],
  },
}

/**
 * The rows need no more than `idUuid`, the one field that the page reads to name them; `dibujar`
 * draws nothing.
 */
const nuevaLista = () => new ListaFiltrada<{ idUuid: string }>({ fuente: () => [], texto: () => [] })

/** Yard, special orders and tools for rent: nothing enters their lists yet, see `sinCaptura` of their modules. */
export default observer(function PantallaConsulta() {
  const { nombre } = useRuta()
  // A route without an entry gets the texts of the yard instead of failing on undefined, so a new
  // route shows its own only once it is in the table.
  const { titulo, mensaje, pista, vistas } = CONSULTAS[nombre] ?? CONSULTAS['/patio-entregas']!
  const lista = useControlador('ListaConsulta', nuevaLista)
  const [elegida, elegir] = useState(0)
  // The type of `vistas` guarantees a first view, which steps in where the index has none: 1
  // exists for '/patio-entregas', but not for a route with a single view.
  const { icono, vacia } = vistas[elegida] ?? vistas[0]
  return (
    <PaginaLista
      lista={lista}
      titulo={titulo}
      icono={vistas[0].icono}
      registros={['registro', 'registros']}
      pista={pista}
      nombre={({ idUuid }) => idUuid}
      dibujar={() => null}
      bajoBuscador={
        vistas.length > 1 && (
          <SelectorSegmentos
            etiqueta="Qué ver"
            valor={elegida}
            opciones={vistas.map((vista, valor) => ({ valor, etiqueta: vista.etiqueta, icono: vista.icono }))}
            alCambiar={elegir}
          />
        )
      }
      vacio={{ icono, titulo: vacia, mensaje: `${mensaje} Por ahora aquí no se puede registrar nada.` }}
    />
  )
})
