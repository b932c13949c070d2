import { CLAVE_SIN_CUENTA, sanearClaveEmpresa } from '#data/database/archivosBase'
import { leerJson, leerLista } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'

/** Whose network this is, and who may join it. */

const CLAVE_EQUIPOS = 'lan.equipos_con_cuenta'
const OTRO_NEGOCIO = 'Este equipo trabaja con la cuenta de otro negocio: no se une a esta tienda.'
const SERVIDOR_SIN_CUENTA =
  'El Servidor Local trabaja sin cuenta. Inicia sesión ahí con la cuenta de tu negocio.'
const YA_NO_ES =
  'Este equipo ya no es de esta tienda. Para volver a unirlo, inicia sesión con la cuenta del negocio.'

/** The business for which this device works, as its file is called; "" without an account. */
export function negocioDeAqui(): string {
  const { claveEmpresa } = buscarOpcional('BaseLocal') ?? {}
  const clave = claveEmpresa ?? sanearClaveEmpresa(buscarOpcional('EstadoAcceso')?.cuentaLigada)
  return clave === CLAVE_SIN_CUENTA ? '' : clave
}

/**
 * Why a station that says whose it is gets nothing from this server; nothing where it may come in. One that never had an
 * account may. One that had this business's, and comes without it, belongs to somebody who has left.
 */
export async function motivoDeRechazo(
  base: BaseAbierta | undefined,
  { negocio = '', equipo = '' }: Record<string, string>,
): Promise<string | undefined> {
  const nuestro = negocioDeAqui()
  if (negocio && negocio !== nuestro) return nuestro ? OTRO_NEGOCIO : SERVIDOR_SIN_CUENTA
  if (!base || !nuestro || !equipo) return undefined
  const [fila] = await base.consultar<{ valor: string }>('SELECT valor FROM sync_estado WHERE clave = ?', [
    CLAVE_EQUIPOS,
  ])
  const conCuenta = leerLista(leerJson(fila?.valor))
  if (conCuenta.includes(equipo)) return negocio ? undefined : YA_NO_ES
  if (negocio)
    await base.ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [
      CLAVE_EQUIPOS,
      JSON.stringify([...conCuenta, equipo]),
    ])
  return undefined
}
