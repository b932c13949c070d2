/*
 * Checks that products keep in step with the taxonomy: names, tags and departments after renaming,
 * hiding, moving and deleting, and after changes from another station. The tests act through the
 * services and read the outcome from the registered product list, often once directly and once
 * after reloading it, so that a change held only in memory would be noticed. Each starts with a
 * fresh product list on a test database.
 */
import { beforeEach, expect, test } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { preguntaEliminar } from './accionesTaxonomia'
import { etiquetaDeNodo } from './clasificar'
import { numeroDeNodo, obtenerListaTaxonomia } from './ListaTaxonomia'
import { obtenerServicioTaxonomia } from './ServicioTaxonomia'

// The order counts: the database is opened and the role set before the lists are awaited. The
// product list is registered anew, so none from an earlier test is left in the registry.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await obtenerListaTaxonomia().carga
  await registrar('ListaArticulos', new ListaArticulos()).carga
})

/**
 * One department with one group, two tags in it and a product that carries both. The records are
 * created one after the other because each needs its parent.
 */
async function surtir() {
  const orden = obtenerServicioTaxonomia()
  const depto = await orden.crear('departamento', { nombre: 'FERRETERÍA' })
  const grupo = await orden.crear('grupo', { nombre: 'Acabado', padre: depto })
  const [mate, negro] = [
    await orden.crear('etiqueta', { nombre: 'mate', padre: grupo }),
    await orden.crear('etiqueta', { nombre: 'negro', padre: grupo }),
  ]
  // Read after the creations, so that the tree knows the group of each tag when the product's tags
  // are built from it.
  const { arbol } = obtenerListaTaxonomia()
  const clavo = await obtenerServicioArticulos().crearArticuloLocal({
    nombre: 'Clavo',
    idDepartamento: numeroDeNodo(depto),
    nombreDepartamento: depto.nombre,
    etiquetas: [mate, negro].map(nodo => etiquetaDeNodo(nodo, arbol)),
  })
  return { orden, depto, grupo, mate, negro, clavo }
}

/**
 * A function, so every expectation sees the product as it is at that moment. Taking the first is
 * enough because each test creates just one.
 */
const ahora = () => buscar('ListaArticulos').todos[0]!
/**
 * Department first, then one entry per tag, as in ['FERRETERÍA', 'Acabado: mate', 'Acabado:
 * negro'].
 */
const resumen = () => [
  ahora().nombreDepartamento,
  ...ahora().etiquetas.map(e => `${e.nombreGrupo}: ${e.nombreEtiqueta}${e.oculta ? ' (oculta)' : ''}`),
]
const trasReiniciar = async () => {
  await buscar('ListaArticulos').recargar()
  return resumen()
}

test('products follow the names of their department and tags, now and after a restart', async () => {
  const { orden, depto, grupo, mate, negro } = await surtir()
  const inicial = ['FERRETERÍA', 'Acabado: mate', 'Acabado: negro']
  // The array is filled from left to right, so the first summary is taken before the reload and
  // the second after it.
  expect([resumen(), await trasReiniciar()]).toEqual([inicial, inicial])
  await orden.actualizar(depto, { nombre: 'TLAPALERÍA' })
  await orden.actualizar(grupo, { nombre: 'Color' })
  await orden.ocultar(negro)
  const despues = ['TLAPALERÍA', 'Color: mate', 'Color: negro (oculta)']
  expect([resumen(), await trasReiniciar()]).toEqual([despues, despues])
  await orden.eliminar(mate)
  // Only "mate" was deleted by itself; "negro" goes with its department, which leaves a summary of
  // one undefined name and no tags.
  await orden.eliminar(depto)
  expect([resumen(), await trasReiniciar()]).toEqual([[undefined], [undefined]])
})

test('products go where their category goes, and stay there without it', async () => {
  const { orden, depto, clavo } = await surtir()
  const jardin = await orden.crear('departamento', { nombre: 'JARDÍN' })
  const clavos = await orden.crear('categoria', { nombre: 'Clavos', padre: depto })
  await obtenerServicioArticulos().actualizarArticuloSinConexion(clavo, {
    idCategoriaArticulo: numeroDeNodo(clavos),
  })
  await orden.actualizar(clavos, { padre: jardin })
  expect([resumen()[0], ahora().nombreCategoriaArticulo]).toEqual(['JARDÍN', 'Clavos'])
  // Looked up again because `clavos` still holds the record as it was before the move.
  await orden.eliminar(obtenerListaTaxonomia().arbol.nodo(clavos.idUuid)!)
  expect([resumen()[0], (await trasReiniciar())[0]]).toEqual(['JARDÍN', 'JARDÍN'])
  expect(ahora().nombreCategoriaArticulo).toBeUndefined()
})

test('a tag that another station takes off or puts on shows here', async () => {
  const { clavo, mate, negro } = await surtir()
  // Writes a link row the way it would arrive from another station: a date in `borradoEn` takes
  // the tag off, `null` puts it on.
  const enlace = (id: string, etiqueta: string, borradoEn: string | null) =>
    guardarEnEquipo(tx => {
      const json = JSON.stringify({ id, id_producto: clavo.idUuid, id_etiqueta: etiqueta })
      // An unreadable row takes none of the others along.
      tx.guardar('sync_hecho', { tabla: 'producto_etiquetas', id: 'x', json: '{', updatedAt: '' })
      tx.guardar('sync_hecho', { tabla: 'producto_etiquetas', id, json, borradoEn, updatedAt: '' })
    })
  // The product's own link is needed here, as a row with another id would add a second link and
  // not end this one.
  const [propio] = buscar('ListaArticulos').enlacesDe(clavo.idUuid, mate.idUuid)
  await enlace(propio!, mate.idUuid, '2026-01-01T00:00:00Z')
  expect(ahora().etiquetas.map(e => e.nombreEtiqueta)).toEqual(['negro'])
  await enlace(propio!, mate.idUuid, null)
  expect(ahora().etiquetas.map(e => e.nombreEtiqueta)).toEqual(['mate', 'negro'])
  // Taken off here, it is off for all, also where somebody else has put it on once more.
  await enlace('a', negro.idUuid, null)
  // "negro" now hangs on three links: its own, "a" and "z". If taking it off ended only one of
  // them, the tag would still show.
  await enlace('z', negro.idUuid, null)
  await obtenerServicioArticulos().actualizarArticuloSinConexion(ahora(), {
    etiquetas: ahora().etiquetas.filter(e => e.idEtiqueta !== numeroDeNodo(negro)),
  })
  expect([resumen().slice(1), (await trasReiniciar()).slice(1)]).toEqual([
    ['Acabado: mate'],
    ['Acabado: mate'],
  ])
})

test('a department that only products name keeps it, and gets its record by name', async () => {
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Pan', nombreDepartamento: 'Abarrotes' })
  expect(resumen()).toEqual(['Abarrotes'])
  // The spelling differs only in case, so the record must be matched without regard to it; the
  // product then takes over the record's spelling.
  const depto = await obtenerServicioTaxonomia().crear('departamento', { nombre: 'ABARROTES' })
  expect([ahora().idDepartamento, ...resumen()]).toEqual([numeroDeNodo(depto), 'ABARROTES'])
})

test('a department that products only name becomes a record, until it is deleted', async () => {
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Refresco', nombreDepartamento: 'Abarrotes' })
  const orden = obtenerServicioTaxonomia()
  // Two runs at once must still make a single record, which is why the rest of the departments has
  // to be empty.
  await Promise.all([orden.adoptarDepartamentos(), orden.adoptarDepartamentos()])
  const [abarrotes, ...mas] = obtenerListaTaxonomia().arbol.departamentos
  expect([abarrotes?.nombre, mas.length]).toEqual(['Abarrotes', 0])
  expect(ahora().idDepartamento).toBe(numeroDeNodo(abarrotes!))
  await orden.actualizar(abarrotes!, { nombre: 'Tienda' })
  expect(resumen()).toEqual(['Tienda'])
  expect(await trasReiniciar()).toEqual(['Tienda'])

  await orden.eliminar(obtenerListaTaxonomia().arbol.departamentos[0]!)
  expect(resumen()).toEqual([undefined])
  await obtenerListaTaxonomia().recargar()
  expect(await trasReiniciar()).toEqual([undefined])
  // After the deletion the product no longer names a department, so adopting again must not bring
  // it back.
  await orden.adoptarDepartamentos()
  expect(obtenerListaTaxonomia().todos).toEqual([])
})

test('who deletes a department reads how many products lose it', async () => {
  const { depto } = await surtir()
  const vacio = await obtenerServicioTaxonomia().crear('departamento', { nombre: 'VACÍO' })
  expect(preguntaEliminar(depto)).toContain('Un artículo se queda sin departamento.')
  // This works only because the department has no tags: the wording for tags mentions "artículos"
  // itself.
  expect(preguntaEliminar(vacio)).not.toContain('artículo')
})
