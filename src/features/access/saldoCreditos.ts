import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto } from '#data/database/valores'

const DESDE_SIEMPRE = '2000-01-01T00:00:00Z'

const clienteSaldo = () => new ClienteApi({ conexion: 8000, recepcion: 12_000, renovarEn401: false })

/** Messages that are left; nothing where the cloud doesn't tell. */
export async function leerSaldoMensajes(): Promise<number | undefined> {
  const { saldo } = leerObjeto(
    await clienteSaldo()
      .get('/v1/mensajes')
      .catch(() => {}),
  )
  return typeof saldo === 'number' ? Math.trunc(saldo) : undefined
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

const textoSaldo = (nombre: string, saldo: unknown) =>
  typeof saldo === 'number' && `${nombre}: ${Math.trunc(saldo)}`
