/*
 * Hides, shows and deletes customers, with the questions and notices that go with it. Deleting
 * looks at containers first and balances second, then asks for confirmation, then for permission,
 * and only then calls the service; whoever has a balance is left out, and if nobody else remains,
 * hiding is offered instead. The exported functions answer true once the service has done
 * something and false where someone declined or a rule stood in the way.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { type Cliente, estaOculto, tieneSaldo } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { envasesPorCliente } from '#business/document/envases'
import { avisarHecho, avisoValidacion } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { obtenerServicioClientes } from '../ServicioClientes'

/**
 * Hiding and deleting ask for the same permission, under this key.
 */
const CLAVE = 'acc.clientes.eliminar'
const SIN_PIN =
  'Puedes eliminar/ocultar sin PIN si te habilitan "Eliminar / ocultar clientes" en el panel de permisos.'

/**
 * One customer goes by name in quotes, several by their count: "Ana" or 3 clientes.
 */
const quienes = (clientes: readonly Cliente[]) =>
  clientes.length === 1 ? `"${nombreVisible(clientes[0]!)}"` : `${clientes.length} clientes`

/**
 * What the permission request shows: the action, then who. A single customer also gets his number,
 * as in #4 Ana, which tells apart two of the same name.
 */
const lineas = (accion: string, clientes: readonly Cliente[]) => [
  accion,
  clientes.length === 1 ? `#${clientes[0]!.idCliente} ${nombreVisible(clientes[0]!)}` : quienes(clientes),
]

/**
 * One line for each customer. An amount that isn't above zero leaves `false` in its place, which
 * the filter drops before joining, so who only owes reads as a name and one amount.
 */
const saldos = (clientes: readonly Cliente[]) =>
  clientes.map(c =>
    [
      nombreVisible(c),
      c.deudaCliente > 0 && `debe ${formatearDinero(c.deudaCliente)}`,
      c.saldoFavor > 0 && `tiene ${formatearDinero(c.saldoFavor)} a favor`,
    ]
      .filter(Boolean)
      .join(' · '),
  )

/** Their money would be forgotten with them. Out of sight, they still stand among those who owe. */
async function ocultarConSaldo(clientes: readonly Cliente[]): Promise<boolean> {
  const porque = `No se puede eliminar a ${quienes(clientes)}: su cuenta se perdería.`
  // Those who are all hidden already gain nothing from the offer to hide, so they just get the
  // reason.
  if (clientes.every(estaOculto)) return avisoValidacion(porque).then(() => false)
  const [tienen, deben] = clientes.length === 1 ? ['Tiene', 'debe'] : ['Tienen', 'deben']
  // Cobranza is mentioned only if somebody owes; money in a customer's favour alone doesn't bring
  // it up.
  const deuda = clientes.some(({ deudaCliente }) => deudaCliente > 0)
  const ocultar = await confirmar(
    `${tienen} saldo pendiente`,
    `${porque} ¿Ocultar en su lugar?${deuda ? ` Lo que ${deben} sigue en Cobranza.` : ''}`,
    { confirmar: 'Ocultar', tituloDetalle: 'Con saldo pendiente', detalles: saldos(clientes) },
  )
  return ocultar && ocultarConPermiso(clientes)
}

/** Who owes, or has money here, stays. */
export async function eliminarClientes(marcados: readonly Cliente[]): Promise<boolean> {
  const envases = await envasesPorCliente()
  // A single customer with containers stops the whole batch, before anything is asked or deleted.
  const suyos = marcados.find(({ idUuid }) => envases.has(idUuid))
  if (suyos)
    return avisoValidacion(
      `${nombreVisible(suyos)} aún tiene envases (${envases.get(suyos.idUuid)}). Registra primero su devolución o su pérdida.`,
    ).then(() => false)
  // Of three marked, one of them with a balance, two go on to be deleted and the third is only
  // named in the question as staying.
  const clientes = marcados.filter(uno => !tieneSaldo(uno))
  const seQuedan = marcados.filter(tieneSaldo)
  if (!clientes.length) return ocultarConSaldo(seQuedan)
  const seguro = await confirmar(
    'ELIMINAR PERMANENTEMENTE',
    `¿Borrar definitivamente a ${quienes(clientes)}? No se puede deshacer.`,
    {
      confirmar: 'Eliminar',
      destructiva: true,
      ...(seQuedan.length > 0 && {
        tituloDetalle: 'Se quedan, porque tienen saldo pendiente',
        detalles: saldos(seQuedan),
      }),
    },
  )
  if (!seguro) return false
  // Asked for after the confirmation, so that nobody fetches a PIN for something that is then
  // called off. The permission names only those who will be deleted.
  const permiso = await pedirPermiso(CLAVE, {
    titulo: 'Eliminar cliente · PIN',
    lineas: lineas('Eliminar cliente permanente', clientes),
    mensaje: SIN_PIN,
  })
  if (!permiso) return false
  await obtenerServicioClientes().eliminarClientes(clientes, permiso)
  avisarHecho(clientes.length === 1 ? 'Cliente eliminado' : `${clientes.length} clientes eliminados`)
  return true
}

export async function ocultarClientes(clientes: readonly Cliente[]): Promise<boolean> {
  const seguro = await confirmar(
    'Ocultar cliente',
    `¿Ocultar a ${quienes(clientes)}? Deja de verse en las listas; se puede volver a mostrar.`,
    { confirmar: 'Ocultar' },
  )
  return seguro && ocultarConPermiso(clientes)
}

/**
 * Both ways of hiding end here, after their own question: the plain one and the one offered
 * instead of deletion.
 */
async function ocultarConPermiso(clientes: readonly Cliente[]): Promise<boolean> {
  const permiso = await pedirPermiso(CLAVE, {
    titulo: 'Ocultar cliente · PIN',
    lineas: lineas('Ocultar cliente', clientes),
    mensaje: SIN_PIN,
  })
  if (!permiso) return false
  await obtenerServicioClientes().ocultarClientes(clientes, permiso)
  avisarHecho(clientes.length === 1 ? 'Cliente oculto' : `${clientes.length} clientes ocultos`)
  return true
}

/**
 * Showing again loses nothing, so it asks neither for confirmation nor for permission.
 */
export async function mostrarClientes(clientes: readonly Cliente[]): Promise<boolean> {
  await obtenerServicioClientes().mostrarClientes(clientes)
  avisarHecho(
    clientes.length === 1 ? 'Cliente visible de nuevo' : `${clientes.length} clientes visibles de nuevo`,
  )
  return true
}
