/*
 * Shows one segment of the vehicle catalogue as a searchable page and starts the ways of changing
 * it. The CatalogoVehicular controller holds the segment and the list, and being an observer the
 * page redraws with them. Adding, editing and applying a preset list run in dialogs, while a row's
 * button hides or shows a vehicle at once. The same two actions, preset list and add, serve the
 * toolbar, the empty catalogue and a search without results, so a change to either object shows in
 * all three places.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { usePantallaAngosta } from '#ui/pantalla'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo } from '../textos'
import { aplicarPrelista } from './aplicarPrelista'
import { CatalogoVehicular } from './CatalogoVehicular'
import { vehiculoEscrito } from './clasificarConsulta'
import { editarVehiculo } from './editarVehiculo'
import { ocultarVehiculo } from './guardarVehiculo'
import { iconoVehiculo, OPCIONES_SEGMENTO, SEGMENTOS } from './segmentos'

/**
 * A single button whose meaning turns on the present state: leaving out the second argument of
 * ocultarVehiculo hides, and false shows again.
 */
const botones = (vehiculo: VehiculoCatalogo) => [
  vehiculo.oculto
    ? { icono: 'visibility', etiqueta: 'Mostrar', alPresionar: () => ocultarVehiculo(vehiculo, false) }
    : { icono: 'visibility_off', etiqueta: 'Ocultar', alPresionar: () => ocultarVehiculo(vehiculo) },
]

/**
 * One row. A vehicle of a single year shows just 2015, one of several 2012-2019. The false that
 * stands in for "Oculto" on a visible vehicle is left for FilaLista to pass over.
 */
const dibujar = (vehiculo: VehiculoCatalogo) => {
  const { marca, modelo, anioDesde, anioHasta, motor, versionSubmodelo, oculto } = vehiculo
  return (
    <FilaLista
      icono={oculto ? 'visibility_off_outlined' : iconoVehiculo(vehiculo)}
      titulo={`${marca} ${modelo}`}
      datos={[oculto && 'Oculto', motor, versionSubmodelo]}
      cifra={anioDesde === anioHasta ? anioDesde : `${anioDesde}-${anioHasta}`}
      botones={botones(vehiculo)}
    />
  )
}

/** The vehicles for which the shop has parts. */
export default observer(function PantallaCatalogoVehicular() {
  const catalogo = useControlador('CatalogoVehicular', () => new CatalogoVehicular())
  const { segmento, lista } = catalogo
  const textos = SEGMENTOS[segmento]
  const angosta = usePantallaAngosta()
  const prelista = {
    icono: 'checklist',
    etiqueta: `Aplicar ${textos.prelista}`,
    // Takes the segment of this render, so the list applied is the one that the label names.
    alPresionar: () => aplicarPrelista(segmento),
  }
  const agregar = {
    icono: 'add',
    etiqueta: textos.agregar,
    alPresionar: async () => {
      // What was searched for goes into the form just where the search found nothing: "honda
      // odyssey 2015" opens it with make, model and both years filled in. With results on view,
      // false is spread, which adds no field, and the form gets the segment alone.
      const nuevo = await editarVehiculo(undefined, {
        segmento,
        ...(lista.visibles.length === 0 && vehiculoEscrito(lista.busqueda)),
      })
      // It may have become one of another kind, or of another name than was searched for.
      if (nuevo) catalogo.mostrar(nuevo)
      return nuevo
    },
  }
  const segmentos = (
    <SelectorSegmentos
      etiqueta="Segmento"
      valor={segmento}
      opciones={OPCIONES_SEGMENTO}
      alCambiar={catalogo.fijarSegmento}
    />
  )
  // The segment selector is handed over in one of two places: beside the search box on a wide
  // screen, under it on a narrow one. The other place gets false.
  return (
    <PaginaLista
      lista={lista}
      titulo="Catálogo vehicular"
      icono="directions_car_outlined"
      registros={['vehículo', 'vehículos']}
      pista={textos.buscar}
      alta={agregar}
      acciones={[prelista]}
      juntoABuscador={!angosta && segmentos}
      bajoBuscador={angosta && segmentos}
      nombre={etiquetaVehiculo}
      dibujar={dibujar}
      alAbrir={vehiculo => void editarVehiculo(vehiculo)}
      vacio={{
        icono: textos.icono,
        titulo: `Aún no hay ${textos.varios} en tu catálogo`,
        mensaje: 'Empieza con los más comunes de México, y agrega los que falten.',
        textoBoton: prelista.etiqueta,
        alPulsar: prelista.alPresionar,
        otra: agregar,
      }}
      sinResultados={
        <EnFila style={{ justifyContent: 'center' }}>
          <Boton variante="tonal" {...prelista} />
          <Boton {...agregar} />
        </EnFila>
      }
    />
  )
})
