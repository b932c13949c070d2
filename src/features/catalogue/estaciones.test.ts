/*
 * Plays out how products travel between stations. One station edits, subir turns its waiting
 * outbox entries into rows as the cloud would hold them, and a station takes rows in through
 * guardarDeNube and escribirFilas. Most tests then compare what two stations show after rows came
 * late, twice, in another order or not at all; a few need one station only. Each call of estacion
 * registers its lists under the same names as the one before, so it matters when a second one is
 * opened. All random draws come from one seed that the tests share.
 */
import { expect, test } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { escribirFilas } from '#data/sync/Receptor'
import { SIN_NOTICIA } from '#data/sync/sinNoticia'
import { datosDeFicha } from '#features/autoparts/DatosFicha'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import type { DatosArticulo } from './editor/DatosArticulo'
import { EditorArticulo } from './editor/EditorArticulo'
import { ListaArticulos } from './ListaArticulos'
import { obtenerListaVariantes } from './ListaVariantes'
import { publicarFichas } from './publicarFichas'
import { recibirArticulos, recibirConfiguracion } from './recibirArticulos'
import { listasRelaciones, relacionesDe } from './relations/relaciones'
import { obtenerServicioArticulos } from './ServicioArticulos'
import { numeroDeNodo, obtenerListaTaxonomia } from './taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from './taxonomy/ServicioTaxonomia'

/**
 * Rounds of the long test; the environment can ask for more of them when a rare combination is
 * looked for.
 */
const EDICIONES = Number(process.env.EDICIONES ?? 250)
const receptores = { productos: recibirArticulos, configuracion: recibirConfiguracion }

/**
 * A fixed start makes the draws repeat from run to run. The state goes on from test to test, so a
 * later test that is run alone draws other numbers than within the whole file.
 */
let semilla = 7
/**
 * Gives a whole number from 0 to hasta - 1. Math.imul and `| 0` keep the state within 32 bits, and
 * `>>> 0` drops the sign, which the remainder would otherwise keep and so give negative indexes.
 * With 0 the remainder is NaN, so uno needs a list that isn't empty.
 */
const azar = (hasta: number) => {
  semilla = (Math.imul(semilla ^ (semilla >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0
  return ((semilla ^ (semilla >>> 13)) >>> 0) % hasta
}
const uno = <T>(lista: readonly T[]): T => lista[azar(lista.length)]!

/**
 * The role, the preferences and the modules are registered before the list of products is made.
 * The answer waits until all lists have loaded, so that no test compares one that is still half
 * empty.
 */
async function estacion() {
  const { base } = await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  // Only the module `compatibilidad` answers as active. One method is enough here, and `as never`
  // gets the partial object past the type check.
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'compatibilidad' } as never)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  await Promise.all([
    obtenerListaTaxonomia().carga,
    lista.carga,
    obtenerListaVariantes().carga,
    obtenerRefacciones().cargar(),
    ...listasRelaciones().map(una => una.carga),
  ])
  return { base, lista }
}
type Base = Awaited<ReturnType<typeof estacion>>['base']

/** Rows as the cloud has them after what waits here went up; the answer are those that changed. */
async function subir(base: Base, nube: Map<string, CambioFila>): Promise<CambioFila[]> {
  // The order of the ids counts: several entries may tell of one row, and the later one has to
  // win.
  const entradas = await base.consultar<{ payloadJson: string }>(
    "SELECT payloadJson FROM outbox WHERE estado <> 'hecho' ORDER BY id",
  )
  // Done after reading, so that the next call gets only what was written since. Callers await
  // their own writes first: an entry added between the two statements would be marked without
  // having been read.
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  const claves = new Set<string>()
  for (const fila of entradas.flatMap(e => JSON.parse(e.payloadJson).filas as CambioFila[])) {
    const clave = `${fila.tabla} ${fila.id}`
    // Fields are laid over those the cloud already has. A row with nombre 'Pan' and costo 90,
    // followed by one with only costo 12, ends as 'Pan' with 12. Rows handed out are therefore
    // whole, also in the fields that nobody touched this time.
    nube.set(clave, { ...fila, campos: { ...nube.get(clave)?.campos, ...fila.campos } })
    claves.add(clave)
  }
  // A row that several entries changed comes once, in its final state. The copy keeps what was
  // handed out as it was then, whatever happens later to the row in the map.
  return [...claves].map(clave => structuredClone(nube.get(clave)!))
}

/**
 * The same number gives the same address, so that a later edit can keep some of a product's photos
 * and replace others.
 */
const foto = (n: number) => `https://nube.mx/v1/medios/imagen/${String(n).padStart(64, '0')}`
let serie = 0
/**
 * All candidates are built before one is drawn, so `serie` goes up even when its text isn't taken.
 * The numbers have gaps but never repeat. One candidate has accents, an ampersand and tags, which
 * must arrive unchanged.
 */
const texto = (...otros: string[]) => uno(['', `T ${++serie}`, 'Ñandú & <b>más</b>', ...otros])

const VEHICULOS = ['tsuru', 'versa', 'jetta'].map(idVehiculo => ({
  idVehiculo,
  posicion: 'delantera',
  notas: '',
}))
const CODIGOS = ['D1060-1HA0A', 'K 9'].map(codigo => ({ tipo: 'oem', marcaReferencia: 'NISSAN', codigo }))

/** All that somebody may put into a field. */
const valores = (lugares: readonly string[], etiquetas: readonly string[]) =>
  ({
    // Each entry is a function, so that every edit draws anew. What they give has to pass
    // revisarArticulo, otherwise the form won't save; that is why the name is never empty.
    nombre: () => `Artículo ${++serie}`,
    // Either empty or with a new serial number: dueno refuses a code that another product has, and
    // repeated ones would stop the run.
    codigoBarras: () => uno(['', `${++serie}`, `750${1000 + ++serie}`, `CON BLANCO ${++serie}`]),
    sku: () => uno(['', `k-${++serie}`, `dos palabras ${++serie}`]),
    precio: () => `${azar(500) + 1}.${azar(90) + 10}`,
    // From 1.5 to 90.5, which may be more than the price. Among the price checks of
    // revisarArticulo that matters only with separarGananciaInventario, which isn't drawn here.
    costo: () => `${azar(90) + 1}.5`,
    // The long one has more than 5,400 characters, so that a description of that size has to make
    // the journey too.
    descripcion: () => texto('<p>Corta</p>', `<p>${'larga '.repeat(900)}${++serie}</p>`),
    notasInternas: texto,
    urlWeb: () => uno(['', 'https://tienda.mx/a', 'https://tienda.mx/b']),
    skuProveedor: () => uno(['', `P${++serie}`]),
    claveProveedor: () => uno(['', 'B2400', 'C1']),
    claveProdServ: () => uno(['', '53101602', '27111701']),
    claveUnidad: () => uno(['H87', 'KGM', 'E48']),
    objetoImp: () => uno(['01', '02', '03']),
    stockMinimo: () => String(azar(9)),
    unidadMedida: () => uno(['PIEZA', 'KG', 'CAJA', 'ROLLO', 'PAR', 'DOCENA']),
    permiteDecimales: () => azar(2) === 1,
    ubicacion: () => uno(['', 'A-3-2', 'PASILLO 4']),
    controlaSerie: () => azar(2) === 1,
    excluirMasVendidos: () => azar(2) === 1,
    perecedero: () => azar(2) === 1,
    // Products may well share a number here: on saving, revisarArticulo asks of the PLU only that
    // it be a whole number, and duenoPlu isn't among its REVISIONES.
    plu: () => uno(['', '45', '7']),
    calidad: () => uno(['', 'Primera']),
    tasaIva: () => uno(['0', '8', '16', 'exento']),
    departamento: () => uno(['', ...lugares]),
    etiquetas: () => etiquetas.filter(() => azar(2) === 1),
    numeroParte: () => uno(['', `gp-${++serie}`]),
    marcaPieza: () => uno(['', 'Brembo', 'GATES ']),
    origenCalidad: () => uno(['premium', 'aftermarket']),
    esUniversal: () => azar(2) === 1,
    medidas: () => uno<Record<string, string>>([{}, { pines: '4' }, { pines: '', viscosidad: '5W-30' }]),
    precioTaller: () => uno(['', '1,250', '90.5']),
    factorConversion: () => uno(['1', '100', '2.5']),
    vehiculos: () => VEHICULOS.filter(() => azar(2) === 1),
    codigosPieza: () => CODIGOS.filter(() => azar(2) === 1),
    relacionados: () =>
      ['faro', 'foco']
        .filter(() => azar(2) === 1)
        .map(idProducto => ({ idProducto, idGrupo: uno(['', 'autos', 'luces']), idGrupoInverso: '' })),
    // From none to six photos. Photo i gets number i, i + 10 or i + 20, and as i stays below 10 no
    // address comes twice in one product.
    fotos: () => Array.from({ length: azar(7) }, (_, i) => ({ url: foto(i + azar(3) * 10) })),
  }) satisfies { [C in keyof DatosArticulo]?: () => DatosArticulo[C] }

/** What every station shows of a product. Each has numbers of its own, and learns the stock elsewhere. */
function visible(articulo: Articulo): Record<string, unknown> {
  // What is taken out here is left out of the comparison, except the labels, which are compared by
  // name further down.
  const { idArticulo, soloEnEquipo, fechaCreacion, stock, idDepartamento, etiquetas, ...resto } = articulo
  const { vehiculos, codigosPieza, ...ficha } = datosDeFicha(articulo)
  // Going through JSON drops fields that are undefined and cuts the tie to the living product. The
  // long test keeps these pictures for later, and they mustn't change with the edits that follow.
  // The sorted lists make the order of labels, vehicles, codes and relations irrelevant.
  return JSON.parse(
    JSON.stringify({
      ...resto,
      ...ficha,
      etiquetas: etiquetas.map(e => e.nombreEtiqueta).sort(),
      sirve: vehiculos.map(v => v.idVehiculo).sort(),
      codigos: codigosPieza.map(c => c.codigo).sort(),
      relacionados: relacionesDe(articulo)
        .map(r => `${r.idProducto} ${r.idGrupo}`)
        .sort(),
    }),
  )
}

test('a field that is saved changes no other, and another station shows the same', async () => {
  const { base, lista } = await estacion()
  const orden = obtenerServicioTaxonomia()
  const lugares = []
  for (const nombre of ['ABARROTES', 'FERRETERÍA'])
    lugares.push(await orden.crear('departamento', { nombre }))
  const grupo = await orden.crear('grupo', { nombre: 'Marca' })
  const etiquetas = []
  for (const nombre of ['Rinbros', 'Truper'])
    etiquetas.push(await orden.crear('etiqueta', { nombre, padre: grupo }))
  const hacer = valores(
    lugares.map(n => n.idUuid),
    etiquetas.map(n => n.idUuid),
  )
  const campos = Object.keys(hacer) as (keyof typeof hacer)[]

  const nube = new Map<string, CambioFila>()
  const envios: { filas: CambioFila[]; fotos: unknown[] }[] = []
  for (let i = 0; i < EDICIONES; i++) {
    // About one round in twelve makes a new product, and so does the first one, as the list is
    // still empty then.
    const articulo = azar(12) && lista.todos.length ? uno(lista.todos) : undefined
    const editor = new EditorArticulo(articulo)
    const { formulario } = editor
    // A copy, since the form is changed right after and the old values are needed for comparison.
    const antes = { ...formulario.datos }
    // A new product gets all fields at once, one that exists a single field, so that a side effect
    // can be traced to the field that caused it.
    const tocados = articulo ? [uno(campos)] : campos
    for (const campo of tocados) formulario.cambiar(campo, hacer[campo]() as never)
    const guardado = await formulario.guardar()
    if (!guardado) throw new Error(`${tocados}: ${JSON.stringify(formulario.falla)}`)
    if (articulo) {
      // A new editor on what the list now holds gives the values in the same form as `antes`, as
      // the user would see them on opening the product again.
      const despues: Record<string, unknown> = {
        ...new EditorArticulo(lista.porUuid(guardado.idUuid)).formulario.datos,
      }
      for (const campo of tocados) delete despues[campo]
      // The direction matters: `antes` still has the touched field and `despues` doesn't, and
      // toMatchObject only allows extra fields on the left. The second argument names the field
      // when it fails.
      expect(antes, tocados.join()).toMatchObject(despues)
    }
    // Uploading in about one round of six lets several edits pile up in one shipment. The pictures
    // are taken at the same moment, as they are what the other station must show after exactly
    // these rows.
    if (azar(6) === 0) envios.push({ filas: await subir(base, nube), fotos: lista.todos.map(visible) })
  }
  // The last pictures come from a list that was loaded again, so they show what was stored and not
  // just what was in memory.
  await lista.recargar()
  envios.push({ filas: await subir(base, nube), fotos: lista.todos.map(visible) })

  // Opened only when all edits are done, because it registers lists of its own under the names
  // that the editor's side was using.
  const otra = await estacion()
  // Keyed by idUuid, as the two lists needn't have their products in the same order.
  const porId = (fotos: readonly unknown[]) =>
    Object.fromEntries(
      fotos.map(f => [(f as Articulo).idUuid, f] as const).sort(([a], [b]) => (a < b ? -1 : 1)),
    )
  for (const { filas, fotos } of envios) {
    // Tables come in any order, or all at once from a till nearby.
    const tablas = [...new Set(filas.map(fila => fila.tabla))].sort(() => azar(3) - 1)
    // Half the time all rows go in one call, otherwise each table has its own. The comparison
    // waits for the last part, since a product may be incomplete while one of its tables is still
    // to come.
    const partes = azar(2) ? [filas] : tablas.map(tabla => filas.filter(fila => fila.tabla === tabla))
    for (const parte of partes)
      await guardarDeNube(parte, (tx, actuales) => escribirFilas(tx, actuales, receptores), {
        base: otra.base,
      })
    expect(porId(otra.lista.todos.map(visible))).toEqual(porId(fotos))
  }
  // What was right in memory must also have been stored: after loading again, the second station
  // still has to match the last shipment.
  await otra.lista.recargar()
  expect(porId(otra.lista.todos.map(visible))).toEqual(porId(envios.at(-1)!.fotos))
})

test('a new price stays when so much comes that the list is only read in the end', async () => {
  const { base, lista } = await estacion()
  const nube = new Map<string, CambioFila>()
  const servicio = obtenerServicioArticulos()
  // 6.99 and 7 pesos are the same without VAT: the row of the product can't tell them apart.
  const pan = await servicio.crearArticuloLocal({ nombre: 'Pan', precioVenta: precioSinIva(6.99) })
  const primeras = await subir(base, nube)
  await servicio.actualizarArticuloSinConexion(lista.porUuid(pan.idUuid)!, { precioVenta: precioSinIva(12) })
  // The new price goes out in three tables. The second station is given only two of them, so it
  // has to get the price without the row of historial_precios.
  const subidas = new Map((await subir(base, nube)).map(fila => [fila.tabla, fila]))
  expect([...subidas.keys()].sort()).toEqual(['configuracion', 'historial_precios', 'productos'])

  const otra = await estacion()
  const recibir = (filas: CambioFila[], callado: boolean) =>
    guardarDeNube(filas, (tx, actuales) => escribirFilas(tx, actuales, receptores), { callado })
  await recibir(primeras, false)
  // The product's row comes first and alone, and the list isn't loaded again until the row that
  // tells 12 from its neighbours has come too.
  await recibir([subidas.get('productos')!], true)
  await recibir([subidas.get('configuracion')!], true)
  await otra.lista.recargar()
  expect(precioConIva(otra.lista.porUuid(pan.idUuid)!.precioVenta)).toBe(12)
})

test('a key that was replaced, and a note written here, stay so when much comes for the second time', async () => {
  const { base, lista } = await estacion()
  const nube = new Map<string, CambioFila>()
  const { idUuid } = await obtenerServicioArticulos().crearArticuloLocal({
    nombre: 'Pan',
    sku: 'PAN DULCE',
    notasInternas: 'Pedir el lunes',
  })
  const primeras = await subir(base, nube)
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.porUuid(idUuid)!, { sku: 'P-1' })
  const segundas = await subir(base, nube)

  const otra = await estacion()
  const recibir = async (filas: CambioFila[]) => {
    // One call for each table, the product first; rows of other tables are left aside.
    for (const tabla of ['productos', 'configuracion'])
      await guardarDeNube(
        filas.filter(fila => fila.tabla === tabla),
        (tx, actuales) => escribirFilas(tx, actuales, receptores),
        { callado: true },
      )
    await otra.lista.recargar()
  }
  await recibir(primeras)
  const notasInternas = 'Pedir el martes'
  const visto = otra.lista.porUuid(idUuid)!
  // Written at the second station and never uploaded, so only its own database knows of this note.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(visto, { notasInternas })
  // Rows from subir carry their older fields too, so this delivery may bring 'Pedir el lunes'
  // along with the new key. The key has to be taken and the note left alone.
  await recibir(segundas)
  expect(otra.lista.porUuid(idUuid)).toMatchObject({ sku: 'P-1', notasInternas })
})

test('the row with a product’s exact price may come before or after the one that has its cents', async () => {
  const { base, lista } = await estacion()
  const nube = new Map<string, CambioFila>()
  const servicio = obtenerServicioArticulos()
  const { idUuid } = await servicio.crearArticuloLocal({ nombre: 'Pan', precioVenta: precioSinIva(6.99) })
  const versiones = [await subir(base, nube)]
  // The price returns to 6.99 before it ends at 20, so a row may match a price that held twice,
  // with another one between.
  for (const precio of [12, 6.99, 20]) {
    await servicio.actualizarArticuloSinConexion(lista.porUuid(idUuid)!, {
      precioVenta: precioSinIva(precio),
    })
    versiones.push(await subir(base, nube))
  }
  const de = (tabla: string) => versiones.flatMap(filas => filas.filter(fila => fila.tabla === tabla))
  const [productos, fichas] = [de('productos'), de('configuracion')]
  const ultimo = lista.porUuid(idUuid)!.precioVenta

  for (let vez = 0; vez < 30; vez++) {
    const otra = await estacion()
    // Each table in its order, neither knows of the other, and who comes late sees only how things are by then.
    const vistas = (filas: CambioFila[]) => filas.filter(f => f === filas.at(-1) || azar(2))
    const [unas, otras] = [vistas(productos), vistas(fichas)]
    // The sum is 0 only when both queues are empty. The next line draws a queue and falls back on
    // the other when the drawn one has run out, so each keeps its own order while the two mix
    // freely.
    while (unas.length + otras.length) {
      const fila = (azar(2) && unas.length) || !otras.length ? unas.shift()! : otras.shift()!
      await guardarDeNube([fila], (tx, actuales) => escribirFilas(tx, actuales, receptores))
    }
    // Compared without rounding: the price has to agree to the last decimal, not just to the cent.
    expect(otra.lista.porUuid(idUuid)?.precioVenta).toBe(ultimo)
  }
})

test('a till that knew a cost to the last decimal has the one that all others read', async () => {
  const { lista } = await estacion()
  const { idUuid } = await obtenerServicioArticulos().crearArticuloLocal({
    nombre: 'Pan',
    precioCompra: 127.1638,
  })
  // The product's row keeps its id, while each row of configuracion gets a new one and finds its
  // product through id_producto.
  const recibir = (tabla: string, campos: CambioFila['campos']) =>
    guardarDeNube([{ tabla, id: tabla === 'productos' ? idUuid : nuevoUuid(), campos }], (tx, actuales) =>
      escribirFilas(tx, actuales, receptores),
    )
  const ficha = { clave: 'catalogo.articulo.x', id_producto: idUuid }
  const costo = () => lista.porUuid(idUuid)!.precioCompra
  // Another till's cost was told exactly, but ours holds, or so it seems.
  await recibir('configuracion', { ...ficha, costo: 90.5051 })
  // Of 127.1638 only the cents are left, and 90.5051 isn't taken, as it doesn't round to 127.16.
  expect(costo()).toBe(127.16)
  await recibir('productos', { nombre: 'Pan', costo: 90.51 })
  // Now the row says 90.51, which is what 90.5051 rounds to, so the exact cost told earlier
  // applies.
  expect(costo()).toBe(90.5051)
  // What is typed here says that none of that holds any more.
  await recibir('productos', { nombre: 'Pan', costo: 12 })
  // Clears the queue, so that the query below finds only what the next edit writes.
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
  // 90.51 is typed on purpose: the exact cost from before would fit it again, so the edit has to
  // send a null that revokes it. Without a waiting entry `dicho` is undefined and JSON.parse
  // throws, which fails the test as well.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.porUuid(idUuid)!, {
    precioCompra: 90.51,
  })
  const [{ dicho } = {}] = await exigirBase().consultar<{ dicho: string }>(
    "SELECT payloadJson dicho FROM outbox WHERE estado <> 'hecho' AND payloadJson LIKE '%catalogo.articulo%'",
  )
  expect(JSON.parse(dicho!).filas).toMatchObject([{ campos: { costo: null } }])
})

test('a product that was deleted and brought back is the same again at another station', async () => {
  const { base, lista } = await estacion()
  const nube = new Map<string, CambioFila>()
  const servicio = obtenerServicioArticulos()
  const datos = { nombre: 'Pan', sku: 'PAN ñ 1', codigoBarras: '7501', notasInternas: 'Anaquel 3' }
  const pan = await servicio.crearArticuloLocal({ ...datos, precioVenta: precioSinIva(6.99) })
  // Three uploads in the end: the product as made, as deleted and as brought back.
  const versiones = [await subir(base, nube)]
  await servicio.ocultarArticulos([pan])
  versiones.push(await subir(base, nube))
  await servicio.recuperarArticulos([pan])
  versiones.push(await subir(base, nube))
  const aqui = lista.porUuid(pan.idUuid)!

  const otra = await estacion()
  const alla = []
  for (const filas of versiones) {
    await guardarDeNube(filas, (tx, actuales) => escribirFilas(tx, actuales, receptores))
    // Looked up after each delivery, so that the deletion in the middle is seen too: there the
    // list must have no such product.
    alla.push(otra.lista.porUuid(pan.idUuid))
  }
  const { sku, codigoBarras, notasInternas, precioVenta } = aqui
  expect(alla).toMatchObject([
    { nombre: 'Pan' },
    undefined,
    { sku, codigoBarras, notasInternas, precioVenta },
  ])
})

test('a note that is changed around a deletion is the same everywhere once the product is back', async () => {
  const { base, lista } = await estacion()
  const nube = new Map<string, CambioFila>()
  const servicio = obtenerServicioArticulos()
  const pan = await servicio.crearArticuloLocal({ nombre: 'Pan', notasInternas: 'Anaquel 3' })
  const versiones = [await subir(base, nube)]
  // Takes the product from the list each time, as the one from the beginning is out of date after
  // the first change.
  const anotar = async (notasInternas: string) => {
    await servicio.actualizarArticuloSinConexion(lista.porUuid(pan.idUuid)!, { notasInternas })
    versiones.push(await subir(base, nube))
  }
  // These notes are written after the comparison, so they lead up to the next deletion: the first
  // round runs with 'Anaquel 3', the second with 'Anaquel 4', and the third with an empty note
  // that followed 'Anaquel 5'.
  for (const notas of [['Anaquel 4'], ['Anaquel 5', ''], ['Anaquel 6']]) {
    await servicio.ocultarArticulos([lista.porUuid(pan.idUuid)!])
    versiones.push(await subir(base, nube))
    await servicio.recuperarArticulos(await servicio.eliminados())
    versiones.push(await subir(base, nube))
    // The whole history so far, so each round has more to mix: three uploads in the first, six in
    // the second, ten in the third.
    const [productos, fichas] = ['productos', 'configuracion'].map(tabla =>
      versiones.flatMap(filas => filas.filter(fila => fila.tabla === tabla)),
    )
    for (let vez = 0; vez < 12; vez++) {
      const otra = await estacion()
      // Any row may be skipped except the last of its table, without which the station couldn't
      // know how things ended.
      const vistas = (filas: CambioFila[]) => filas.filter(f => f === filas.at(-1) || azar(2))
      const [unas, otras] = [vistas(productos!), vistas(fichas!)]
      while (unas.length + otras.length) {
        const fila = (azar(2) && unas.length) || !otras.length ? unas.shift()! : otras.shift()!
        await guardarDeNube([fila], (tx, actuales) => escribirFilas(tx, actuales, receptores))
      }
      expect(otra.lista.porUuid(pan.idUuid)?.notasInternas).toBe(lista.porUuid(pan.idUuid)!.notasInternas)
    }
    for (const nota of notas) await anotar(nota)
  }
})

test('products from before tell the other stations once where they belong', async () => {
  const { base, lista } = await estacion()
  registrar('EstadoSesion', { usuarioActual: { rol: 'ADMINISTRADOR' } } as never)
  const tienda = await obtenerServicioTaxonomia().crear('departamento', { nombre: 'ROPA' })
  const datos = { nombre: 'Gorra', idDepartamento: numeroDeNodo(tienda), nombreDepartamento: 'ROPA' }
  await obtenerServicioArticulos().crearArticuloLocal(datos)
  // Marks everything from the creation as sent, so that what is found later can only come from
  // publicarFichas.
  await subir(base, new Map())
  // With an empty map each time, the rows show just the fields of the waiting entries and nothing
  // merged from before.
  const filas = async () =>
    (await subir(base, new Map())).map(({ tabla, campos }) => [tabla, campos.id_departamento])
  await publicarFichas()
  expect(await filas()).toEqual([['configuracion', tienda.idUuid]])
  // The second call must find nothing left to tell, and the product must not have been doubled.
  await publicarFichas()
  expect([await filas(), lista.todos.length]).toEqual([[], 1])
})

test('once the cloud has told of a product, nothing of it seems to be missing there', async () => {
  const { base } = await estacion()
  const tienda = await obtenerServicioTaxonomia().crear('departamento', { nombre: 'ROPA' })
  const datos = { nombre: 'Gorra', idDepartamento: numeroDeNodo(tienda), nombreDepartamento: 'ROPA' }
  await obtenerServicioArticulos().crearArticuloLocal(datos)
  const subidas = await subir(base, new Map())
  expect(subidas.map(({ tabla }) => tabla)).toContain('configuracion')
  // The rows return to the station that sent them, now with the time of change that the cloud
  // adds.
  const venidas = subidas.map(({ tabla, id, campos }) => ({
    tabla,
    id,
    campos: { ...campos, actualizado_en: '2027-01-02T16:44:06.734Z' },
  }))
  await guardarDeNube(venidas, (tx, actuales) => escribirFilas(tx, actuales, receptores))
  // The condition needs the alias `o`. No state is asked for, so entries already marked 'hecho'
  // count too, and none may still seem untold.
  expect(await base.consultar(`SELECT op FROM outbox o WHERE ${SIN_NOTICIA}`)).toEqual([])
})
