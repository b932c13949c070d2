import { CLAVE_SIN_CUENTA, sanearClaveEmpresa } from '#data/database/archivosBase'
import { uuidONulo } from '#data/database/ids'
import { leerJson, leerLista } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { abrirEnEspejo } from '../sync/espejo'
import { registrarOperacion } from '../sync/operaciones'

/** Whose network this is, and who may join it. */

/** Where this device alone kept them. */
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

/** All tills of the business know which ones have worked with its account: any of them may become the server. */
export const EQUIPO_CON_CUENTA = 'red_local.equipo.'

async function tuvoCuenta(base: BaseAbierta, equipo: string): Promise<boolean> {
  const [fila] = await base.consultar<{ valor: string | null; hay: number }>(
    `SELECT (SELECT valor FROM sync_estado WHERE clave = ?) valor,
       EXISTS (SELECT 1 FROM sync_hecho WHERE tabla = 'configuracion' AND id = ?) hay`,
    [CLAVE_EQUIPOS, equipo],
  )
  return Boolean(fila?.hay) || leerLista(leerJson(fila?.valor)).includes(equipo)
}

async function anotarConCuenta(equipo: string) {
  const campos = { clave: EQUIPO_CON_CUENTA + equipo }
  const fila = { tabla: 'configuracion', id: equipo, campos, nueva: true as const }
  await registrarOperacion({
    tipo: 'configuracion.guardar',
    titulo: 'Ajustes',
    descripcion: 'Equipo de la tienda',
    enEquipo: tx => abrirEnEspejo(tx, [fila]),
    filas: [fila],
  })
}

/**
 * Why a station that says whose it is gets nothing from this server; nothing where it may come in. One that never had an
 * account may. One that had this business's, and comes without it, belongs to somebody who has left.
 */
export async function motivoDeRechazo(
  base: BaseAbierta | undefined,
  consulta: Record<string, string>,
): Promise<string | undefined> {
  const { negocio = '' } = consulta
  const equipo = uuidONulo(consulta.equipo)
  const nuestro = negocioDeAqui()
  if (negocio && negocio !== nuestro) return nuestro ? OTRO_NEGOCIO : SERVIDOR_SIN_CUENTA
  if (!base || !nuestro || !equipo) return undefined
  if (await tuvoCuenta(base, equipo)) return negocio ? undefined : YA_NO_ES
  if (negocio) await anotarConCuenta(equipo)
  return undefined
}
