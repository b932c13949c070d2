import { devolverAnticipo } from '#business/drawer/anticipos'
import type { ParteOperacion } from '#data/records/Registros'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { cobrarEncargo } from '#features/pos/puertas'
import { plataforma } from '#platform/Plataforma'
import { avisarHecho } from '#ui/dialogs/avisos'
import { soloDigitos } from '#ui/fields/textoCampo'
import { avisoDeLlegada, type Encargo, folioDe, obtenerEncargos } from './ListaEncargos'

export const pasarA =
  (estado: Encargo['estado']) =>
  (encargo: Encargo, ademas?: ParteOperacion): Promise<Encargo> =>
    obtenerEncargos().cambiarUnaVez(encargo, 'estado', { estado }, ademas)

/** He comes for it when he knows that it is there. */
export async function avisarLlegada(encargo: Encargo): Promise<void> {
  const texto = avisoDeLlegada(encargo)
  if (soloDigitos(encargo.telefono).length >= 10) return abrirWhatsApp(encargo.telefono, texto)
  await plataforma().sistema.copiar(texto)
  avisarHecho('Aviso copiado al portapapeles para enviar por WhatsApp.')
}

/** He pays what is left, and takes it along. */
export function liquidar(encargo: Encargo): Promise<void> {
  const { idUuid: id, anticipo, cliente, nombreCliente, articulo, pieza: nombre, cantidad, precio } = encargo
  return cobrarEncargo({
    encargo: { tipo: 'encargo', id, titulo: `Encargo ${folioDe(encargo)}`, anticipo },
    cliente,
    nombreCliente,
    lineas: [articulo ? { articulo, cantidad, precio } : { nombre, cantidad, precio }],
  })
}

export async function cancelarEncargo(encargo: Encargo): Promise<void> {
  const nombre = `Encargo ${folioDe(encargo)}`
  const devuelto = await devolverAnticipo({ id: encargo.idUuid, nombre, monto: encargo.anticipo })
  if (!devuelto) return
  await pasarA('cancelado')(encargo, devuelto)
  avisarHecho(`${nombre} cancelado`)
}
