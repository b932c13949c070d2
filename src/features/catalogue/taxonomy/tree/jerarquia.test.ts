/*
 * Runs the controller of the tag tree against a test database. Records are made through the
 * taxonomy service, and the tests read back what the controller derives from them: the order and
 * depth of the rows, the counts, the effect of a drop and the options of a menu. Each test opens
 * the database, sets the administrator role and awaits both lists before it makes the controller.
 * The rows begin with one that has no record, which is why expected names start with an empty or
 * undefined entry.
 */
import { expect, test } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { accionesDe } from '#ui/pages/accionesEncabezado'
import { ListaArticulos } from '../../ListaArticulos'
import { ponerEn } from '../accionesTaxonomia'
import { obtenerListaTaxonomia } from '../ListaTaxonomia'
import type { NivelArbol, NodoTaxonomia } from '../NodoTaxonomia'
import { obtenerServicioTaxonomia } from '../ServicioTaxonomia'
import { ControladorJerarquiaEtiquetas } from './ControladorJerarquiaEtiquetas'
import { opcionesDe } from './opcionesFila'

test('a line tells what hangs in it, and its menu makes a group of a subgroup', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await obtenerListaTaxonomia().carga
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const crear = (nivel: NivelArbol, nombre: string, padre?: NodoTaxonomia) =>
    obtenerServicioTaxonomia().crear(nivel, { nombre, padre })
  const ropa = await crear('departamento', 'ROPA')
  await crear('categoria', 'Zapatos', ropa)
  const talla = await crear('grupo', 'Talla', ropa)
  const infantil = await crear('subgrupo', 'Infantil', talla)
  await crear('etiqueta', '4', infantil)
  await crear('etiqueta', 'Chica', talla)

  const jerarquia = new ControladorJerarquiaEtiquetas()
  // On a fresh controller this one call opens the tree down to the tags, as the seven rows
  // expected below show.
  jerarquia.alternarTodos()
  // Categories before groups, subgroups before tags, whatever their names are.
  expect(jerarquia.filas.map(({ nodo }) => nodo?.nombre).join()).toBe(',ROPA,Zapatos,Talla,Infantil,4,Chica')
  // The row without a record goes under the empty key. Names are the keys here, so two records of
  // the same name would overwrite each other and the test needs distinct ones.
  const contenido = () =>
    Object.fromEntries(jerarquia.filas.map(fila => [fila.nodo?.nombre ?? '', jerarquia.contenidoDe(fila)]))
  // Talla counts its own Chica and also the 4 inside Infantil, which makes two; the subgroup
  // itself is not mentioned in the text.
  expect(contenido()).toMatchObject({
    ROPA: '1 categoría · 1 grupo',
    Talla: '2 etiquetas',
    Infantil: '1 etiqueta',
  })

  // Its tags are with its group while it is hidden: they would stay there.
  const alSoltarEnSuGrupo = () => {
    // The subgroup is looked up again by its id, so that the second call judges what the list
    // holds after the hiding and not the constant from before it.
    jerarquia.arrastrar(obtenerListaTaxonomia().porUuid(infantil.idUuid))
    return jerarquia.efectoSobre(jerarquia.filas.find(({ nodo }) => nodo?.nombre === 'Talla')!)
  }
  expect(alSoltarEnSuGrupo()).toBe('aGrupo')
  const oculto = await obtenerServicioTaxonomia().ocultar(infantil)
  expect(alSoltarEnSuGrupo()).toBeUndefined()
  // The update starts from the record that ocultar gave back. The subgroup has to be in sight
  // again for the rest, as conversionDe offers nothing for a hidden one.
  await obtenerServicioTaxonomia().actualizar(oculto, { oculto: false })

  // What is for the whole department would be for a part of one group.
  jerarquia.arrastrar(await obtenerServicioTaxonomia().globalesDe(ropa))
  expect(jerarquia.efectoSobre(jerarquia.filas.find(({ nodo }) => nodo?.nombre === 'Talla')!)).toBeUndefined()
  // The dragged record is still the one from globalesDe. It is deleted so that Talla and Infantil
  // are the two groups left in ROPA when the counts are read at the end.
  await obtenerServicioTaxonomia().eliminar(jerarquia.arrastrado!)

  const opcion = (nodo: NodoTaxonomia, etiqueta: string) =>
    accionesDe(opcionesDe(nodo, jerarquia)).find(una => una.etiqueta === etiqueta)
  expect(opcion(talla, 'Convertir en subgrupo…')).toBeTruthy()
  // alPresionar returns the promise of moverEn, so awaiting it means that the conversion is done
  // before the counts are read. The 4 travels with Infantil: ROPA goes from one group to two, and
  // Talla from two tags to one.
  await opcion(infantil, 'Convertir en grupo')!.alPresionar!()
  expect(contenido()).toMatchObject({
    ROPA: '1 categoría · 2 grupos',
    Talla: '1 etiqueta',
    Infantil: '1 etiqueta',
  })
})

test('what was just made is in sight, also after a search for something else', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await obtenerListaTaxonomia().carga
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const jerarquia = new ControladorJerarquiaEtiquetas()
  // The parent decides the level: with one a group is made, without one a department. Showing each
  // new record right away is what moverEn and agregarEn do with theirs.
  const crear = async (nombre: string, padre?: NodoTaxonomia) => {
    const nuevo = await obtenerServicioTaxonomia().crear(padre ? 'grupo' : 'departamento', { nombre, padre })
    jerarquia.mostrar(nuevo)
    return nuevo
  }
  const ropa = await crear('ROPA')
  jerarquia.alternarTodos()
  expect(jerarquia.hayAbiertos).toBe(false)
  jerarquia.buscar('ropa')
  // Talla does not contain the search text but hangs in ROPA, which does. So the text stays, while
  // the closed branch is opened and its department chosen.
  await crear('Talla', ropa)
  expect(jerarquia.texto).toBe('ropa')
  expect(jerarquia.hayAbiertos).toBe(true)
  expect(jerarquia.departamento).toBe(ropa.idUuid)
  // PAN neither matches the search nor hangs in something that does. It must appear all the same,
  // next to ROPA and Talla, so the earlier search can no longer narrow the rows.
  await crear('PAN')
  expect(jerarquia.filas.map(({ nodo }) => nodo?.nombre)).toEqual([undefined, 'PAN', 'ROPA', 'Talla'])
})

test('a category whose department another till has deleted meanwhile is found, and goes into another one', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await obtenerListaTaxonomia().carga
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const servicio = obtenerServicioTaxonomia()
  const [pan, frios] = [
    await servicio.crear('departamento', { nombre: 'PAN' }),
    await servicio.crear('departamento', { nombre: 'FRÍOS' }),
  ]
  const quesos = await servicio.crear('categoria', { nombre: 'Quesos', padre: frios })
  // The deletion is written straight into the sync table, past the service, so nothing on this
  // side has dealt with Quesos, whose parent is now gone.
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', {
      tabla: 'departamentos',
      id: frios.idUuid,
      json: '{}',
      borradoEn: 'x',
      updatedAt: '',
    }),
  )
  const jerarquia = new ControladorJerarquiaEtiquetas()
  // The number is the depth of the row. Quesos stands at 0 beside PAN while its department is
  // missing, and at 1 once it has been put into PAN.
  const nombres = () => jerarquia.filas.map(({ nodo, nivel }) => nodo && `${nivel} ${nodo.nombre}`)
  expect(nombres()).toEqual([undefined, '0 PAN', '0 Quesos'])
  const movido = await ponerEn(quesos, pan)
  jerarquia.mostrar(movido!)
  expect(nombres()).toEqual([undefined, '0 PAN', '1 Quesos'])
})
