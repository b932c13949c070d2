import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto, leerRealFlexible } from '#data/database/valores'

const DESDE_SIEMPRE = '2000-01-01T00:00:00Z'

/** Numbers may come as text. */
const entero = (valor: unknown): number | undefined => {
  const numero = leerRealFlexible(valor)
  return numero === undefined ? undefined : Math.trunc(numero)
}

const clienteSaldo = () => new ClienteApi({ conexion: 8000, recepcion: 12_000, renovarEn401: false })

/** Messages that are left; nothing where the cloud doesn't tell. */
export async function leerSaldoMensajes(): Promise<number | undefined> {
  const { saldo } = leerObjeto(
    await clienteSaldo()
      .get('/v1/mensajes')
      .catch(() => {}),
  )
  return entero(saldo)
}

/** Stamps and messages that are left, in words; nothing where the cloud doesn't tell. */
export async function leerSaldoCreditos(): Promise<string> {
  const [timbres, mensajes] = await Promise.all([
    clienteSaldo()
      .get('/v1/timbres/movimientos', { consulta: { desde: DESDE_SIEMPRE, limite: '1' } })
      .catch(() => {}),
    leerSaldoMensajes(),
  ])
  return [
    textoSaldo('Timbres', leerObjeto(leerObjeto(timbres).resumen).disponibles),
    textoSaldo('WhatsApp', mensajes),
  ]
    .filter(Boolean)
    .join(' · ')
}

function textoSaldo(nombre: string, saldo: unknown): string {
  const quedan = entero(saldo)
  return quedan === undefined ? '' : `${nombre}: ${quedan}`
}
