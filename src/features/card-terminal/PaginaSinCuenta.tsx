import { abrirRuta } from '#nav/routes/navegador'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'

/** Cards are charged by the cloud: who has no account there has nothing to set up or to look at. */
export const PaginaSinCuenta = ({ titulo }: { titulo: string }) => (
  <>
    <EncabezadoPagina titulo={titulo} icono="point_of_sale" />
    <TarjetaEstadoVacio
      icono="point_of_sale"
      titulo="Cobra con tarjeta desde la caja"
      mensaje="El monto se envía a la terminal Point, y la venta se registra al aprobarse el pago. Para eso tu negocio necesita una cuenta."
      textoBoton="Crear cuenta o iniciar sesión"
      alPulsar={() => abrirRuta('/auth-usuarios', { argumentos: { vincular: true } })}
    />
  </>
)
