import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { buscarOpcional } from '#registry'
import { codigoAlAzar } from './codigoAlAzar'
import { destinoCodigos, textoDestino } from './destinoCodigos'

const INTENTOS = 5
/** Somebody stands there and waits. */
const PRONTO = { conexion: 8000, recepcion: 15_000 }

const FALLAS: Record<string, string> = {
  sin_destinos: 'La nube aún no sabe a dónde enviarlo. Inténtalo otra vez en un momento.',
  avisos_no_disponibles: 'WhatsApp o correo de la plataforma no está disponible.',
  sin_consentimiento: 'El número de autorización no tiene consentimiento de WhatsApp.',
  sin_mensajes: 'No hay saldo de mensajes de WhatsApp.',
}

/** Three lines of a message: what for, and the code. */
function lineasMensaje(lineas: readonly string[], codigo: number): string[] {
  const todas = [...lineas.filter(linea => linea.trim()), `Este es el Codigo de Autorizacion *_${codigo}_*`]
  while (todas.length < 3) todas.unshift('Autorización Tiendora')
  return [...todas.slice(0, 2), todas.at(-1)!]
}

type Envio = { bien: boolean; texto: string }

/**
 * A code that the owner gets as a message. Nobody on this device is shown it: it stays in here, where it can only be
 * tried, and not often.
 */
export class CodigoEnviado {
  readonly #codigo = codigoAlAzar(1000, 9999)
  #intentos = INTENTOS

  /** `destino`: whom it goes to, as a record may name him. */
  private constructor(readonly destino: string) {}

  /** Nothing where no message can leave: without network, account or somebody to send it to. */
  static async preparar(): Promise<CodigoEnviado | undefined> {
    const monitor = buscarOpcional('MonitorConexion')
    if (monitor?.revisada && !monitor.enLinea) return undefined
    await buscarOpcional('ConfiguracionNegocio')?.carga
    const destino = textoDestino(destinoCodigos())
    return destino && buscarOpcional('EstadoSesion')?.token ? new CodigoEnviado(destino) : undefined
  }

  /** Nothing where the internet has gone meanwhile. */
  async enviar(lineas: readonly string[]): Promise<Envio | undefined> {
    try {
      const codigo = String(this.#codigo)
      await new ClienteApi(PRONTO).post('/v1/avisos/autorizacion', {
        codigo,
        lineas: lineasMensaje(lineas, this.#codigo),
      })
      const texto = 'Código enviado. Pídeselo al dueño o al número/correo configurado y escríbelo aquí.'
      return { bien: true, texto }
    } catch (error) {
      const { falla, codigo } = error instanceof ErrorApi ? error : { falla: undefined, codigo: '' }
      if (falla) return undefined
      // The owner has named one here a moment ago.
      if (codigo === 'sin_destinos')
        void buscarOpcional('ServicioSincronizacion')?.sincronizar({ bajar: false })
      return { bien: false, texto: FALLAS[codigo] ?? 'No se pudo enviar el código.' }
    }
  }

  /** Nobody gets there by trying: after a few wrong ones it is good for nothing. */
  probar(texto: string): 'bien' | 'mal' | 'agotado' {
    if (this.#intentos <= 0) return 'agotado'
    if (Number(texto.trim()) === this.#codigo) return 'bien'
    return --this.#intentos > 0 ? 'mal' : 'agotado'
  }
}
