/*
 * Offers a switch that turns location use on or off for this phone. It shows the opposite of
 * gpsDesactivado, and each change is applied before the user is told about it.
 */
import { observer } from 'mobx-react-lite'
import { apagarGps, gpsDesactivado } from '#features/fleet/puertas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Interruptor } from '#ui/fields/Interruptor'
import { olvidarNegativaUbicacion } from '../modules/permisosDispositivo'
import type { FilaAjustes } from './ajustesGenerales'

/** Who runs the shop may leave his own phone out of the monitoring. */
export const GpsTelefono = observer(({ titulo }: FilaAjustes) => {
  const apagado = gpsDesactivado()
  const cambiar = async (encendido: boolean) => {
    // Turning it on drops the remembered refusal first, so that an earlier no doesn't stand in the
    // way of asking again.
    if (encendido) olvidarNegativaUbicacion()
    // The parameter means "off", hence the negation: switching on passes false.
    await apagarGps(!encendido)
    mostrarAviso(
      'GPS',
      encendido
        ? 'GPS activado: se pedirá la ubicación de este teléfono.'
        : 'GPS desactivado en este teléfono: ya no se pedirá ni se enviará tu ubicación.',
    )
  }
  return (
    <Interruptor
      etiqueta={titulo}
      detalle={
        apagado
          ? 'Apagado: no se pide ni se envía tu ubicación. Solo para administrador.'
          : 'Pide la ubicación al abrir la app y la envía al monitoreo.'
      }
      valor={!apagado}
      alCambiar={cambiar}
    />
  )
})
