/*
 * Plays a slow reading of a purchase ticket. Asking for it only starts a count at zero; each later
 * question about the job raises the count, and after enough of them the answer is built from up to
 * three products of the business plus a freight line. The counts live in this module, so the whole
 * process shares them and they are lost when it ends.
 */
import { randomUUID } from 'node:crypto'
import { Rechazo } from './Rechazo'
import { type ConSesion, exigirArchivos } from './rutas'

/** How often each job has been asked for. */
const trabajos = new Map<string, number>()
const VUELTAS = 2

/** Sees no picture: whatever it is given is a ticket for some of the shop's own products, written as suppliers do. */
export const rutasCompras: ConSesion = {
  'POST /v1/precarga-compra/analizar-async': pedido => {
    exigirArchivos(pedido, 'archivos')
    const idTrabajo = randomUUID()
    trabajos.set(idTrabajo, 0)
    return { idTrabajo, mensajeEstado: 'En cola' }
  },
  'GET /v1/precarga-compra/trabajo/:id': ({ nube, partes }, { id_negocio }) => {
    const vueltas = trabajos.get(partes.id!)
    if (vueltas === undefined) throw new Rechazo(404, 'no_encontrado')
    trabajos.set(partes.id!, vueltas + 1)
    // vueltas is the count before this question: 0 and 1 answer pages 1 and 2, and from 2 on the
    // job is ready, however often it is asked.
    if (vueltas < VUELTAS) return { estado: 'en_proceso', mensajeEstado: `Leyendo página ${vueltas + 1}` }
    const productos = nube.almacen.todas<{ json: string }>(
      "SELECT json FROM filas WHERE id_negocio = ? AND tabla = 'productos' ORDER BY id LIMIT 3",
      id_negocio,
    )
    // Only the first line may carry a barcode, and the third has its name cut to nine characters,
    // so the others can be matched by their text alone.
    const lineas = productos.map(({ json }, i) => {
      const { nombre, codigo_barras, costo } = JSON.parse(json)
      return {
        codigo: i === 0 ? (codigo_barras ?? '') : '',
        descripcion: i === 2 ? String(nombre).slice(0, 9).toUpperCase() : String(nombre).toUpperCase(),
        cantidad: i + 2,
        costoUnitario: Number(costo) || 10,
      }
    })
    lineas.push({ codigo: '', descripcion: 'FLETE', cantidad: 1, costoUnitario: 50 })
    // With costs 10, 20 and none this gives 2 × 10 + 3 × 20 + 4 × 10 + 50 = 170, since a missing
    // or zero cost counts as 10.
    const total = lineas.reduce((suma, linea) => suma + linea.cantidad * linea.costoUnitario, 0)
    return {
      estado: 'listo',
      nombreMotor: 'la nube de prueba',
      documento: { proveedorTexto: 'ABARROTES DEL CENTRO', folio: '1742', preciosIncluyenIva: true, total },
      lineas,
      advertencias: ['El ticket está arrugado: revisa las cantidades.'],
    }
  },
  'POST /v1/precarga-compra/trabajo/:id/cancelar': ({ partes }) => {
    // Once the count is gone, asking for the job gives 404.
    trabajos.delete(partes.id!)
    return {}
  },
  'POST /v1/precarga-compra/alias': ({ cuerpo }) => ({ guardados: [cuerpo.lineas].flat().length }),
}
