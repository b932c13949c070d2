import { EncabezadoPagina } from '#ui/EncabezadoPagina'

export const SeccionVentas = () => <EncabezadoPagina titulo="Historial" icono="receipt_long_rounded" />
