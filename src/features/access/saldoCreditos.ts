/*
 * Asks the cloud for two balances and writes them as one short line. Each reader sends its own
 * request, swallows a failure of it and passes the field it finds through the same conversion.
 * What couldn't be read travels on as undefined until the text leaves it out.
 */
import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto, leerRealFlexible } from '#data/database/valores'

const DESDE_SIEMPRE = '2000-01-01T00:00:00Z'

/** What an account has left to spend in the cloud. Missing is what that doesn't tell. */
export interface Creditos {
  readonly timbres: number | undefined
  readonly mensajes: number | undefined
}

/** Numbers may come as text. */
const entero = (valor: unknown): number | undefined => {
  const numero = leerRealFlexible(valor)
  // Cuts toward zero, so 12.7 becomes 12 and not 13. What isn't a number stays undefined, never 0.
  return numero === undefined ? undefined : Math.trunc(numero)
}

const clienteSaldo = () => new ClienteApi({ conexion: 8000, recepcion: 12_000, renovarEn401: false })

async function leerSaldoMensajes(): Promise<number | undefined> {
  const { saldo } = leerObjeto(
    await clienteSaldo()
      .get('/v1/mensajes')
      .catch(() => {}),
  )
  return entero(saldo)
}

async function leerSaldoTimbres(): Promise<number | undefined> {
  const { resumen } = leerObjeto(
    await clienteSaldo()
      .get('/v1/timbres/movimientos', { consulta: { desde: DESDE_SIEMPRE, limite: '1' } })
      .catch(() => {}),
  )
  return entero(leerObjeto(resumen).disponibles)
}

export async function leerCreditos(): Promise<Creditos> {
  // Both requests run side by side. Each reader catches its own failed request, so one balance is
  // still told when the other doesn't come.
  const [timbres, mensajes] = await Promise.all([leerSaldoTimbres(), leerSaldoMensajes()])
  return { timbres, mensajes }
}

/** "Timbres: 12 · WhatsApp: 40" */
export const textoCreditos = ({ timbres, mensajes }: Creditos): string =>
  [timbres !== undefined && `Timbres: ${timbres}`, mensajes !== undefined && `WhatsApp: ${mensajes}`]
    .filter(Boolean)
    .join(' · ')
