import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto } from '#data/database/valores'

const DESDE_SIEMPRE = '2000-01-01T00:00:00Z'

/** Stamps and messages that are left, in words; nothing where the cloud doesn't tell. */
export async function leerSaldoCreditos(): Promise<string> {
  const api = new ClienteApi({ conexion: 8000, recepcion: 12_000, renovarEn401: false })
  const [timbres, mensajes] = await Promise.all([
    api.get('/v1/timbres/movimientos', { consulta: { desde: DESDE_SIEMPRE, limite: '1' } }).catch(() => {}),
    api.get('/v1/mensajes').catch(() => {}),
  ])
  return [
    textoSaldo('Timbres', leerObjeto(leerObjeto(timbres).resumen).disponibles),
    textoSaldo('WhatsApp', leerObjeto(mensajes).saldo),
  ]
    .filter(Boolean)
    .join(' · ')
}

const textoSaldo = (nombre: string, saldo: unknown) =>
  typeof saldo === 'number' && `${nombre}: ${Math.trunc(saldo)}`
