import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi, mensajeDeError } from '#data/cloud/errores'
import { leerObjeto } from '#data/database/valores'
import { apurarCola } from '#data/sync/cuidarCola'
import { buscarOpcional } from '#registry'
import { avisoError, avisoExito } from '#ui/dialogs/avisos'

const FALLAS: Readonly<Record<string, string>> = {
  sin_destinos: 'La nube aún no sabe a quién enviarlo. Inténtalo otra vez en un momento.',
  avisos_no_disponibles: 'WhatsApp de la nube aún no está listo para este negocio.',
  sin_consentimiento: 'Ninguno de estos números ha aceptado recibir mensajes de WhatsApp.',
  sin_mensajes: 'No hay saldo de mensajes de WhatsApp.',
  sin_permiso: 'Solo el dueño o el encargado pueden enviar la prueba.',
}

/** A first message to all who get notices by WhatsApp, and how many it reached. They have been saved. */
export async function enviarPrueba(): Promise<void> {
  // The message goes to whom the cloud knows: nothing waits for its next try.
  await apurarCola()
  await buscarOpcional('ServicioSincronizacion')?.sincronizar({ bajar: false })
  try {
    const api = new ClienteApi({ conexion: 20_000, recepcion: 30_000 })
    const { enviados } = leerObjeto(await api.post('/v1/avisos/probar', { canal: 'whatsapp' }))
    const cuantos = Math.trunc(Number(enviados)) || 0
    await (cuantos < 1
      ? avisoError('No se envió ningún mensaje. Revisa los números o el saldo de WhatsApp.')
      : avisoExito(`Mensaje de bienvenida enviado a ${cuantos} destinatario(s).`, { titulo: 'Información' }))
  } catch (error) {
    const dicho = error instanceof ErrorApi ? FALLAS[error.codigo] : undefined
    await avisoError(dicho ?? mensajeDeError(error), { error })
  }
}
