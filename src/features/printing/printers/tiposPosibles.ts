import { alcanzaImpresoras, hayBluetoothLe } from '../puertosImpresora'

/** Printers that this machine can reach: a browser alone knows no devices of the network. */
export const tiposPosibles = <T extends { readonly valor: string }>(tipos: readonly T[]): T[] =>
  tipos.filter(({ valor }) => {
    if (valor === 'RED') return alcanzaImpresoras()
    return valor !== 'BLUETOOTH' || alcanzaImpresoras() || hayBluetoothLe()
  })
