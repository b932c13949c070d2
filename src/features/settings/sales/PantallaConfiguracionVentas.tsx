/*
 * Lays out the sales settings in two columns and keeps no state of its own: each section reads and
 * stores its own values. The page itself decides just one thing, whether to tell the user that the
 * shop's rules are read-only for him.
 */
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Ajuste } from '#ui/pages/Ajuste'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { puedeEditarEmpresa } from '../company/formularioEmpresa'
import { SeccionAutorizaciones } from './SeccionAutorizaciones'
import { SeccionColoresHistorial } from './SeccionColoresHistorial'
import { SeccionCorteCaja } from './SeccionCorteCaja'
import { SeccionDescuentosGremio } from './SeccionDescuentosGremio'
import { SeccionPieCotizacion } from './SeccionPieCotizacion'
import { SeccionReglasRefaccionaria } from './SeccionReglasRefaccionaria'
import { SeccionReglasVenta } from './SeccionReglasVenta'

/** Rules of selling on this device, and how quotes and the history look. */
export default function PantallaConfiguracionVentas() {
  // The columns share the width 11 to 10. Ajuste gives a section the name of its setting;
  // SeccionDescuentosGremio brings its own, because it may show nothing at all and would otherwise
  // leave an empty wrapper behind.
  return (
    <PaginaColumnas
      titulo="Configuración de ventas"
      icono="tune_rounded"
      introduccion={
        <>
          {!puedeEditarEmpresa() && (
            <CajaAviso tono="aviso">
              Las reglas de la tienda solo las cambia un administrador; aquí las puedes consultar.
            </CajaAviso>
          )}
          El mayoreo se captura en cada artículo (precio + cantidad mínima), no aquí. Las facultades de cada
          vendedor se configuran en Usuarios.
        </>
      }
      peso1={11}
      peso2={10}
      columna1={
        <>
          <SeccionReglasVenta />
          <SeccionDescuentosGremio />
          <SeccionReglasRefaccionaria />
          <Ajuste nombre="corteModo">
            <SeccionCorteCaja />
          </Ajuste>
          <Ajuste nombre="pieCotizacion">
            <SeccionPieCotizacion />
          </Ajuste>
        </>
      }
      columna2={
        <>
          <Ajuste nombre="destinoCodigos">
            <SeccionAutorizaciones />
          </Ajuste>
          <Ajuste nombre="coloresHistorial">
            <SeccionColoresHistorial />
          </Ajuste>
        </>
      }
    />
  )
}
