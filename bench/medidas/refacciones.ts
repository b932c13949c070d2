/*
 * Runs the parts search in Node, without a browser. It fills a test database with part sheets,
 * vehicles and equivalent codes for each product, times the loading of the parts index, and then
 * times a search for every prefix of some typical questions. Last it changes one sheet and times
 * the next search, which has to cope with the change.
 */
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { IndiceRefacciones } from '#features/autoparts/IndiceRefacciones'
import { prelistaDe } from '#features/autoparts/vehicles/prelistas'
import { IndiceBusqueda } from '#features/catalogue/search/IndiceBusqueda'
import { type Medida, ms } from '../Medida'

const PREGUNTAS = [
  'balata tsuru 2004',
  'filtro vw jetta',
  'amortiguador delantero versa 2015',
  'GP-1593',
  'EQ1-300',
  'bujia nissan 2001',
  'bateria para aveo',
]
const VEHICULOS_POR_PIEZA = 5
const CODIGOS_POR_PIEZA = 2

/** Each product with a part sheet, vehicles and other makers' codes. */
async function llenar(uuids: readonly string[]) {
  const vehiculos = prelistaDe('auto_camioneta')
  const fila = (tabla: string, json: { id: string } & Record<string, unknown>) => ({
    tabla,
    id: json.id,
    json: JSON.stringify(json),
    updatedAt: '',
  })
  // Vehicles are saved first, since the applications below refer to them by id.
  await guardarEnEquipo(tx => {
    for (const { idUuid: id, marca, modelo, anioDesde, anioHasta } of vehiculos)
      tx.guardar(
        'sync_hecho',
        fila('vehiculos_catalogo', { id, marca, modelo, anio_desde: anioDesde, anio_hasta: anioHasta }),
      )
  })
  // Each product adds eight rows: a sheet, five vehicles and two codes. Batches of 5,000 products
  // keep a transaction to 40,000 rows.
  for (let desde = 0; desde < uuids.length; desde += 5000)
    await guardarEnEquipo(tx => {
      for (const [j, id_producto] of uuids.slice(desde, desde + 5000).entries()) {
        // Position in the whole list, not in the batch: j = 3 in the second batch is 5003. Part
        // numbers and codes stay distinct that way.
        const i = desde + j
        const id = nuevoUuid()
        const ficha = { id, clave: `refaccion.ficha.${id}`, id_producto, numero_parte: `GP-${i}` }
        tx.guardar('sync_hecho', fila('configuracion', { ...ficha, marca_pieza: `MARCA${i % 40}` }))
        for (let k = 0; k < VEHICULOS_POR_PIEZA; k++) {
          // Spreads the vehicles without randomness, so each run has the same links: product 2
          // takes positions 14, 27, 40, 53 and 66, wrapped at the length of the list.
          const id_vehiculo = vehiculos[(i * 7 + k * 13) % vehiculos.length]!.idUuid
          tx.guardar(
            'sync_hecho',
            fila('producto_aplicaciones', { id: nuevoUuid(), id_producto, id_vehiculo }),
          )
        }
        for (let k = 0; k < CODIGOS_POR_PIEZA; k++) {
          // Product 100 gets EQ0-300 and EQ1-300; the latter is one of the questions, as is
          // GP-1593, the part number of product 1593.
          const codigo = `EQ${k}-${i * 3}`
          tx.guardar(
            'sync_hecho',
            fila('producto_codigos_equivalentes', { id: nuevoUuid(), id_producto, codigo }),
          )
        }
      }
    })
}

/** The till's search in a shop where every product is a part. */
export default (async ({ datos: { articulos }, carpeta }) => {
  await abrirBaseDePrueba({ carpeta: carpeta() })
  await llenar(articulos.map(({ idUuid }) => idUuid))
  const refacciones = new IndiceRefacciones()
  const inicio = performance.now()
  await refacciones.cargar()
  const leido = performance.now() - inicio
  // The search index gets the parts through a function; they are loaded by then, so preparing it
  // stays out of `leido`.
  const indice = new IndiceBusqueda(() => refacciones)
  await indice.preparar(articulos)
  // Each question as it is typed, 113 texts in all. Sorting the times lets `en` pick by position.
  const tiempos = PREGUNTAS.flatMap(pregunta => Array.from(pregunta, (_, i) => pregunta.slice(0, i + 1)))
    .map(texto => {
      const tecla = performance.now()
      indice.buscar(articulos, texto)
      return performance.now() - tecla
    })
    .sort((a, b) => a - b)
  // Of 113 times, 0.5 takes index 56, 0.9 index 101 and 0.99 index 111. `parte` must stay below 1,
  // which would point past the end.
  const en = (parte: number) => ms(tiempos[Math.floor(tiempos.length * parte)]!)
  const ficha = refacciones.fichas.todos[9]!
  await refacciones.fichas.guardar({ ...ficha, medida_pieza: '.010' }, ficha)
  // Started after the save, so only the search that follows the change is timed.
  const trasFicha = performance.now()
  indice.buscar(articulos, 'balata tsuru')
  return [
    {
      nombre: `Una tecla entre ${articulos.length.toLocaleString('es-MX')} refacciones con sus vehículos`,
      cifra: `${en(0.5)}, 9 de 10 en ${en(0.9)}, 99 de 100 en ${en(0.99)}`,
      alternativa: 'límite 50 ms',
    },
    { nombre: 'Primera búsqueda tras cambiar una ficha', cifra: ms(performance.now() - trasFicha) },
    { nombre: 'Leer fichas, códigos y vehículos, en segundo plano', cifra: ms(leido) },
  ]
}) satisfies Medida
