import { expect, it } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { type DetalleVenta, leerDocumentoVenta } from '../DocumentoVenta'
import { ListaVentas } from '../ListaVentas'
import { ServicioVentas } from '../ServicioVentas'
import { documentoAFilaLocal } from '../ventaGuardada'
import { ControladorHistorialVentas } from './ControladorHistorialVentas'

const venta = (folio: string, fecha: Date, campos: Partial<DetalleVenta> = {}): DetalleVenta => ({
  ...leerDocumentoVenta({ idUuid: nuevoUuid(), folio, tipoDocumento: 'VENTA', total: 10 }),
  fechaDocumento: fecha,
  ...campos,
})
const lunes = (hora: number) => new Date(2025, 2, 3, hora)
const martes = (hora: number) => new Date(2025, 2, 4, hora)

it('lists by time or by folio, finds by what people remember, and opens the document in full', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  const jose = venta('V-10', martes(0), {
    nombreCliente: 'José Núñez',
    items: leerDocumentoVenta({ items: [{ nombreArticulo: 'Clavo', cantidad: 3 }] }).items,
  })
  const ventas = [venta('V-9', lunes(9)), jose, venta('V-2', lunes(23), { total: 1250.5 })]
  await guardarEnEquipo(tx => {
    for (const una of ventas) tx.guardar('venta_local', documentoAFilaLocal(una))
  })
  await registrar('ListaVentas', new ListaVentas()).carga

  const { lista } = new ControladorHistorialVentas()
  const vistos = () => lista.visibles.map(({ folio }) => folio)
  expect(vistos()).toEqual(['V-10', 'V-2', 'V-9'])
  lista.ordenar('folio')
  expect([vistos(), new ControladorHistorialVentas().lista.orden]).toEqual([['V-10', 'V-9', 'V-2'], 'folio'])
  for (const [texto, folios] of [
    ['nunez', ['V-10']],
    ['v-9', ['V-9']],
    ['$1,250.50', ['V-2']],
    ['nadie', []],
  ] as const) {
    lista.buscar(texto)
    expect(vistos(), texto).toEqual(folios)
  }

  const completa = await new ServicioVentas().cargarVentaLocal(jose.idUuid)
  expect(completa).toMatchObject({ folio: 'V-10', items: [{ nombreArticulo: 'Clavo', cantidad: 3 }] })
  expect(completa?.idVenta).toBe(buscar('ListaVentas').porUuid(jose.idUuid)?.idVenta)
})
