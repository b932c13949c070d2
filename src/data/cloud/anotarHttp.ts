import { buscarOpcional } from '#registry'
import {
  codigoLegalPendiente,
  type ErrorApi,
  esRutaNoEncontrada,
  esTokenExpirado,
  type PeticionHecha,
} from './errores'

const linea = ({ metodo, url }: PeticionHecha) => {
  const { pathname, search } = new URL(url)
  return `${metodo} ${pathname}${search}`
}

/** What was sent there is a secret, as a PIN, a key or the code that somebody here waits for, and the answer may repeat it. */
const RESERVADAS =
  /^\/?v1\/(ia|facturacion|avisos|cuenta|empleados|sesion|registro|instalacion|mercadopago\/config)\b/

const volcar = (cuerpo: unknown) => {
  const texto = typeof cuerpo === 'string' ? cuerpo : (JSON.stringify(cuerpo) ?? 'null')
  return texto.length > 400 ? `${texto.slice(0, 400)}…` : texto
}

/** What support reads later: good answers only while the program is being worked on. */
export function anotarRespuesta(peticion: PeticionHecha, estado: number, ms: number) {
  const mensaje = `${estado} ${linea(peticion)} ${ms}ms`
  if (estado < 400) buscarOpcional('ConsolaSistema')?.logAtInfo({ fuente: 'HTTP <<', mensaje })
}

/** One entry for each failed request; none for what was never going to be sent. */
export function anotarFalla(error: ErrorApi, ms: number) {
  const consola = buscarOpcional('ConsolaSistema')
  if (!consola || error.causa || esRutaNoEncontrada(error)) return
  const { peticion, estado, falla } = error
  error.anotado = true
  const legal = codigoLegalPendiente(error)
  const esperada = esTokenExpirado(error) ? 'token_expirado' : legal
  if (esperada)
    return consola.logWarn({ fuente: 'HTTP !!', mensaje: `${linea(peticion)} ${esperada} ${ms}ms` })
  const mensaje = [
    `${linea(peticion)} ${falla ?? 'respuesta'} ${ms}ms${estado ? ` HTTP ${estado}` : ''}`,
    `    URL: ${peticion.url}`,
    estado
      ? `    Respuesta cruda: ${RESERVADAS.test(peticion.ruta) ? '(reservada)' : volcar(error.cuerpo)}`
      : `    Causa cruda: ${error.message}`,
  ].join('\n')
  // A shop without network is no fault of the program.
  if (falla || (estado ?? 0) < 500) consola.logWarn({ fuente: 'HTTP !!', mensaje })
  else consola.logError({ fuente: 'HTTP !!', mensaje })
}
