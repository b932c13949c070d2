/*
 * Puts the fleet's tabs together from two permissions and keeps the choice of tab and vehicle in
 * the address. Choosing a vehicle in the list writes it there with the tab it came from, and the
 * detail tab reads both to show it and to offer a way back. The tabs show a skeleton until
 * vehicles, assignments, day sheets and faults have each loaded or failed. The day sheet tab is
 * there whatever the permissions.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { tienePermiso } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useEntrada } from '#nav/routes/pagina'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { Pestanas } from '#ui/pages/Pestanas'
import { PanelHoja } from './day-sheet/PanelHoja'
import { obtenerListaAsignaciones } from './ListaAsignaciones'
import { obtenerListaFallos, obtenerListaHojasDia } from './ListaHojasDia'
import { obtenerListaUnidades } from './ListaUnidades'
import { actualizarRecorridos, mantenerUbicaciones } from './traerUbicaciones'
import { PanelRecorridos } from './trips/PanelRecorridos'
import { PanelAsignaciones } from './units/PanelAsignaciones'
import { PanelDetalle } from './units/PanelDetalle'
import { PanelUnidades, useUnidades } from './units/PanelUnidades'

/** Until then a vehicle that somebody has would seem to be free, and one that broke down in order. */
const seSabeComoEstan = () =>
  [obtenerListaUnidades(), obtenerListaAsignaciones(), obtenerListaHojasDia(), obtenerListaFallos()]
    // All are asked for at once.
    .map(({ cargada, falla }) => cargada || falla)
    .every(Boolean)

/** The vehicles of the shop: who has them, and what was done to them. */
export default observer(function PantallaFlota() {
  const entrada = useEntrada()
  const administra = tienePermiso('pag.flota.unidades')
  const asigna = tienePermiso('acc.flota.asignar')
  // Passed as the effect itself, so it starts once when the screen appears, and what it returns is
  // the cleanup when the screen goes.
  useEffect(mantenerUbicaciones, [])
  /** `desde`: the tab where it was chosen, and to which a step back leads. */
  const { unidad: elegida = '', desde = '' } = entrada.consulta
  // What is passed in comes last and wins: `ver({ unidad })` goes to the detail tab, while the way
  // back passes its own `pestana` and empties `unidad` and `desde`. The rest of the address stays.
  const ver = (cual: Record<string, string>) =>
    entrada.fijarDestino({ ...entrada.consulta, pestana: 'detalle', ...cual }, entrada.argumentos)
  // An address without a tab counts as Unidades, as that is where an administrator begins. On
  // other tabs both the button and F4 for a new vehicle are gone.
  const agrega = administra && (entrada.consulta.pestana ?? 'unidades') === 'unidades'
  const unidades = useUnidades()
  const alta = { etiqueta: 'Nueva unidad', alPresionar: unidades.agregar }
  // The hook is called at each drawing, with an empty list when there is nothing to add, because
  // hooks may not be skipped.
  useAtajos(10, agrega ? [{ tecla: 'F4', etiqueta: alta.etiqueta, accion: alta.alPresionar }] : [], {
    titulo: 'Flota',
  })
  // The order matters: without `inicial` the first tab that remains is the one shown. A missing
  // permission leaves `false` in the list, which the filter at the end takes out.
  const pestanas = [
    (administra || asigna) && {
      clave: 'unidades',
      etiqueta: 'Unidades',
      icono: 'directions_car_outlined',
      contenido: () => (
        <PanelUnidades de={unidades} alAbrir={({ idUuid }) => ver({ unidad: idUuid, desde: 'unidades' })} />
      ),
    },
    administra && {
      clave: 'detalle',
      etiqueta: 'Detalle',
      icono: 'info_outlined',
      contenido: () => (
        <PanelDetalle
          elegida={elegida}
          alElegir={unidad => ver({ unidad })}
          alVolver={desde ? () => ver({ pestana: desde, unidad: '', desde: '' }) : undefined}
        />
      ),
    },
    asigna && {
      clave: 'asignaciones',
      etiqueta: 'Asignaciones',
      icono: 'person_pin_outlined',
      contenido: () => <PanelAsignaciones />,
    },
    (administra || asigna) && {
      clave: 'recorridos',
      etiqueta: 'Recorridos',
      icono: 'route',
      contenido: () => <PanelRecorridos />,
    },
    {
      clave: 'hoja',
      etiqueta: 'Hoja del día',
      icono: 'assignment_outlined',
      contenido: () => <PanelHoja />,
    },
  ].filter(pestana => pestana !== false)
  // Waiting replaces only the contents, so keys and labels stay and the tabs do not jump. A list
  // that failed counts as known, or the skeleton would never go.
  return (
    <Pestanas
      titulo="Flota"
      icono="local_shipping_outlined"
      pestanas={
        seSabeComoEstan()
          ? pestanas
          : pestanas.map(pestana => ({ ...pestana, contenido: () => <ListaEsqueleto /> }))
      }
      // Who only assigns drivers begins with where they went.
      inicial={administra || !asigna ? undefined : 'recorridos'}
      acciones={[
        accionActualizar('Flota', actualizarRecorridos),
        agrega && { icono: 'add', estilo: 'principal' as const, ...alta },
      ]}
    />
  )
})
