import type { Revision } from '#data/access/Derechos'
import type { Porteria } from '#data/access/Porteria'
import { importaQuien } from '#data/access/quienDecide'
import { uuidONulo } from '#data/database/ids'
import { esObjeto, leerJson, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { crearTurno } from '#platform/crearTurno'
import type { RespuestaHttp, SolicitudHttp } from '#platform/Http'
import { negada } from './loPermite'

export const subeFilas = ({ metodo, url }: SolicitudHttp) =>
  metodo !== 'GET' && new URL(url).pathname.toLowerCase().replace(/\/+$/, '').endsWith('/sync/subir')

type Json = Record<string, unknown>

/** What one request makes of a row the next one has to know. */
const enTurno = crearTurno()

/** The cloud gets what was looked at here: it may take ["configuracion"] for that table, and a UUID without its hyphens for the same row. */
const enLimpio = ({ tabla, id, campos }: Json) => ({
  tabla: leerTexto(tabla).trim().toLowerCase(),
  id: uuidONulo(id) ?? leerTexto(id),
  campos: leerObjeto(campos),
})

type Hacer = (solicitud: SolicitudHttp) => Promise<RespuestaHttp>

const SIN_PERMISO = 'sin_permiso'

/**
 * Sends rows to the cloud. Those that don't pass stay here, each refused by itself as the cloud refuses a cashier's: they hold up
 * no other. Where a cashier works with his own session, what the owner has decided here, or lets him decide, goes with the owner's.
 */
export async function subirFilas(
  solicitud: SolicitudHttp,
  porteria: Pick<Porteria, 'revisarSubida' | 'revisarPorElDueno'>,
  hacer: Hacer,
): Promise<RespuestaHttp> {
  if (solicitud.cuerpo?.tipo !== 'json') return negada()
  const valor = leerObjeto(solicitud.cuerpo.valor)
  const cambios = leerObjetos(valor.cambios).map(enLimpio)
  const deAlguien = ({ tabla }: Json) => importaQuien(tabla)
  if (!cambios.some(deAlguien))
    return hacer({ ...solicitud, cuerpo: { tipo: 'json', valor: { ...valor, cambios } } })
  return enTurno(async () => {
    const revision = await porteria.revisarSubida(cambios)
    if ('estado' in revision) return revision
    const { respuesta, datos, resultados } = await subirRevisadas(solicitud, cambios, revision, hacer)
    if (!resultados) return respuesta
    const negadas = cambios.flatMap((cambio, i) =>
      deAlguien(cambio) && resultados[i]?.codigo === SIN_PERMISO ? [i] : [],
    )
    const suyos = negadas.map(i => cambios[i]!)
    const dueno = suyos.length ? await porteria.revisarPorElDueno(suyos).catch(() => undefined) : undefined
    if (dueno) {
      const comoDueno = { ...solicitud, encabezados: conLlave(solicitud, dueno.token) }
      const otra = await subirRevisadas(comoDueno, suyos, dueno, hacer).catch(() => undefined)
      for (const [i, resultado] of otra?.resultados?.entries() ?? []) resultados[negadas[i]!] = resultado
    }
    const dichos = resultados.filter(resultado => resultado !== undefined)
    return {
      ...respuesta,
      cuerpo: new TextEncoder().encode(JSON.stringify({ ...datos, resultados: dichos })),
    }
  })
}

const conLlave = ({ encabezados = {} }: SolicitudHttp, token: string) =>
  Object.fromEntries(
    Object.entries(encabezados).map(([nombre, valor]) =>
      nombre.toLowerCase() === 'authorization' ? [nombre, `Bearer ${token}`] : [nombre, valor],
    ),
  )

/** What became of each row, as far as the cloud says so; nothing where it has answered something else. */
async function subirRevisadas(
  solicitud: SolicitudHttp,
  cambios: readonly Json[],
  { pasan, anotar }: Revision,
  hacer: Hacer,
) {
  const enviados = pasan.filter(fila => fila !== undefined)
  const valor = leerObjeto(solicitud.cuerpo?.tipo === 'json' && solicitud.cuerpo.valor)
  const subir = async (filas: readonly Json[]) => {
    const respuesta = await hacer({
      ...solicitud,
      cuerpo: { tipo: 'json', valor: { ...valor, cambios: filas } },
    })
    return { respuesta, leido: leerJson(new TextDecoder().decode(respuesta.cuerpo)) }
  }
  const { respuesta, leido } = await subir(enviados)
  const datos = leerObjeto(leido)
  if (respuesta.estado !== 200 || !esObjeto(leido)) return { respuesta, datos }
  const dichos = leerObjetos(datos.resultados)
  const suyos: (Json | undefined)[] = enviados.map((_, i) =>
    dichos.length === enviados.length ? dichos[i] : undefined,
  )
  // It only says that some were refused. Of one that comes alone it says which.
  let negadas =
    dichos.length === enviados.length ? 0 : dichos.filter(({ estado }) => estado === 'rechazado').length
  for (const [i, fila] of enviados.entries()) {
    if (!negadas || !importaQuien(fila.tabla)) continue
    const [suyo] = leerObjetos(leerObjeto((await subir([fila])).leido).resultados)
    if (suyo?.estado !== 'rechazado') continue
    suyos[i] = { ...suyo, tabla: fila.tabla, id: fila.id }
    negadas--
  }
  await anotar(enviados.filter((_, i) => suyos[i] && suyos[i].estado !== 'rechazado'))
  const resultados = cambios.map(({ tabla, id }, i) =>
    pasan[i] ? suyos.shift() : { tabla, id, estado: 'rechazado', codigo: SIN_PERMISO },
  )
  return { respuesta, datos, resultados }
}
