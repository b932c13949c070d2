/*
 * Runs the changes of the catalogue's order against a test database and checks the tree that comes
 * out of them. Every test starts with a newly opened database and an empty `nube`.
 * `enOtraEstacion` adds the current outbox to `nube`, opens another database and writes only those
 * rows there, so one check can run before and after the change of station. Nodes are snapshots,
 * which is why most steps fetch the current one with `ahora` first.
 */
import { beforeEach, expect, test } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { ponerEn } from './accionesTaxonomia'
import { etiquetaDeNodo } from './clasificar'
import { obtenerListaTaxonomia } from './ListaTaxonomia'
import type { NodoTaxonomia } from './NodoTaxonomia'
import { ServicioTaxonomia } from './ServicioTaxonomia'

let base: BaseAbierta
const servicio = new ServicioTaxonomia()

async function abrir(empresa?: string) {
  ;({ base } = await abrirBaseDePrueba({ empresa }))
  // The role comes before any change, as the service refuses to write without permission.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await obtenerListaTaxonomia().carga
  await registrar('ListaArticulos', new ListaArticulos()).carga
}

beforeEach(async () => {
  // Rows of an earlier test would otherwise turn up at the next station.
  nube = new Map()
  await abrir()
})

/**
 * Taken off its object, so `en` has to pass `servicio` along as `this`.
 */
const { crear } = servicio
const en = (padre?: NodoTaxonomia) => (nivel: NodoTaxonomia['nivel'], nombre: string) =>
  crear.call(servicio, nivel, { nombre, padre })
/**
 * The service works out changes from the node that it is given, so an old snapshot would bring
 * back an old place or name. For a deleted node this is undefined, in spite of the `!`.
 */
const ahora = (nodo: NodoTaxonomia) => obtenerListaTaxonomia().arbol.nodo(nodo.idUuid)!
const ruta = (nodo: NodoTaxonomia) =>
  obtenerListaTaxonomia()
    .arbol.ruta(ahora(nodo))
    .map(n => n.nombre)
    .join(' › ')

type Fila = { tabla: string; id: string; campos: Record<string, unknown> }
/** What the cloud has been told. */
let nube = new Map<string, Fila>()

/** Goes on at a station that has only that. */
async function enOtraEstacion(empresa?: string) {
  // Read before `abrir` replaces `base`. The order by id matters, since later operations overwrite
  // columns of earlier ones.
  const cola = await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox ORDER BY id')
  for (const { tabla, id, campos } of cola.flatMap(f => JSON.parse(f.payloadJson).filas as Fila[])) {
    // An update only carries the columns that changed, so they are laid over what is known. A tag
    // sent as `nombre: 'Roja'` and later as `nombre: 'Roja mate', activo: false` keeps the
    // `id_grupo` of its first row.
    nube.set(tabla + id, { tabla, id, campos: { ...nube.get(tabla + id)?.campos, ...campos } })
  }
  await abrir(empresa)
  await guardarEnEquipo(tx => {
    for (const { tabla, id, campos } of nube.values()) {
      // A missing `borrado_en` and one that was set back to null both mean that the row is alive.
      // Deleted rows are written too, with their time.
      const borradoEn = (campos.borrado_en as string) ?? null
      tx.guardar('sync_hecho', {
        tabla,
        id,
        json: JSON.stringify({ id, ...campos }),
        borradoEn,
        updatedAt: '',
      })
    }
  })
}

/**
 * One record of each level, each hanging in the one before, so the path of `media` runs through
 * all six.
 */
async function surtir() {
  const ferreteria = await en()('departamento', 'FERRETERÍA')
  const tornillos = await en(ferreteria)('categoria', 'Tornillos')
  const madera = await en(tornillos)('subcategoria', 'Para madera')
  const medida = await en(madera)('grupo', 'Medida')
  const pulgadas = await en(medida)('subgrupo', 'Pulgadas')
  const media = await en(pulgadas)('etiqueta', '1/2')
  return { ferreteria, tornillos, madera, medida, pulgadas, media }
}

test('what was made is there after a restart and on another station', async () => {
  const { media } = await surtir()
  const completa = 'FERRETERÍA › Tornillos › Para madera › Medida › Pulgadas › 1/2'
  expect(ruta(media)).toBe(completa)
  // Reads the list again from the same database, which shows that the change was stored and not
  // just held in memory.
  await obtenerListaTaxonomia().recargar()
  expect(ruta(media)).toBe(completa)
  await enOtraEstacion()
  expect(ruta(media)).toBe(completa)
})

test('moved, hidden and converted: another station shows the same', async () => {
  const { tornillos, madera, medida, pulgadas, media } = await surtir()
  const seguridad = await en()('departamento', 'SEGURIDAD')
  const marca = await en(tornillos)('grupo', 'Marca')
  const roja = await en(marca)('etiqueta', 'Roja')
  await servicio.actualizar(ahora(tornillos), { padre: seguridad })
  // Only the row of Para madera changes. Medida goes on naming it as its place, and the tree
  // passes over it while it is hidden.
  await servicio.ocultar(ahora(madera))
  // Its group has moved up to the category.
  expect(ruta(medida)).toBe('SEGURIDAD › Tornillos › Medida')
  // A conversion makes a new record with a new UUID and deletes the old one, so `marca` is
  // expected to be gone below, while its tag keeps its UUID.
  const nuevo = await servicio.convertirEnSubgrupo(ahora(marca), ahora(medida))
  // The new group hangs where Medida is seen to hang, which is Tornillos as long as Para madera is
  // hidden.
  const suelto = await servicio.convertirEnGrupo(ahora(pulgadas))
  await servicio.actualizar(ahora(roja), { oculto: true, nombre: 'Roja mate' })
  const comprobar = () => {
    const { arbol } = obtenerListaTaxonomia()
    expect([nuevo, suelto, media, roja].map(ruta)).toEqual([
      'SEGURIDAD › Tornillos › Medida › Marca',
      'SEGURIDAD › Tornillos › Pulgadas',
      'SEGURIDAD › Tornillos › Pulgadas › 1/2',
      'SEGURIDAD › Tornillos › Medida › Marca › Roja mate',
    ])
    expect([arbol.seVe(ahora(roja)), arbol.seVe(ahora(media)), arbol.nodo(marca.idUuid)]).toEqual([
      false,
      true,
      undefined,
    ])
  }
  comprobar()
  await obtenerListaTaxonomia().recargar()
  comprobar()
  await enOtraEstacion()
  comprobar()
  await servicio.actualizar(ahora(roja), { oculto: false })
  // Medida still names Para madera, so showing that one is enough to bring the group back under
  // it.
  await servicio.actualizar(ahora(madera), { oculto: false })
  await enOtraEstacion()
  expect(ruta(medida)).toBe('SEGURIDAD › Tornillos › Para madera › Medida')
  expect(obtenerListaTaxonomia().arbol.seVe(ahora(roja))).toBe(true)
})

test('a group that was dropped on another one is taken back, also where its name is taken beside that one', async () => {
  const [ropa, pan] = [await en()('departamento', 'ROPA'), await en()('departamento', 'PAN')]
  const color = await en(ropa)('grupo', 'Color')
  await en(color)('etiqueta', 'Rojo')
  await en(pan)('grupo', 'Color')
  const marca = await en(pan)('grupo', 'Marca')
  // Found by its tag, because the group gets another UUID with each conversion.
  const rojo = () => ruta(obtenerListaTaxonomia().todos.find(({ nombre }) => nombre === 'Rojo')!)
  await ponerEn(ahora(color), ahora(marca))
  expect(rojo()).toBe('PAN › Marca › Color › Rojo')
  // The way back has to lead to ROPA. Beside Marca, in PAN, there is a Color already, and the
  // group would be refused there.
  await avisos.banner!.accion!.alPresionar()
  expect(rojo()).toBe('ROPA › Color › Rojo')
})

test('a subgroup and a subcategory leave their content behind, a group and a department take it along', async () => {
  const { ferreteria, madera, medida, pulgadas, media } = await surtir()
  await servicio.eliminar(pulgadas)
  await servicio.eliminar(madera)
  // Both levels between are gone, yet the tag remains in the group.
  expect(ruta(media)).toBe('FERRETERÍA › Tornillos › Medida › 1/2')
  // The group takes 1/2 along, so only the department and the category are left.
  await servicio.eliminar(ahora(medida))
  expect(obtenerListaTaxonomia().todos.map(n => n.nombre)).toEqual(['FERRETERÍA', 'Tornillos'])
  await servicio.eliminar(ferreteria)
  expect(obtenerListaTaxonomia().todos).toEqual([])
  await obtenerListaTaxonomia().recargar()
  expect(obtenerListaTaxonomia().todos).toEqual([])
})

test('what goes up from a deleted subgroup or subcategory is one with its namesake there, for products, too', async () => {
  const { tornillos, madera, medida, pulgadas, media } = await surtir()
  // The space before 1/2 is trimmed, which makes this tag a namesake of `media` one level higher.
  // The tag 1 has none there.
  const [igual, entera] = [await en(medida)('etiqueta', ' 1/2'), await en(pulgadas)('etiqueta', '1')]
  const { arbol } = obtenerListaTaxonomia()
  const articulo = await obtenerServicioArticulos().crearArticulosLocales([
    { nombre: 'Pija', etiquetas: [media, entera].map(una => etiquetaDeNodo(una, arbol)) },
  ])
  const suyas = () =>
    buscar('ListaArticulos').todos[0]!.etiquetas.map(({ idEtiqueta }) =>
      ruta(obtenerListaTaxonomia().porNumero(idEtiqueta)!),
    )
  // `media` becomes `igual`, and the product gets the number of `igual` in its place. `entera`
  // just moves up and keeps its UUID, so the product still has two tags.
  await servicio.eliminar(ahora(pulgadas))
  expect([articulo.length, suyas()]).toEqual([
    1,
    [
      'FERRETERÍA › Tornillos › Para madera › Medida › 1',
      'FERRETERÍA › Tornillos › Para madera › Medida › 1/2',
    ],
  ])
  expect(
    obtenerListaTaxonomia()
      .arbol.de(ahora(medida))
      .map(({ idUuid }) => idUuid),
  ).toEqual([entera.idUuid, igual.idUuid])
  // A namesake by `normalizar`, which ignores case. When Para madera goes, Medida becomes this
  // group: its tags are moved here, and the spelling of the one that was here stays.
  const otra = await en(tornillos)('grupo', 'MEDIDA')
  await servicio.eliminar(ahora(madera))
  const comprobar = () =>
    expect([obtenerListaTaxonomia().arbol.de(ahora(tornillos)).length, ruta(igual), suyas().length]).toEqual([
      1,
      'FERRETERÍA › Tornillos › MEDIDA › 1/2',
      2,
    ])
  comprobar()
  expect(ruta(otra)).toBe('FERRETERÍA › Tornillos › MEDIDA')
  await obtenerListaTaxonomia().recargar()
  comprobar()
})

// Names are compared trimmed and without regard to case; one of blanks alone counts as empty.
test.each([
  ['departamento', ' ferretería ', 'Ya existe un departamento con ese nombre'],
  ['departamento', '  ', 'Escribe el nombre del departamento'],
  ['categoria', 'TORNILLOS', 'Ya existe una categoría con ese nombre'],
  ['grupo', 'medida', 'Ya existe un grupo con ese nombre'],
  ['etiqueta', 'truper', 'Ya existe una etiqueta con ese nombre en el grupo'],
] as const)('a %s «%s» is refused', async (nivel, nombre, falla) => {
  const { ferreteria, madera, medida } = await surtir()
  await en(medida)('etiqueta', 'Truper')
  // The parent in which the name is taken already; a department has none.
  const padre = { departamento: undefined, categoria: ferreteria, grupo: madera, etiqueta: medida }[nivel]
  await expect(servicio.crear(nivel, { nombre, padre })).rejects.toThrow(falla)
  // A record is no namesake of itself, so changing just the case of its name is allowed.
  await expect(servicio.actualizar(ahora(ferreteria), { nombre: 'ferretería' })).resolves.toBeTruthy()
})

test('a name that only something hidden has is told together with the way to it', async () => {
  const { medida } = await surtir()
  // A hidden tag still holds its name. As nobody sees it in the tree, the message has to say that
  // it is hidden.
  await servicio.ocultar(await en(medida)('etiqueta', 'Truper'))
  await expect(en(medida)('etiqueta', 'truper')).rejects.toThrow('Está oculta')
})

test('who may not, does not; a group with subgroups becomes none', async () => {
  const { ferreteria, medida } = await surtir()
  const otro = await en(ferreteria)('grupo', 'Otro')
  // Medida contains Pulgadas, and a subgroup can't hang in another subgroup.
  await expect(servicio.convertirEnSubgrupo(medida, otro)).rejects.toThrow('Primero convierte')
  await en(medida)('subgrupo', 'Otro')
  // This one could be converted, but Medida has a subgroup of that name by now.
  await expect(servicio.convertirEnSubgrupo(otro, medida)).rejects.toThrow('Ya existe un subgrupo')
  // `escribir` checks the role before it registers anything, so the department is still there
  // afterwards.
  registrar('RolActual', new RolActual()).fijarRol('COBRADOR')
  await expect(servicio.eliminar(ferreteria)).rejects.toThrow('permiso')
  expect(ahora(ferreteria)).toBeTruthy()
})

test('the group for the tags of a whole place is one, also where two ask at once or it was deleted before', async () => {
  const { ferreteria } = await surtir()
  const globales = () => obtenerListaTaxonomia().todos.filter(nodo => nodo.nombre === 'Globales')
  // The UUID follows from that of the place, so both calls mean the same row, whichever is first.
  await Promise.all([servicio.globalesDe(ferreteria), servicio.globalesDe(ferreteria)])
  expect(globales()).toHaveLength(1)
  await servicio.eliminar(globales()[0]!)
  // Made again under the UUID that was deleted, so its row has to carry `borrado_en: null`.
  // Without that the earlier deletion would still stand in `nube`, and the next station wouldn't
  // show the group.
  await servicio.globalesDe(ferreteria)
  await enOtraEstacion()
  expect(globales()).toHaveLength(1)
})

test('two stations that cannot hear each other make one department of one name', async () => {
  const crearTodo = async () => {
    const lacteos = await en()('departamento', 'LÁCTEOS')
    const quesos = await en(lacteos)('categoria', 'Quesos')
    return [lacteos, quesos, await en(quesos)('grupo', 'Marca')]
  }
  await abrir('norte')
  const [lacteos, ...resto] = await crearTodo()
  // A new database of the same business, which has heard nothing of the first. The UUIDs come from
  // business, level, parent and name, so the records are equal to those made before.
  await abrir('norte')
  expect(await crearTodo()).toEqual([lacteos, ...resto])
  await expect(crearTodo()).rejects.toThrow('Ya existe')
  // Under its name there was another one before.
  await servicio.actualizar(ahora(lacteos!), { nombre: 'FRÍOS' })
  // The UUID that follows from this name belongs to the record now called FRÍOS, so the new
  // department gets one of its own.
  const otro = await en()('departamento', 'LÁCTEOS')
  expect(otro.idUuid).not.toBe(lacteos!.idUuid)
  await servicio.eliminar(otro)
  expect(ruta(await en()('departamento', 'LÁCTEOS'))).toBe('LÁCTEOS')
})

test('what is made again where nobody has heard yet that it was deleted elsewhere stays', async () => {
  const crearTodo = async () => {
    const lacteos = await en()('departamento', 'LÁCTEOS')
    const quesos = await en(lacteos)('categoria', 'Quesos')
    const marca = await en(quesos)('grupo', 'Marca')
    return [lacteos, await en(marca)('etiqueta', 'Lala')] as const
  }
  await abrir('norte')
  const [lacteos] = await crearTodo()
  await servicio.eliminar(lacteos)
  // Puts the deletion into `nube`, where it waits for what the next station makes.
  await enOtraEstacion('norte')
  expect(obtenerListaTaxonomia().todos).toEqual([])
  // This station hasn't seen `nube`: it makes the same UUIDs again without knowing of the
  // deletion. Its rows are added after the deletion and must undo it.
  await abrir('norte')
  const [, lala] = await crearTodo()
  await enOtraEstacion('norte')
  expect(ruta(lala)).toBe('LÁCTEOS › Quesos › Marca › Lala')
})

// A subgroup doesn't store this setting itself: the new group has to take it from the group that
// it was part of.
test.each([true, false])(
  'a subgroup that becomes a group lets a product have several of its tags as before: %s',
  async permiteMultiples => {
    const marca = await servicio.crear('grupo', { nombre: 'Marca', permiteMultiples })
    const suyas = await en(marca)('subgrupo', 'Nacionales')
    expect((await servicio.convertirEnGrupo(ahora(suyas))).permiteMultiples).toBe(permiteMultiples)
  },
)
