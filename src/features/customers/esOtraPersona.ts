import { type Cliente, estaOculto } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerServicioClientes } from './ServicioClientes'

type Datos = Partial<Pick<Cliente, 'aliasCliente' | 'nombreCliente' | 'telefonoCliente'>>

const nombresDe = ({ aliasCliente = '', nombreCliente = '' }: Datos) =>
  [aliasCliente, nombreCliente].map(nombre => sinAcentos(nombre).trim()).filter(Boolean)

/** Who is there already under one of these names, or at this telephone. */
function clienteParecido(clientes: readonly Cliente[], datos: Datos): Cliente | undefined {
  const nombres = new Set(nombresDe(datos))
  const parecidos = clientes.filter(
    cliente =>
      (datos.telefonoCliente && cliente.telefonoCliente === datos.telefonoCliente) ||
      nombresDe(cliente).some(nombre => nombres.has(nombre)),
  )
  return parecidos.find(cliente => !estaOculto(cliente)) ?? parecidos[0]
}

/**
 * Whoever is there twice owes in two places, and has two limits. False when the user goes back to the first record, which no
 * list hides any more then. `idUuid` is that of the new one: it may have been saved already, and nobody told.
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
    estaOculto(otro) && 'Está oculto',
  ]
  const esOtra = await confirmar(
    '¿Es otra persona?',
    `Ya está registrado:\n${senas.filter(Boolean).join(' · ')}`,
    {
      confirmar: 'Sí, es otra',
      cancelar: 'No, es la misma',
    },
  )
  if (!esOtra && estaOculto(otro)) {
    await obtenerServicioClientes().mostrarClientes([otro])
    avisarHecho('Cliente visible de nuevo')
  }
  return esOtra
}

export const YA_REGISTRADO = 'Ya está en tus clientes: búscalo en la lista'
