/*
 * Writes 20,000 work sheets straight into the database of a shop folder, then starts the shop on
 * it and times opening their list twice in the same page. The filling comes before the start, so
 * the program meets the sheets as existing data. The second opening shows what is left once the
 * page has read them.
 */
import path from 'node:path'
import Sqlite from 'better-sqlite3'
import { v7 } from 'uuid'
import { uuidDerivado } from '#data/database/ids'
import { Tienda } from '../../e2e/Tienda'
import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import { type Medida, ms } from '../Medida'

const HOJAS = 20_000
const INFORME = `<p>${'Se revisó el equipo y se cambió la pieza. '.repeat(95)}</p>`

/** Years of work for customers: sheets with their report and two materials each; one in fifty is still open. */
export function llenar(carpeta: string, clientes: readonly string[]) {
  const db = new Sqlite(path.join(carpeta, 'bases', 'orvan_offline_local.db'))
  const fila = db.prepare("INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES (?, ?, ?, '')")
  // `id` is spread last, so the JSON carries the same id as its row, whatever `campos` holds.
  const poner = (tabla: string, id: string, campos: object) =>
    fila.run(tabla, id, JSON.stringify({ ...campos, id }))
  // One transaction for all 80,000 rows, four per sheet; a commit for each row would wait on the
  // disk every time.
  db.transaction(() => {
    for (let i = 0; i < HOJAS; i++) {
      const [id, cable, visita] = [v7(), v7(), v7()]
      // Sheets 0, 50, 100 and so on stay open, 400 in all. Only the closed ones get a closing
      // date, a sale and charged materials.
      const abierta = i % 50 === 0
      poner('crm_servicios', id, {
        titulo: `Servicio ${i}`,
        tipo: ['SOFTWARE', 'CCTV', 'COTIZACION'][i % 3],
        estado: abierta ? 'ABIERTA' : 'CERRADA',
        fecha_cierre: abierta ? null : new Date(Date.now() - i * 3_600_000).toISOString(),
        id_cliente: clientes[i % 900],
        informe: INFORME,
      })
      // Derived from the sheet's id instead of drawn at random, so the same sheet leads to the
      // same settings row.
      const aparte = uuidDerivado('crm.hoja', id)
      // The charged quantities, 3 and 1, repeat those of the two material rows below; change them
      // together.
      poner('configuracion', aparte, {
        clave: `crm.hoja.${aparte}`,
        registro: id,
        ...(!abierta && { id_venta: v7(), materiales_cobrados: JSON.stringify({ [cable]: 3, [visita]: 1 }) }),
      })
      const linea = { id_servicio: id, precio_unitario: 100 }
      poner('crm_materiales', cable, { ...linea, descripcion: 'CABLE', cantidad: 3 })
      poner('crm_materiales', visita, { ...linea, descripcion: 'VISITA', cantidad: 1 })
    }
  })()
  db.close()
}

/** The list of work sheets of a shop that has written them for years. */
export default (async ({ datos, carpeta, navegador }) => {
  const llena = carpeta()
  llenar(
    llena,
    datos.clientes.map(({ idUuid }) => idUuid),
  )
  const tienda = new Tienda(llena)
  await tienda.iniciar()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  await pagina.goto(tienda.direccion)
  await pagina.getByRole('button', { name: CIFRAS_DEL_DIA }).waitFor({ timeout: 120_000 })
  // Sets the address and looks at the page's text after each frame until a sheet's title is in it.
  // The clock runs in the page, so calls from Node don't count.
  const abrir = () =>
    pagina.evaluate(async () => {
      const inicio = performance.now()
      location.assign('#/hojas-trabajo')
      while (!document.body.textContent.includes('Servicio '))
        await new Promise(listo => requestAnimationFrame(() => setTimeout(listo)))
      return performance.now() - inicio
    })
  const primera = await abrir()
  // The list has to be gone before the second opening, or its old text would end the loop at once.
  await pagina.evaluate(() => location.assign('#/'))
  await pagina.locator('[data-lugar]').first().waitFor()
  const otra = await abrir()
  await contexto.close()
  await tienda.borrar()
  return [
    { nombre: `Abrir ${HOJAS.toLocaleString('es-MX')} hojas de trabajo, la primera vez`, cifra: ms(primera) },
    { nombre: '  … y otra vez', cifra: ms(otra), alternativa: 'límite 200 ms' },
  ]
}) satisfies Medida
