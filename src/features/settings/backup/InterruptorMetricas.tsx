import { observer } from 'mobx-react-lite'
import { cumple } from '#nav/access/permisos'
import { buscar } from '#registry'
import { Interruptor } from '#ui/fields/Interruptor'
import { permitirMetricas, seEnvianMetricas } from './enviarMetricasCatalogo'

/** The one exception to what never leaves the shop, for its owner to allow. */
export const InterruptorMetricas = observer(() =>
  buscar('EstadoSesion').token && cumple({ claves: '' }) ? (
    <Interruptor
      etiqueta="Mejorar catálogo sugerido"
      detalle="Al respaldar, manda nombres, códigos y costos de tus productos (sin precios de venta ni clientes)."
      valor={seEnvianMetricas()}
      alCambiar={permitirMetricas}
    />
  ) : null,
)
