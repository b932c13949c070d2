/** Who takes a chosen vehicle over, and what that is called there. */
export const TEXTOS_DESTINO = {
  ticket: {
    titulo: 'Vehículo / unidad del ticket',
    fijar: 'Fijar en el ticket',
    aplicar: 'Aplicar al ticket',
    quitar: 'Quitar vehículo del ticket',
  },
  lista: {
    titulo: 'Vehículo',
    fijar: 'Ver lo que le queda',
    aplicar: 'Ver lo que le queda',
    quitar: 'Quitar vehículo',
  },
}
export type DestinoVehiculo = keyof typeof TEXTOS_DESTINO
