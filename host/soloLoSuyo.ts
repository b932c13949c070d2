import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'

type Solicitud = Omit<SolicitudHttp, 'cancelar'>

/** The account, its PIN and its sessions. That a device is in use may be told. */
const CUENTA = /^\/v1\/(cuenta|registro|sesion|sesiones(?!\/pulso$))(\/|$)/
/** Who works in the shop. */
const EQUIPO = /^\/v1\/(empleados|personal)(\/|$)/
const SUBIR = /^\/v1\/sync\/subir$/

const negada = (): RespuestaHttp => ({
  estado: 403,
  encabezados: { 'content-type': 'application/json' },
  cuerpo: new TextEncoder().encode('{"error":"sin_permiso","mensaje":"Sin permiso para esta operación"}'),
})

/** What the owner lets an employee do. A change may name only the columns that it changes. */
const daPermisos = ({ tabla, campos }: Record<string, unknown>) => {
  const { clave, permisos, id_empleado } = leerObjeto(campos)
  return (
    tabla === 'configuracion' &&
    (permisos !== undefined || id_empleado !== undefined || leerTexto(clave).startsWith('permisos_empleado'))
  )
}

/**
 * With somebody else's session: it takes to the cloud what was sold, and changes nothing of his account; a seller changes
 * nobody's rights by it either. A change of rights that its owner left here is refused by itself, as the cloud refuses it from a cashier, and waits for him.
 */
export async function soloLoSuyo(
  solicitud: Solicitud,
  quien: 'encargado' | 'vendedor',
  hacer: (solicitud: Solicitud) => Promise<RespuestaHttp>,
): Promise<RespuestaHttp> {
  const { metodo, url, cuerpo } = solicitud
  // Servers don't agree on what such a path means.
  const ruta = new URL(url).pathname.toLowerCase()
  if (/%|\/\/|;/.test(ruta) && metodo !== 'GET') return negada()
  if (metodo !== 'GET' && CUENTA.test(ruta)) return negada()
  if (quien === 'encargado') return hacer(solicitud)
  if (metodo !== 'GET' && EQUIPO.test(ruta)) return negada()
  if (!SUBIR.test(ruta)) return hacer(solicitud)
  if (cuerpo?.tipo !== 'json') return negada()

  const valor = leerObjeto(cuerpo.valor)
  const cambios = leerObjetos(valor.cambios)
  if (!cambios.some(daPermisos)) return hacer(solicitud)
  const pasan = cambios.filter(cambio => !daPermisos(cambio))
  const respuesta = await hacer({
    ...solicitud,
    cuerpo: { tipo: 'json', valor: { ...valor, cambios: pasan } },
  })
  if (respuesta.estado !== 200) return respuesta
  const datos = leerObjeto(JSON.parse(new TextDecoder().decode(respuesta.cuerpo)))
  const suyos = leerObjetos(datos.resultados)
  const resultados = cambios.map(cambio => {
    if (!daPermisos(cambio)) return suyos.shift()
    const { tabla, id } = cambio
    return { tabla, id, estado: 'rechazado', codigo: 'sin_permiso' }
  })
  return { ...respuesta, cuerpo: new TextEncoder().encode(JSON.stringify({ ...datos, resultados })) }
}
