/*
 * Puts a unit of the buyer's fleet on the sale as its vehicle. While the sale lacks an answer it
 * draws a band with a chip for each unit and a way to refuse; after that, one button opens a menu
 * of the same units. Both ways end in usar or in dejarSinVehiculo. Nothing is remembered here: the
 * answer lives on the sale, so drawing the selector again doesn't repeat the question.
 */
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import {
  etiquetaUnidad,
  nombreUnidad,
  type VehiculoFlotaCliente,
} from '#business/customer/PerfilTallerCliente'
import { leerVehiculoVenta, tieneDatosVehiculo } from '#business/document/VehiculoVenta'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { hallarVehiculo } from '#features/autoparts/puertas'
import { etiquetaVehiculo } from '#features/autoparts/textos'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { marca } from '#nav/keyboard/marcas'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import type { PestanaVenta } from '../PestanaVenta'

const Banda = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 6,
  padding: '6px 10px',
  borderRadius: 12,
  background: palette.marca.suave,
  color: palette.marca.enSuave,
  fontSize: 13.5,
}))

/** Takes a unit of the customer's fleet as the vehicle of the sale: asked once, later from a menu. */
export const SelectorUnidadFlota = observer(({ venta }: { venta: PestanaVenta }) => {
  const { comprador, vehiculo, faltaVehiculo } = venta
  const unidades = comprador.perfil?.vehiculos ?? []
  // No profile, an empty fleet or the module not in use: in each case nothing is drawn.
  if (!unidades.length || !moduloEnUso('compatibilidad')) return null

  const usar = (unidad: VehiculoFlotaCliente) => {
    const { anio, idVehiculoCatalogo } = unidad
    const nombre = nombreUnidad(unidad)
    const { vehiculos } = obtenerRefacciones()
    // The id noted on the unit goes first. Only when it finds nothing are name and year compared,
    // and then among the active vehicles.
    const enCatalogo =
      vehiculos.porUuid(idVehiculoCatalogo.trim()) ?? hallarVehiculo(nombre, anio, vehiculos.activos)
    // The two fields after the spread must stay there to win over those of the unit. A match gives
    // its id and label; without one the id is undefined and the label is the unit's name, or
    // "Unidad" if that is empty. Year and plate come along from the unit.
    venta.fijarVehiculo(
      leerVehiculoVenta({
        ...unidad,
        idVehiculo: enCatalogo?.idUuid,
        etiquetaVehiculo: enCatalogo ? etiquetaVehiculo(enCatalogo) : nombre || 'Unidad',
      }),
    )
  }
  if (faltaVehiculo)
    return (
      <Banda role="group" aria-label="¿Usar una unidad de su flota?">
        <span>¿Usar una unidad de su flota?</span>
        {unidades.map(unidad => (
          <Chip
            key={unidad.id}
            size="small"
            label={etiquetaUnidad(unidad)}
            onClick={() => usar(unidad)}
            {...marca('boton', etiquetaUnidad(unidad))}
          />
        ))}
        <Boton variante="texto" etiqueta="Ahora no" alPresionar={venta.dejarSinVehiculo} />
      </Banda>
    )
  const elegir = async () => {
    // "Sin vehículo" is offered only when there is a vehicle to take off.
    const unidad = await elegirOpcion<VehiculoFlotaCliente | 'ninguna'>('Desde flota del cliente', [
      ...unidades.map(una => ({ valor: una, etiqueta: etiquetaUnidad(una), icono: 'garage_outlined' })),
      ...(tieneDatosVehiculo(vehiculo)
        ? [{ valor: 'ninguna', etiqueta: 'Sin vehículo', icono: 'block' } as const]
        : []),
    ])
    // Without an answer neither branch runs, and the sale keeps the vehicle it had.
    if (unidad === 'ninguna') venta.dejarSinVehiculo()
    else if (unidad) usar(unidad)
  }
  // The button also shows what was chosen. The vehicle of the sale is passed off as a unit, with
  // its label as the alias, so that it reads like the entries of the menu.
  return (
    <div>
      <Boton
        variante="texto"
        icono="garage_outlined"
        etiqueta={
          tieneDatosVehiculo(vehiculo)
            ? etiquetaUnidad({ ...vehiculo, aliasUnidad: vehiculo.etiquetaVehiculo })
            : 'Desde flota del cliente'
        }
        alPresionar={elegir}
      />
    </div>
  )
})
