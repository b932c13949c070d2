import { EncabezadoPagina } from '#ui/paginas/EncabezadoPagina'
import { RejillaAjustes } from '#ui/paginas/RejillaAjustes'
import { SeccionColoresHistorial } from './SeccionColoresHistorial'
import { SeccionCorteCaja } from './SeccionCorteCaja'
import { SeccionPieCotizacion } from './SeccionPieCotizacion'
import { SeccionReglasVenta } from './SeccionReglasVenta'

/** Rules of selling on this device, and how quotes and the history look. */
export default function PantallaConfiguracionVentas() {
  return (
    <>
      <EncabezadoPagina titulo="Configuración de ventas" icono="tune_rounded" />
      <RejillaAjustes
        peso1={11}
        peso2={10}
        columna1={
          <>
            <SeccionReglasVenta />
            <SeccionCorteCaja />
            <SeccionPieCotizacion />
          </>
        }
        columna2={<SeccionColoresHistorial />}
      />
    </>
  )
}
