import { type Cliente, estaOculto } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerServicioClientes } from './ServicioClientes'

type Datos = Partial<Pick<Cliente, 'aliasCliente' | 'nombreCliente' | 'telefonoCliente'>>

const nombresDe = ({ aliasCliente = '', nombreCliente = '' }: Datos) =>
  [aliasCliente, nombreCliente].map(nombre => sinAcentos(nombre).trim()).filter(Boolean)

/** Who is there already under one of these names, or at this telephone; those in sight first. */
function clientesParecidos(clientes: readonly Cliente[], datos: Datos): Cliente[] {
  const nombres = new Set(nombresDe(datos))
  return clientes
    .filter(
      cliente =>
        (datos.telefonoCliente && cliente.telefonoCliente === datos.telefonoCliente) ||
        nombresDe(cliente).some(nombre => nombres.has(nombre)),
    )
    .sort((uno, otro) => Number(estaOculto(uno)) - Number(estaOculto(otro)))
}

const senasDe = (cliente: Cliente) =>
  [
    cliente.telefonoCliente && `Tel. ${cliente.telefonoCliente}`,
    cliente.deudaCliente > 0 && `Debe ${formatearDinero(cliente.deudaCliente)}`,
    estaOculto(cliente) && 'Está oculto',
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * Whoever is there twice owes in two places, and has two limits. So somebody like one who is there is asked about: the answer is
 * that one, whom no list hides any more then, "nuevo", or nothing where the user goes back. `idUuid` is that of the new one: it
 * may have been saved already, and nobody told.
 */
export async function identificarCliente(
  datos: Datos,
  idUuid: string,
): Promise<Cliente | 'nuevo' | undefined> {
  const lista = buscar('ListaClientes')
  await lista.carga
  const parecidos = lista.porUuid(idUuid) ? [] : clientesParecidos(lista.todos, datos)
  if (!parecidos.length) return 'nuevo'
  const quien = await elegirOpcion<Cliente | 'nuevo'>(
    'Ya está registrado',
    [
      ...parecidos.slice(0, 5).map(cliente => ({
        valor: cliente,
        etiqueta: `Es ${nombreVisible(cliente)}`,
        detalle: senasDe(cliente),
        icono: 'person_outlined',
      })),
      { valor: 'nuevo' as const, etiqueta: 'Es otra persona', icono: 'person_add_outlined' },
    ],
    undefined,
    { inesperada: true },
  )
  if (!quien || quien === 'nuevo' || !estaOculto(quien)) return quien
  await obtenerServicioClientes().mostrarClientes([quien])
  avisarHecho('Cliente visible de nuevo')
  return lista.porUuid(quien.idUuid)
}
