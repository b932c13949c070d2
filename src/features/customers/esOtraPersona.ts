import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { sinAcentos } from '#ui/text/sinAcentos'

type Datos = Partial<Pick<Cliente, 'aliasCliente' | 'nombreCliente' | 'telefonoCliente'>>

const nombresDe = ({ aliasCliente = '', nombreCliente = '' }: Datos) =>
  [aliasCliente, nombreCliente].map(nombre => sinAcentos(nombre).trim()).filter(Boolean)

/** Who is there already under one of these names, or at this telephone. */
function clienteParecido(clientes: readonly Cliente[], datos: Datos): Cliente | undefined {
  const nombres = new Set(nombresDe(datos))
  return clientes.find(
    cliente =>
      (datos.telefonoCliente && cliente.telefonoCliente === datos.telefonoCliente) ||
      nombresDe(cliente).some(nombre => nombres.has(nombre)),
  )
}

/**
 * Whoever is there twice owes in two places, and has two limits. False when the user goes back to the first record. `idUuid` is
 * that of the new one: it may have been saved already, and nobody told.
 */
export async function esOtraPersona(datos: Datos, idUuid: string): Promise<boolean> {
  const lista = buscar('ListaClientes')
  await lista.carga
  const otro = lista.porUuid(idUuid) ? undefined : clienteParecido(lista.todos, datos)
  if (!otro) return true
  const { telefonoCliente, deudaCliente } = otro
  const senas = [
    nombreVisible(otro),
    telefonoCliente && `Tel. ${telefonoCliente}`,
    deudaCliente > 0 && `Debe ${formatearDinero(deudaCliente)}`,
  ]
  return confirmar('¿Es otra persona?', `Ya está registrado:\n${senas.filter(Boolean).join(' · ')}`, {
    confirmar: 'Sí, es otra',
    cancelar: 'No, es la misma',
  })
}

export const YA_REGISTRADO = 'Ya está en tus clientes: búscalo en la lista'
