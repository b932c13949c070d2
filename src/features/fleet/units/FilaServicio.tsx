/*
 * Draws one entry of a vehicle's service history as a list row: its name, the details that were
 * filled in, its cost, and buttons for its papers and for editing. The papers come from a
 * controller kept per service, so the number on the row and the viewer behind the clip button use
 * one list. Tapping the row does the same as its edit button.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { verAdjuntos } from '#ui/files/verAdjuntos'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { nombreServicio, type Servicio } from '../ListaServicios'
import type { Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'
import { abrirServicio } from './DialogoServicio'
import { textoKm } from './textosUnidad'

/**
 * Gives `false` for a missing or empty value, so that no label stands with nothing behind it:
 * `con('Serie', 'A1')` is `Serie: A1`, `con('Serie', '')` is `false`.
 */
const con = (nombre: string, valor?: string) => Boolean(valor) && `${nombre}: ${valor}`

/** What was done to a vehicle, and its papers. */
export const FilaServicio = observer(({ servicio, unidad }: { servicio: Servicio; unidad: Unidad }) => {
  const { idUuid, tipo, titulo, fecha, odometroKm, mecanico, marcaPieza, proveedor, numeroSerie } = servicio
  const { costo, notas, garantiaPieza, garantiaServicio } = servicio
  const nombre = nombreServicio(servicio)
  // The UUID is in the key because a history has many rows on one page, and each needs its own
  // papers.
  const papeles = useControlador(`PapelesServicio-${idUuid}`, () => papelesDe('flota_servicio', idUuid))
  const cuantos = papeles.todos.length + papeles.deOtros.length
  return (
    <FilaLista
      completa
      icono="build_outlined"
      titulo={nombre}
      datos={[
        fechaCorta(fecha),
        tipo !== 'OTRO' && titulo,
        odometroKm > 0 && `Odómetro ${textoKm(odometroKm)}`,
        con('Mecánico', mecanico),
        con('Marca', marcaPieza),
        con('Proveedor', proveedor),
        con('Serie', numeroSerie),
        con('Garantía pieza', garantiaPieza && fechaCorta(garantiaPieza)),
        con('Garantía servicio', garantiaServicio && fechaCorta(garantiaServicio)),
        cuantos > 0 && contar(cuantos, ['documento', 'documentos']),
        notas,
      ]}
      cifra={costo !== undefined && formatearDinero(costo)}
      botonesFijos
      botones={[
        {
          icono: 'attach_file',
          etiqueta: `Documentos de ${nombre} (${cuantos})`,
          alPresionar: () => verAdjuntos(`Documentos · ${nombre}`, papeles),
        },
        {
          icono: 'edit_outlined',
          etiqueta: `Editar ${nombre}`,
          alPresionar: () => abrirServicio(unidad, servicio),
        },
      ]}
      alTocar={() => abrirServicio(unidad, servicio)}
    />
  )
})
