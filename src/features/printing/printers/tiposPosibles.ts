import { alcanzaImpresoras, hayBluetoothLe } from '../puertosImpresora'

/** The ways to a printer that this machine has: a browser alone knows no devices of the network. */
export const tiposPosibles = (sistema: { etiqueta: string; icono: string }) => [
  ...(alcanzaImpresoras() || hayBluetoothLe()
    ? [{ valor: 'BLUETOOTH', etiqueta: 'Bluetooth', icono: 'bluetooth' } as const]
    : []),
  ...(alcanzaImpresoras() ? [{ valor: 'RED', etiqueta: 'Red', icono: 'lan_outlined' } as const] : []),
  { valor: 'SISTEMA', ...sistema } as const,
]
