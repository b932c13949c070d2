import { PaginaSinCuenta as Pagina } from '#ui/pages/PaginaSinCuenta'

/** Cards are charged by the cloud: who has no account there has nothing to set up or to look at. */
export const PaginaSinCuenta = ({ titulo }: { titulo: string }) => (
  <Pagina
    titulo={titulo}
    icono="point_of_sale"
    que="Cobra con tarjeta desde la caja"
    mensaje="El monto se envía a la terminal Point, y la venta se registra al aprobarse el pago. Para eso tu negocio necesita una cuenta."
  />
)
