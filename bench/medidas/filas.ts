/*
 * Has the page read the products and report its total time, its longest pause and the number of
 * rows, then reads the product table directly with SQLite for comparison.
 */
import path from 'node:path'
import Sqlite from 'better-sqlite3'
import { enPagina } from '../enPagina'
import { type Medida, mediana, ms } from '../Medida'

const consulta = 'SELECT * FROM articulo_cache'

/** All products, from the disk to objects in the page. */
export default (async ({ host, carpeta, navegador }) => {
  const pagina = await enPagina(navegador, await host(), 'filas')
  const { total, pausa, filas } = await pagina.medir<{ total: number; pausa: number; filas: number }>()
  const db = new Sqlite(path.join(carpeta(), 'bases', 'orvan_offline_local.db'), { readonly: true })
  // `all()` builds an object for each row, as the page's reading does; preparing the statement is
  // part of the time.
  const directo = await mediana(3, () => db.prepare(consulta).all())
  db.close()
  return [
    {
      nombre: `Leer ${filas.toLocaleString('es-MX')} productos en la página`,
      cifra: ms(total),
      alternativa: `${ms(directo)} SQLite sin página`,
    },
    {
      nombre: 'La pausa más larga de la página mientras tanto',
      cifra: ms(pausa),
      alternativa: '50 ms se notan',
    },
  ]
}) satisfies Medida
