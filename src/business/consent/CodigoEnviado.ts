import { acceso } from '#data/access/acceso'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { apurarCola } from '#data/sync/cuidarCola'
import { buscarOpcional } from '#registry'
import { destinoCodigos, textoDestino } from './destinoCodigos'

/** Somebody stands there and waits. */
const PRONTO = { conexion: 8000, recepcion: 15_000 }

const FALLAS: Record<string, string> = {
  sin_destinos: 'La nube aún no sabe a dónde enviarlo. Inténtalo otra vez en un momento.',
  avisos_no_disponibles: 'WhatsApp o correo de la plataforma no está disponible.',
  sin_consentimiento: 'El número de autorización no tiene consentimiento de WhatsApp.',
  sin_mensajes: 'No hay saldo de mensajes de WhatsApp.',
}

/** Three lines of a message: what for, and the code. */
function lineasMensaje(lineas: readonly string[], codigo: string): string[] {
  const todas = [...lineas.filter(linea => linea.trim()), `Este es el Codigo de Autorizacion *_${codigo}_*`]
  while (todas.length < 3) todas.unshift('Autorización Tiendora')
  return [...todas.slice(0, 2), todas.at(-1)!]
}

type Envio = { bien: boolean; texto: string }

/** A code that the owner gets as a message. Nobody on this device is shown it: whoever keeps the door knows it. */
export class CodigoEnviado {
  private constructor(
    /** Whom it goes to, as a record may name him. */
    readonly destino: string,
    /** What stands for it here. */
    private readonly vale: string,
  ) {}

  /** Nothing where no message can leave: without network, account or somebody to send it to. */
  static async preparar(): Promise<CodigoEnviado | undefined> {
    const monitor = buscarOpcional('MonitorConexion')
    if (monitor?.revisada && !monitor.enLinea) return undefined
    await buscarOpcional('ConfiguracionNegocio')?.carga
    const destino = textoDestino(destinoCodigos())
    if (!destino || !buscarOpcional('EstadoSesion')?.token) return undefined
    return new CodigoEnviado(destino, await acceso().nuevoCodigo())
  }

  /** Nothing where the internet has gone meanwhile. */
  async enviar(lineas: readonly string[]): Promise<Envio | undefined> {
    try {
      await new ClienteApi(PRONTO).post('/v1/avisos/autorizacion', {
        codigo: this.vale,
        lineas: lineasMensaje(lineas, this.vale),
      })
      const texto = 'Código enviado. Pídeselo al dueño o al número/correo configurado y escríbelo aquí.'
      return { bien: true, texto }
    } catch (error) {
      const { falla, codigo } = error instanceof ErrorApi ? error : { falla: undefined, codigo: '' }
      if (falla) return undefined
      // The owner has named one here a moment ago; it doesn't wait for its next try.
      if (codigo === 'sin_destinos')
        void apurarCola().then(() => buscarOpcional('ServicioSincronizacion')?.sincronizar({ bajar: false }))
      return { bien: false, texto: FALLAS[codigo] ?? 'No se pudo enviar el código.' }
    }
  }

  probar = (texto: string) => acceso().probarCodigo(this.vale, texto)
}
