/*
 * Checks that papers and exports made right after the start carry names and credit figures,
 * although nobody has waited for a list before. `recienAbierta` fills a till, then registers fresh
 * lists together with `leerNombresDePapel`; the tests print a ticket or run a report action and
 * look at what came out.
 */
import { expect, it } from 'vitest'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { ListaUsuarios, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { pdfTicketVenta } from '#features/documents/pdfTicketVenta'
import { leerPdf } from '#features/documents/pruebas'
import { accionesReporte } from '#features/documents/puertas'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { leerNombresDePapel } from './nombresDePapel'

/** A shop as it stands right after the start: nobody has asked for a list yet. */
async function recienAbierta() {
  const { cliente } = await abrirCaja({
    articulos: [{ nombre: 'Pala' }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000, deudaCliente: 150 }],
  })
  // Beto is saved through this list, while the `ListaUsuarios` registered below is another
  // instance that took no part in saving him.
  const gente = obtenerListaUsuarios()
  await gente.carga
  const beto = await gente.guardar(gente.nuevo({ nombre: 'Beto' }))
  const { idCliente } = cliente('Ana')
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaClientes', new ListaClientes())
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ListaUsuarios', new ListaUsuarios())
  registrar('NombresDePapel', leerNombresDePapel)
  const venta = leerDocumentoVenta({
    folio: 'V-1',
    tipoDocumento: 'VENTA',
    formaPago: 'CREDITO',
    idCliente,
    nombreCliente: 'Ana',
  })
  return { venta, beto }
}

/**
 * Line breaks within a piece of text become spaces, so an expected phrase is found even where the
 * layout has wrapped it.
 */
const textoDe = async (pdf: Uint8Array) =>
  (await leerPdf(pdf)).map(({ texto }) => texto.replaceAll('\n', ' ')).join(' ')

it('a credit ticket printed right after the start says how much credit is left', async () => {
  const { venta } = await recienAbierta()
  // Ana may owe 1000 and owes 150, which leaves 850. The sale names her but carries neither
  // figure.
  expect(await textoDe(await pdfTicketVenta(venta))).toContain('CREDITO RESTANTE: $850.00')
})

it('a list that can’t be read keeps no paper from coming out, nor what the others know off it', async () => {
  const { venta } = await recienAbierta()
  // `leerNombresDePapel` gathers the lists with `Promise.allSettled`, so this rejection does not
  // reject the whole. With `Promise.all` it would.
  registrar('ListaProveedores', { carga: Promise.reject(new Error('disco')) } as unknown as ListaProveedores)
  expect(await textoDe(await pdfTicketVenta(venta))).toContain('CREDITO RESTANTE: $850.00')
})

it('what a page exports right after the start names products and people', async () => {
  const { beto } = await recienAbierta()
  let visto: unknown
  const [exportar] = accionesReporte(() => {
    visto = [buscar('ListaArticulos').todos[0]?.nombre, obtenerListaUsuarios().nombreDe(beto.idUuid)]
    return undefined
  })
  // Both run side by side, since the action needs its dialog answered before it can end.
  await Promise.all([exportar!.alPresionar?.(), responder(['dialogo', 'csv'])])
  expect(visto).toEqual(['Pala', 'Beto'])
})
