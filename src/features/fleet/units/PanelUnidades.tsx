/*
 * Lists the vehicles with their driver, today's distance and condition, and lets them be searched,
 * opened, edited and added. `useUnidades` holds the filtered list and the handle to it, and its
 * result must be passed to `PanelUnidades` as `de`, so that an add button outside the panel can
 * work on the same list. What a tap does, and whether editing and adding are offered, depends on
 * one permission.
 */
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { placaBuscable } from '#business/document/VehiculoVenta'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho } from '#ui/lists/mostrarNuevo'
import { PanelLista } from '#ui/lists/PanelLista'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { modeloDe, obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { cifraCorta } from '../recorrido'
import { recorridoUnidad } from '../recorridoUnidad'
import { abrirFormularioUnidad } from './FormularioUnidad'
import { FotoUnidad } from './FotoUnidad'
import { NOMBRES_CARROCERIA, NOMBRES_CONDICION, textoKm, tonoCondicion } from './textosUnidad'

const nuevaLista = () =>
  new ListaFiltrada<Unidad>({
    fuente: obtenerListaUnidades,
    // The search looks at these five only; colour and driver are on the row but are not found by
    // it. The plates go through `placaBuscable` first, so the search sees its result and not the
    // plates as stored.
    texto: u => [u.nombre, placaBuscable(u.placas), u.marca, u.modelo, u.niv],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })

/**
 * Leaves out what is not known: with no distance today and a consumption of 11.5 it gives `11.5
 * L/100 km`, and with neither an empty string. The litres are an estimate from the distance and
 * this vehicle's own consumption.
 */
function textoHoy({ idUuid, consumo }: Unidad): string {
  const { km, litros } = recorridoUnidad(idUuid, diaLocal(), consumo)
  return [km && `Hoy ${cifraCorta(km)} km · ≈ ${cifraCorta(litros)} L`, consumo && `${consumo} L/100 km`]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Used both for the row and for `leerFila`, so the two tell the same about a vehicle.
 */
const datosDe = (unidad: Unidad) => [
  unidad.placas,
  obtenerListaAsignaciones().textoChofer(unidad.idUuid),
  textoHoy(unidad),
  modeloDe(unidad),
  unidad.color,
  NOMBRES_CARROCERIA[unidad.carroceria],
]

/** The list of vehicles, and the way to another one in it. */
export function useUnidades() {
  const lista = useControlador('UnidadesFiltradas', nuevaLista)
  const refLista = useRef<ManejoLista>(null)
  const agregar = async () => {
    // Resolves when the form closes, and brings nothing if it was left without saving; then the
    // list stays as it is.
    const unidad = await abrirFormularioUnidad()
    if (unidad) mostrarHecho(unidad, lista, refLista)
  }
  return { lista, refLista, agregar }
}

/**
 * Takes the hook's whole result, because list, handle and `agregar` belong together.
 */
interface Props {
  de: ReturnType<typeof useUnidades>
  alAbrir: (unidad: Unidad) => void
}

/** All vehicles of the shop, and who has them today. */
export const PanelUnidades = observer(({ de, alAbrir }: Props) => {
  // Without this permission a tap hands the row's data to `leerFila` instead of opening the
  // vehicle, and both the edit entry and the add button of the empty list are missing.
  const puede = tienePermiso('pag.flota.unidades')
  return (
    <AreaLista>
      <PanelLista
        lista={de.lista}
        refLista={de.refLista}
        registros={['unidad', 'unidades']}
        pista="Buscar por nombre, placas o modelo"
        nombre={({ nombre }) => nombre}
        alAbrir={puede ? alAbrir : unidad => leerFila(unidad.nombre, datosDe(unidad))}
        completas
        dibujar={unidad => (
          <FilaLista
            titulo={unidad.nombre}
            inicio={<FotoUnidad unidad={unidad} />}
            datos={datosDe(unidad)}
            cifra={textoKm(unidad.odometroKm)}
            estado={NOMBRES_CONDICION[unidad.condicion]}
            tono={tonoCondicion(unidad)}
            menu={[
              puede && {
                icono: 'edit_outlined',
                etiqueta: 'Editar',
                // Needs no follow-up like `agregar`, as the vehicle is already in the list.
                alPresionar: () => abrirFormularioUnidad(unidad),
              },
            ]}
          />
        )}
        vacio={{
          icono: 'directions_car_outlined',
          titulo: 'No hay unidades registradas',
          mensaje:
            'Registra los vehículos de tu flotilla para llevar control de odómetro, choferes, recorridos GPS y mantenimiento.',
          ...(puede && { textoBoton: 'Agregar unidad', alPulsar: de.agregar }),
        }}
      />
    </AreaLista>
  )
})
