import { styled } from '@mui/material/styles'
import { lineaVehiculo } from '#business/document/textosDocumento'
import { SIN_VEHICULO, tieneDatosVehiculo, type VehiculoVenta } from '#business/document/VehiculoVenta'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { type DestinoVehiculo, TEXTOS_DESTINO } from './destinos'

/** A phone is narrower than most names of vehicles: the way to take it off stays in sight. */
const Marco = styled('span')({
  display: 'inline-flex',
  alignItems: 'center',
  minWidth: 0,
  maxWidth: '100%',
  '& > :first-of-type': { minWidth: 0 },
})

interface PropsChip {
  vehiculo: VehiculoVenta
  alCambiar: (vehiculo: VehiculoVenta) => unknown
  para: DestinoVehiculo
}

/** The vehicle that parts are looked for, and the way to another one. */
export function ChipVehiculoVenta({ vehiculo, alCambiar, para }: PropsChip) {
  const puesto = tieneDatosVehiculo(vehiculo)
  const elegir = async () => {
    const { elegirVehiculo } = await import('./elegirVehiculo')
    const otro = await elegirVehiculo(vehiculo, para)
    if (otro) await alCambiar(otro)
  }
  return (
    <Marco>
      <FichaFiltro
        etiqueta={puesto ? lineaVehiculo(vehiculo) : 'Filtrar por vehículo / placa / VIN'}
        icono="directions_car_outlined"
        activo={puesto}
        alCambiar={elegir}
      />
      {puesto && (
        <BotonIcono
          icono="close"
          etiqueta={TEXTOS_DESTINO[para].quitar}
          tamano={18}
          alPresionar={() => alCambiar(SIN_VEHICULO)}
        />
      )}
    </Marco>
  )
}
