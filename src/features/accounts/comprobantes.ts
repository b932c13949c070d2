/** Papers of the shop's payments: other tills open them by what the payment's own row tells of them. */
import { exigirBase } from '#data/database/BaseLocal'
import { leerJson, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { Adjuntos, adjuntosSubidos } from '#data/media/Adjuntos'
import { alCambiarTabla } from '#data/sync/Cambios'
import { registrarOperacion } from '#data/sync/operaciones'

const DE = 'movimiento_cuenta'

/** Those of one movement, as this device keeps them. */
export const comprobantesDe = (id: string): Adjuntos => new Adjuntos({ de: DE, id })

/** A paper that another till has put into the cloud. */
export interface ComprobanteNube {
  readonly token: string
  readonly nombre: string
  readonly tipo: string
}

export const leerComprobantes = (valor: unknown): ComprobanteNube[] =>
  leerObjetos(typeof valor === 'string' ? leerJson(valor) : valor).flatMap(uno => {
    const token = leerTexto(uno.token)
    return token ? [{ token, nombre: leerTexto(uno.nombre), tipo: leerTexto(uno.tipo) }] : []
  })

/** Tells of the papers that have reached the cloud since. */
export async function anunciarComprobantes(): Promise<void> {
  const subidos = await adjuntosSubidos(DE)
  if (!subidos.length) return
  const filas = await exigirBase().consultar<{ id: string; json: string }>(
    "SELECT id, json FROM sync_hecho WHERE tabla = 'movimientos_deuda' AND id IN (SELECT value FROM json_each(?))",
    [JSON.stringify(subidos.map(({ idRegistro }) => idRegistro))],
  )
  const cambios = filas.flatMap(({ id, json }) => {
    const dichos = leerComprobantes(leerObjeto(leerJson(json)).comprobantes)
    // In place of what another till has told, both would contradict each other for ever.
    const faltan = subidos.filter(
      ({ idRegistro, tokenNube }) => idRegistro === id && !dichos.some(({ token }) => token === tokenNube),
    )
    if (!faltan.length) return []
    const suyos = faltan.map(({ tokenNube, nombre, tipo }) => ({ token: tokenNube, nombre, tipo }))
    return [
      { tabla: 'movimientos_deuda', id, campos: { comprobantes: JSON.stringify([...dichos, ...suyos]) } },
    ]
  })
  if (cambios.length)
    await registrarOperacion({
      tipo: 'proveedor.ajuste',
      descripcion: 'Comprobantes de pagos',
      filas: cambios,
    })
}

/** From now on, whenever one has been uploaded, or that for which it was uploaded has been saved. */
export function cuidarComprobantes(): void {
  let enCurso = Promise.resolve()
  const anunciar = () => {
    enCurso = enCurso.then(anunciarComprobantes).catch(() => {})
  }
  alCambiarTabla('registros_locales', ({ guardadas }) => {
    if (guardadas.some(({ tipo }) => tipo === 'adjunto')) anunciar()
  })
  // A photo is mostly in the cloud before somebody has typed the rest of the payment.
  alCambiarTabla('sync_hecho', ({ guardadas }) => {
    if (guardadas.some(({ tabla }) => tabla === 'movimientos_deuda')) anunciar()
  })
  anunciar()
}
