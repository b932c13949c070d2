import { EncabezadoPagina } from '#ui/EncabezadoPagina'
import { RejillaAjustes } from '#ui/RejillaAjustes'
import { SeccionCorteCaja } from './SeccionCorteCaja'
import { SeccionReglasVenta } from './SeccionReglasVenta'

/** Rules of selling on this device. Each control saves itself. */
export default function PantallaConfiguracionVentas() {
  return (
    <>
      <EncabezadoPagina titulo="Configuración de ventas" icono="tune_rounded" />
      <RejillaAjustes
        peso1={11}
        peso2={10}
        columna1={<SeccionReglasVenta />}
        columna2={<SeccionCorteCaja />}
      />
    </>
  )
}
