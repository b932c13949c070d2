import type { AliasArticuloProveedor } from '#business/supplier/recepcion'
import { ClienteApi, CuerpoFormulario } from '#data/cloud/ClienteApi'
import { leerObjeto, leerTexto, textoONulo } from '#data/database/valores'
import type { ParteFormulario } from '#platform/Http'
import type { ArchivoElegido } from '#platform/Sistema'
import { buscarOpcional } from '#registry'
import { type DocumentoCompra, leerDocumentoCompra } from './DocumentoCompra'

const RUTA = '/v1/precarga-compra'
const VUELTAS = 120

/** The cloud reads no more pages at once. */
const MAXIMO = 6

const parteDe = ({ nombre, tipo, bytes }: ArchivoElegido): ParteFormulario => {
  const contentType = tipo.trim().toLowerCase()
  return {
    nombre: 'archivos',
    valor: bytes,
    archivo: nombre.trim() ? nombre : 'documento',
    ...(contentType.includes('/') && { contentType }),
  }
}

interface OpcionesAnalisis {
  /** What the cloud says it is doing. */
  alProgreso: (mensaje: string) => void
  cancelado: () => boolean
  /** Between two questions. */
  espera?: number
}

/**
 * Has the cloud read photos or a PDF of a supplier's paper, which takes it a while. Nothing when it was cancelled, here or
 * there; fails with an error whose message is for the user.
 */
export async function analizarDocumentoCompra(
  archivos: readonly ArchivoElegido[],
  { alProgreso, cancelado, espera = 2000 }: OpcionesAnalisis,
): Promise<DocumentoCompra | undefined> {
  const cliente = new ClienteApi({ conexion: 20_000, recepcion: 60_000 })
  const inicio = leerObjeto(
    await cliente.post(
      `${RUTA}/analizar-async`,
      new CuerpoFormulario(archivos.slice(0, MAXIMO).map(parteDe)),
    ),
  )
  const idTrabajo = leerTexto(inicio.idTrabajo).trim()
  if (!idTrabajo) throw new Error('La nube no empezó a leer el documento')
  alProgreso(textoONulo(inicio.mensajeEstado) ?? 'En cola')
  const trabajo = `${RUTA}/trabajo/${encodeURIComponent(idTrabajo)}`
  for (let vuelta = 0; vuelta < VUELTAS; vuelta++) {
    await new Promise(seguir => setTimeout(seguir, espera))
    if (cancelado()) {
      await cliente.post(`${trabajo}/cancelar`).catch(() => {})
      return undefined
    }
    const { estado, mensajeEstado, errorMsg, ...resto } = leerObjeto(await cliente.get(trabajo))
    const mensaje = textoONulo(mensajeEstado)
    if (mensaje) alProgreso(mensaje)
    if (estado === 'listo' && 'lineas' in resto) return leerDocumentoCompra(resto)
    if (estado === 'error') throw new Error(textoONulo(errorMsg) ?? 'No se pudo leer el documento')
    if (estado === 'cancelado') return undefined
  }
  throw new Error('Tiempo de espera agotado al leer el documento')
}

/** Tells the cloud what the supplier's names stand for, so that it knows them in his next picture. Nobody waits for it. */
export async function ensenarAlias(
  idProveedor: number | undefined,
  alias: readonly AliasArticuloProveedor[],
): Promise<void> {
  if (!alias.length || !buscarOpcional('EstadoSesion')?.token) return
  try {
    await new ClienteApi().post(`${RUTA}/alias`, { idProveedor: idProveedor ?? null, lineas: alias })
  } catch (error) {
    buscarOpcional('ConsolaSistema')?.logError({
      fuente: 'Precarga',
      mensaje: `precarga: no se pudieron guardar los alias: ${error}`,
      traza: error,
    })
  }
}
