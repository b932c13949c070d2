import { pedirPermiso } from '#business/consent/pedirPermiso'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { obtenerCascos } from './ListaCascos'
import { deshacerRecepcion } from './recibirCasco'

/**
 * The cloud refuses that this old part came, and nobody sends it again: there it is still owed, and its deposit would be paid out once
 * more. Nothing where none was.
 */
export async function retirarCasco(idUuid: string): Promise<boolean | undefined> {
  await obtenerCascos().carga
  const casco = obtenerCascos().porUuid(idUuid)
  if (!casco || casco.tipo === 'pendiente_devolver' || !casco.importeReembolsado) return undefined
  const { nombrePieza, nombreCliente, importeReembolsado } = casco
  const acepta = await confirmar(
    'Deshacer recepción',
    `La nube no la acepta. Si no se vuelve a enviar, se deshace aquí.\n\nEl casco de ${nombrePieza} se vuelve a deber, y los ${formatearDinero(importeReembolsado)} de su depósito regresan.`,
    { confirmar: 'Deshacer', destructiva: true },
  )
  const lineas = [nombrePieza, nombreCliente].filter(Boolean)
  const permiso =
    acepta && (await pedirPermiso('acc.cascos_cambio.mutar', { titulo: 'Cascos a cambio', lineas }))
  if (permiso) await deshacerRecepcion(casco, permiso)
  return Boolean(permiso)
}
