import { ClienteApi } from '#data/cloud/ClienteApi'
import { leerObjeto, leerTexto } from '#data/database/valores'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'
import { type ConfiguracionIa, leerConfiguracionIa } from './ConfiguracionIa'

const RUTA = '/v1/ia/config'
/** The cloud is told how long an engine may take, and needn't tell it back: the next save would undo what was chosen. */
const claveEspera = () => `app.ia.espera.${claveUsuarioEmpresa()}`

export interface ResultadoPruebaIa {
  readonly ok: boolean
  readonly mensaje: string
}

/** An engine as it is to be from now on. */
interface ProveedorIaGuardar {
  readonly proveedor: string
  readonly modelo: string
  readonly activo: boolean
  /** Counted from 1. */
  readonly orden: number
  /** Without one the cloud keeps what it has. */
  readonly apiKey?: string
  readonly borrarLlave?: true
}

interface AjustesIa {
  readonly proveedores: readonly ProveedorIaGuardar[]
  readonly ocrLocalActivo: boolean
  readonly timeoutMs: number
}

/** Only what was typed: without it the cloud takes what it has. */
export const soloEscrito = (campos: Readonly<Record<string, string>>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(campos).flatMap(([campo, valor]) => (valor.trim() ? [[campo, valor.trim()]] : [])),
  )

/**
 * The settings of the AI, which live in the cloud. Keys go straight there: what waits in a queue lies on
 * this device.
 */
export class ServicioConfigIa {
  async cargarConfigIa(): Promise<ConfiguracionIa> {
    const respuesta = leerObjeto(await new ClienteApi().get(RUTA))
    const timeoutMs = respuesta.timeoutMs ?? plataforma().preferencias.leer(claveEspera())
    return leerConfiguracionIa({ ...respuesta, timeoutMs })
  }

  async guardarConfigIa(ajustes: AjustesIa): Promise<void> {
    await new ClienteApi().put(RUTA, ajustes)
    // It is saved, whatever this device can keep.
    await plataforma()
      .preferencias.guardar(claveEspera(), ajustes.timeoutMs)
      .catch(() => {})
  }

  /** Tries the key that is typed, or the one that is kept. */
  async probarLlaveProveedor(proveedor: string, apiKey: string, modelo: string): Promise<ResultadoPruebaIa> {
    const ruta = `/v1/ia/probar/${encodeURIComponent(proveedor)}`
    const respuesta = leerObjeto(
      await new ClienteApi({ recepcion: 60_000 }).post(ruta, soloEscrito({ apiKey, modelo })),
    )
    const ok = respuesta.ok === true
    return { ok, mensaje: leerTexto(respuesta.mensaje) || (ok ? '' : 'La llave no funciona') }
  }
}
