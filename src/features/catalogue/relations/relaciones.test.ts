/*
 * Checks which products are shown as going together, by tags and by links made by hand, against a
 * till opened with test articles. Each test calls abrir with a map from product name to tags, then
 * changes links through the form, the copy function or the store itself. The results are mostly
 * read through ver, which turns the sections into an object from heading to product names; toEqual
 * ignores the order of the headings but not that of the names.
 */
import { expect, test } from 'vitest'
import type { EtiquetaArticulo } from '#business/article/Articulo'
import {
  obtenerGruposCompatibilidad,
  obtenerListaRelaciones,
  type RelacionArticulo,
} from '#features/autoparts/ListaRelaciones'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { EditorArticulo } from '../editor/EditorArticulo'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { mensajeSinCompatibles, seccionesCompatibles } from './compatibles'
import { copiarRelaciones } from './relacionar'
import { estaRelacionado, listasRelaciones } from './relaciones'

/** "Marca:Bosch" is the same tag wherever it stands. */
const etiquetas = (texto: string): EtiquetaArticulo[] =>
  texto
    .split(', ')
    .filter(Boolean)
    .map(par => {
      // A pair without a colon gets an empty tag name; an empty text gives no tags at all, as
      // filter drops its only piece.
      const [nombreGrupo = '', nombreEtiqueta = ''] = par.split(':')
      // Turns text into a repeatable number, so equal tags get equal ids without a table. For "S",
      // code 83, it is 7 × 31 + 83 = 300; the remainder keeps longer texts below 1e9.
      const numero = (de: string) =>
        [...de].reduce((suma, letra) => (suma * 31 + letra.charCodeAt(0)) % 1e9, 7)
      // The tag id is made from the whole pair, so "a:1" and "b:1" are different tags although
      // both are named "1".
      return { nombreGrupo, nombreEtiqueta, idGrupoEtiqueta: numero(nombreGrupo), idEtiqueta: numero(par) }
    })

/**
 * Products whose name starts with "Ajeno" go to department 99, out of reach of the comparison by
 * tags.
 */
async function abrir(productos: Record<string, string>, idDepartamento = 3) {
  const tienda = await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: Object.entries(productos).map(([nombre, suyas]) => ({
      nombre,
      idDepartamento: nombre.startsWith('Ajeno') ? 99 : idDepartamento,
      etiquetas: etiquetas(suyas),
    })),
  })
  // Links and groups must be loaded before a test reads or writes them.
  await Promise.all(listasRelaciones().map(lista => lista.carga))
  const ver = (nombre: string) =>
    Object.fromEntries(
      seccionesCompatibles(tienda.articulo(nombre)).map(({ etiqueta, articulos }) => [
        etiqueta,
        articulos.map(uno => uno.nombre),
      ]),
    )
  /** Saves the form of a product with these links: name of the other one → group. */
  const vincular = async (nombre: string, con: Record<string, string>) => {
    const editor = new EditorArticulo(tienda.articulo(nombre))
    // The order of the spreads matters: the empty idGrupoInverso is a default, a link already in
    // the form replaces it with the other side's choice, and the group asked for comes last to win
    // over the old one.
    const relacionados = Object.entries(con).map(
      ([otro, idGrupo]): RelacionArticulo => ({
        idProducto: tienda.articulo(otro).idUuid,
        idGrupoInverso: '',
        ...editor.formulario.datos.relacionados.find(r => r.idProducto === tienda.articulo(otro).idUuid),
        idGrupo,
      }),
    )
    // These links replace the whole field, so a product left out of con is unlinked on saving.
    editor.formulario.cambiar('relacionados', relacionados)
    expect(await editor.formulario.guardar()).toBeTruthy()
  }
  const grupo = async (nombre: string) => {
    const grupos = obtenerGruposCompatibilidad()
    return grupos.guardar(grupos.nuevo({ nombre }))
  }
  return { ...tienda, ver, vincular, grupo }
}

// Shared groups must weigh 50 together. A make alone gives 40, and a colour adds the default 10 to
// reach exactly 50. Plug and fibre give 30 + 20, signal and resolution 35 + 15, and the heavier
// group names the heading. Five unknown groups give 5 × 10; as they weigh the same, the first one
// on the product itself, "e", becomes "E".
test.each<[string, string, string, string | undefined]>([
  ['a make alone is too little', 'Marca:Sony', 'Marca:Sony', undefined],
  ['a make and a colour', 'Color:Negro, Marca:Sony', 'Marca:Sony, Color:Negro', 'Misma marca'],
  ['another make', 'Marca:Sony, Color:Negro', 'Marca:LG, Color:Negro', undefined],
  ['plug and fibre', 'Fibra:OM3, Interfaz:LC', 'Fibra:OM3, Interfaz:LC', 'Misma interfaz'],
  ['accents', 'Tipo señal:HDMI, Resolución:4K', 'Tipo señal:HDMI, Resolución:4K', 'Mismo tipo señal'],
  ['five small things', 'e:1, b:1, c:1, d:1, a:1', 'a:1, b:1, c:1, d:1, e:1', 'E'],
  ['what kind it is counts for nothing', 'tipo producto:X, Marca:S', 'tipo producto:X, Marca:S', undefined],
])('tags tell what goes together: %s', async (_, suyas, deOtro, pestana) => {
  // Ajeno has the same tags as Otro, so its absence shows that the department counts.
  const { ver } = await abrir({ Uno: suyas, Otro: deOtro, Ajeno: deOtro })
  expect(ver('Uno')).toEqual(pestana ? { [pestana]: ['Otro'] } : {})
})

test('a link made in one form shows on both products, under the group that each has chosen', async () => {
  const { ver, vincular, grupo } = await abrir({
    Faro: 'Marca:S, Color:N',
    Foco: 'Marca:S, Color:N',
    Base: '',
  })
  const [focos, autos] = [await grupo('FOCOS'), await grupo('AUTOS')]
  expect(ver('Faro')).toEqual({ 'Misma marca': ['Foco'] })
  await vincular('Faro', { Foco: focos.idUuid, Base: '' })
  // Foco now stands under its link only: what is linked by hand is left out of the tag sections.
  // Foco's own page shows no group, since the choice in Faro's form holds for Faro's side alone.
  expect([ver('Faro'), ver('Foco')]).toEqual([
    { FOCOS: ['Foco'], 'Sin relación': ['Base'] },
    { 'Sin relación': ['Faro'] },
  ])
  // Changing the group from Foco's form must leave FOCOS on Faro's page as it was.
  await vincular('Foco', { Faro: autos.idUuid })
  expect([ver('Faro'), ver('Foco')]).toEqual([
    { FOCOS: ['Foco'], 'Sin relación': ['Base'] },
    { AUTOS: ['Faro'] },
  ])
  // Deleting a group keeps its links; they move to "Sin relación".
  await obtenerGruposCompatibilidad().borrar([focos])
  expect(ver('Faro')).toEqual({ 'Sin relación': ['Base', 'Foco'] })
  // Unlinking from either form removes the link for both, after which their tags, 40 + 10, bring
  // them together again.
  await vincular('Foco', {})
  expect([ver('Faro'), ver('Foco')]).toEqual([
    { 'Sin relación': ['Base'], 'Misma marca': ['Foco'] },
    { 'Misma marca': ['Faro'] },
  ])
  // Linked again after it was taken away.
  await vincular('Foco', { Faro: '' })
  expect(ver('Faro')).toEqual({ 'Sin relación': ['Base', 'Foco'] })
})

test('a link to a deleted product leads nowhere, and is shown nowhere', async () => {
  const { articulo, vincular } = await abrir({ Faro: '', Foco: '' })
  await vincular('Faro', { Foco: '' })
  expect(estaRelacionado(articulo('Faro'))).toBe(true)
  // The link is not touched here. Its product can no longer be found in the list, and
  // estaRelacionado asks for that.
  await obtenerServicioArticulos().ocultarArticulos([articulo('Foco')])
  expect(estaRelacionado(articulo('Faro'))).toBe(false)
})

test('links that another till makes meanwhile outlive the form', async () => {
  const { articulo, ver, vincular } = await abrir({ Faro: '', Foco: '', Base: '' })
  await vincular('Faro', { Foco: '' })
  // The editor must be made before the next link is stored, so that its form knows of Foco alone.
  const editor = new EditorArticulo(articulo('Faro'))
  const lista = obtenerListaRelaciones()
  // Written straight to the store and from Base's side, as a change from elsewhere would be.
  await lista.guardar(
    lista.fila(articulo('Base').idUuid, {
      idProducto: articulo('Faro').idUuid,
      idGrupo: '',
      idGrupoInverso: '',
    }),
  )
  // Emptying the field removes what this form had seen, the link to Foco. The one to Base was
  // never in it and stays.
  editor.formulario.cambiar('relacionados', [])
  await editor.formulario.guardar()
  expect(ver('Faro')).toEqual({ 'Sin relación': ['Base'] })
})

test('copied links never replace those of the other product, nor link it to itself', async () => {
  const { articulo, ver, vincular, grupo } = await abrir({ Faro: '', Foco: '', Base: '', Cable: '' })
  const [focos, suyo] = [await grupo('FOCOS'), await grupo('SUYO')]
  await vincular('Faro', { Foco: focos.idUuid, Base: focos.idUuid })
  await vincular('Cable', { Foco: suyo.idUuid })
  const relaciones = obtenerListaRelaciones().relacionesDe(articulo('Faro').idUuid)
  // Cable already has Foco, so it gains only Base; Base is itself among the links, so it gains
  // only Foco.
  await copiarRelaciones(relaciones, [articulo('Cable'), articulo('Base')])
  expect(ultimoAviso()).toContain('Relaciones copiadas a 2 producto(s)')
  expect(ver('Cable')).toEqual({ FOCOS: ['Base'], SUYO: ['Foco'] })
  // Cable and Faro are without a group here because FOCOS was chosen on their side, not on Base's.
  expect(ver('Base')).toEqual({ FOCOS: ['Foco'], 'Sin relación': ['Cable', 'Faro'] })
})

test('where two records of a product become one, it keeps the links of both', async () => {
  const { articulo, ver, vincular } = await abrir({ Faro: '', 'Faro 2': '', Foco: '', Base: '' })
  await vincular('Faro', { Foco: '' })
  // The link between the two records would lead from the product to itself once they are one, so
  // it must not show up afterwards.
  await vincular('Faro 2', { Base: '', Faro: '' })
  const [queda, sobra] = [articulo('Faro'), articulo('Faro 2')]
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
  expect(ver('Faro')).toEqual({ 'Sin relación': ['Base', 'Foco'] })
})

// The second message needs every named group to be Interfaz or Fibra, in whatever case; a single
// other group, such as Marca, leads to the third.
test.each([
  ['', 'Etiqueta los productos'],
  ['Interfaz:LC, fibra:OM3', 'Solo Interfaz/Fibra'],
  ['Interfaz:LC, Marca:S', 'Sin compatibles'],
])('tells why nothing goes with a product tagged %j', async (suyas, mensaje) => {
  const { articulo } = await abrir({ Uno: suyas })
  expect(mensajeSinCompatibles(articulo('Uno'))).toContain(mensaje)
})
