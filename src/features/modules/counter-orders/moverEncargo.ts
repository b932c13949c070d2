/*
 * Moves an order to another state and tells its customer that the part has come. The two are
 * independent: changing the state sends no message.
 */
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { plataforma } from '#platform/Plataforma'
import { avisarHecho } from '#ui/dialogs/avisos'
import { soloDigitos } from '#ui/fields/textoCampo'
import { avisoDeLlegada, type Encargo, obtenerEncargos } from './ListaEncargos'

/**
 * Takes the state first, so that the result can serve as an action on an order. The branch is
 * written just on arrival; for other states the spread adds nothing and the stored one stays.
 * Callers should go on with the order it returns.
 */
export const pasarA =
  (estado: Encargo['estado']) =>
  (encargo: Encargo): Promise<Encargo> =>
    obtenerEncargos().cambiarUnaVez(encargo, 'estado', {
      estado,
      movido: new Date(),
      ...(estado === 'recibido' && { sucursal: idSucursalActual() ?? '' }),
    })

/** He comes for it when he knows that it is there. */
export async function avisarLlegada(encargo: Encargo): Promise<void> {
  const texto = avisoDeLlegada(encargo)
  const copiar = async () => {
    await plataforma().sistema.copiar(texto)
    avisarHecho('Aviso copiado al portapapeles para enviar por WhatsApp.')
  }
  const { telefono } = encargo
  // An empty or short number cannot be written to, so the text is copied; otherwise copiar goes
  // along as the fallback.
  return soloDigitos(telefono).length >= 10 ? abrirWhatsApp(telefono, texto, copiar) : copiar()
}
