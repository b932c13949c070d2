/*
 * Works out how much of the stock told by the cloud the ledger's movements don't explain, and
 * records that remainder as first entries in a single operation. The query gives the figures with
 * their movements per branch, and `primerasDe` subtracts the one from the other. `deSusPartes`
 * then adds totals for products that have no figure of their own, and `entradasDe` packs
 * everything into a few configuration rows. The told figures are deleted last, since all the steps
 * before read from them.
 */
import { uuidDerivado } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerDecimalOpcional, leerJson, leerObjeto, leerTexto, redondear6 } from '#data/database/valores'
import type { Asiento } from '#data/ledger/asientosDeFilas'
import { DICHAS, type Dicha, ENTRO, nombreDePrimera, PRIMERAS } from '#data/ledger/primerasExistencias'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { abrirEnEspejo } from './espejo'
import type { CambioFila } from './filasPendientes'
import { registrarOperacion } from './operaciones'

/**
 * One figure in one branch, so a figure may come in several rows with the same `json`. `sucursal`
 * is empty where the movement names no branch or there is no movement at all.
 */
interface Fila extends Record<string, string | number | null> {
  id: string
  json: string
  sucursal: string
  suma: number
  /**
   * The earliest date of the joined movements, including those that `suma` leaves out for being
   * later than the figure or unknown to `sync_hecho`. It is null where nothing has moved.
   */
  desde: string | null
}

/** What nothing accounts for, with what has moved of it in each branch by the time at which the cloud told how much there is. */
const SIN_ENTRADA = `
  SELECT d.id, d.json, COALESCE(m.sucursal, '') sucursal, min(m.fecha) desde, total(iif(
      (SELECT s.json ->> '$.actualizado_en' FROM sync_hecho s WHERE s.id = m.id AND s.tabla IN
        ('movimientos_inventario', 'venta_detalle', 'compra_detalle', 'devoluciones', 'devoluciones_proveedor'))
      <= d.json ->> '$.en', m.cantidad, 0)) suma
  FROM (SELECT id, json, json ->> '$.cuenta' cuenta FROM sync_hecho WHERE tabla = '${DICHAS}') d
  LEFT JOIN libro m ON m.de = d.id AND m.cuenta = d.cuenta AND m.vale = 1
  WHERE NOT ${ENTRO} AND d.id NOT IN (SELECT de FROM libro_uniones) GROUP BY 1, 3`

type Primera = Required<Pick<Asiento, 'cuenta' | 'de' | 'cantidad' | 'fecha'>> & Pick<Asiento, 'sucursal'>

/** What a product's row tells of each branch: its own figure is that of the one which isn't among the others. */
function enSucursales({ cantidad, otras = [] }: Dicha): [sucursal: string | undefined, cantidad: number][] {
  const lista = buscarOpcional('ListaSucursales')
  if (!otras.length || !lista) return [[undefined, cantidad]]
  const dichas = otras.flatMap(({ nombre, existencia }): [string, number][] => {
    // Branches are matched by name, and a figure whose name fits none of them is dropped.
    const suya = lista.todos.find(una => una.nombre === leerTexto(nombre).trim())
    return suya ? [[suya.idUuid, leerDecimalOpcional(existencia) ?? 0]] : []
  })
  const quedan = lista.todos.filter(({ idUuid }) => !dichas.some(([suya]) => suya === idUuid))
  // With branches A, B and C and figures told for B and C, the product's own figure belongs to A.
  // If only C is told, A and B both remain, and the figure goes to the first branch of the list.
  return [[quedan.length === 1 ? quedan[0]!.idUuid : lista.primera.idUuid, cantidad], ...dichas]
}

function primerasDe(id: string, dicha: Dicha, filas: readonly Fila[]): Primera[] {
  const lista = buscarOpcional('ListaSucursales')
  // ISO dates sort as text, so the first is the earliest. It is taken over all branches, and a
  // branch without movements gets it too.
  const fecha = filas
    .map(({ desde }) => desde ?? '')
    .filter(Boolean)
    .sort()[0]
  const lugares =
    dicha.cuenta === 'articulo' ? enSucursales(dicha) : [[dicha.sucursal, dicha.cantidad] as const]
  return lugares.flatMap(([sucursal, cantidad]) => {
    // A figure that stands for one place alone is compared with the movements of all branches;
    // once it is split, each part answers for its own branch.
    const suyas =
      lugares.length > 1 ? filas.filter(fila => lista?.duenaDe(fila.sucursal) === sucursal) : filas
    // If 10 are told and 7 have moved, 3 are missing; if 2 are told and 5 have moved, the entry is
    // -3. A remainder of zero makes no entry, and rounding keeps floating-point residue from
    // passing for stock.
    const primera = redondear6(cantidad - suyas.reduce((suma, fila) => suma + fila.suma, 0))
    return primera
      ? [{ cuenta: dicha.cuenta, de: id, cantidad: primera, fecha: fecha ?? isoUtc(), sucursal }]
      : []
  })
}

/** Of a product that tells nothing itself there is what its sizes come to, or its batches. */
async function deSusPartes(
  base: BaseAbierta,
  dichas: ReadonlyMap<string, Dicha>,
  primeras: readonly Primera[],
): Promise<Primera[]> {
  const porArticulo = new Map<string, Primera[]>()
  for (const cuenta of ['variante', 'lote'])
    for (const parte of primeras.filter(una => una.cuenta === cuenta)) {
      const { articulo } = dichas.get(parte.de)!
      const otras = articulo ? (porArticulo.get(articulo) ?? []) : []
      // Sizes are gone through before batches, and a product that has collected a size takes no
      // batch: sizes of 3 and 4 beside a batch of 7 make 7, not 14.
      if (articulo && !dichas.has(articulo) && otras.every(una => una.cuenta === cuenta))
        porArticulo.set(articulo, [...otras, parte])
    }
  // The first query left out figures that meet this condition, so `dichas` can't tell of such
  // products, and they have to be asked for here.
  const conEntrada = await base.consultar<{ id: string }>(
    `SELECT id FROM (SELECT value id, 'articulo' cuenta FROM json_each(?)) d WHERE ${ENTRO}`,
    [JSON.stringify([...porArticulo.keys()])],
  )
  for (const { id } of conEntrada) porArticulo.delete(id)
  return [...porArticulo].flatMap(([de, partes]) =>
    [...new Set(partes.map(({ sucursal }) => sucursal))].map(sucursal => {
      const suyas = partes.filter(parte => parte.sucursal === sucursal)
      const cantidad = redondear6(suyas.reduce((suma, parte) => suma + parte.cantidad, 0))
      const fecha = suyas.map(parte => parte.fecha).sort()[0]!
      return { cuenta: 'articulo', de, cantidad, fecha, sucursal }
    }),
  )
}

/** Hundreds of products are told in one entry: which one follows from their UUID. */
function entradasDe(primeras: readonly Primera[]): CambioFila[] {
  const porId = new Map<string, CambioFila>()
  for (const { cantidad, fecha, ...primera } of primeras) {
    // The last two hex digits of the UUID choose the row, so there are at most 256 of them, and
    // the same product leads to the same row every time.
    const id = uuidDerivado('primeras_existencias', primera.de.slice(-2))
    const entrada = porId.get(id) ?? { tabla: 'configuracion', id, campos: { clave: `${PRIMERAS}.${id}` } }
    entrada.campos[nombreDePrimera(primera)] = { cantidad, fecha }
    porId.set(id, entrada)
  }
  return [...porId.values()]
}

/** All that the cloud has is here: what it tells of stock that no row brought in is the first entry of that stock. */
export async function asentarPrimeras(base: BaseAbierta): Promise<void> {
  const filas = await base.consultar<Fila>(SIN_ENTRADA)
  const porId = new Map<string, Fila[]>()
  for (const fila of filas) porId.set(fila.id, [...(porId.get(fila.id) ?? []), fila])
  const dichas = new Map(filas.map(({ id, json }) => [id, leerObjeto(leerJson(json)) as unknown as Dicha]))
  // Both maps are built from the same rows, so every id in `dichas` has its list in `porId`.
  const propias = [...dichas].flatMap(([id, dicha]) => primerasDe(id, dicha, porId.get(id)!))
  const entradas = entradasDe([...propias, ...(await deSusPartes(base, dichas, propias))])
  if (entradas.length)
    await registrarOperacion({
      tipo: 'inventario.ajuste',
      descripcion: 'Existencias que ya había',
      enEquipo: tx => abrirEnEspejo(tx, entradas),
      filas: entradas,
      deAntes: true,
    })
  // If registering fails, this isn't reached and the figures stay for another run. It also runs
  // when nothing was missing, since the figures have then served their purpose.
  await base.ejecutar('DELETE FROM sync_hecho WHERE tabla = ?', [DICHAS])
}
