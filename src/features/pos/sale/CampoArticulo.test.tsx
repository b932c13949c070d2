// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, expect, it } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerListaFichasKit } from '#features/catalogue/ListaFichasKit'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { buscar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { CampoArticulo } from './CampoArticulo'

// Takes the drawn field out of the page, so that its texts aren't found by a later test.
afterEach(cleanup)

// An article carries its keys itself, while those of a kit lie in a record of their own. One
// search that finds both shows that the two ways end in the same kind of text.
it('tells who invoices the keys of what was found, a kit too', async () => {
  const articulos = [{ nombre: 'FOCO H4', precioVenta: 80, claveProdServ: '39101600', claveUnidad: 'H87' }]
  const { caja } = await abrirCaja({ articulos, modulos: { cfdi: true } })
  const sesion = buscar('EstadoSesion')
  sesion.abrirSesionNube('token', sesion.usuarioActual)
  // Both lists are loaded before anything is written, as the record below is built from what the
  // second one holds.
  await Promise.all([obtenerListaKits().carga, obtenerListaFichasKit().carga])
  // The kit itself names no keys, so what is shown for it later must come from its record.
  const json = JSON.stringify({ id: 'k1', nombre: 'KIT FOCO', sku: 'K-1', precio: 150, componentes: [] })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  const fichas = obtenerListaFichasKit()
  // Takes the kit, the new values and the old ones. They differ in claveProdServ alone; the unit
  // stays as deKit gives it for no kit.
  const parte = fichas.cambioDe(
    'k1',
    { ...fichas.deKit(undefined), claveProdServ: '25172900' },
    fichas.deKit(undefined),
  )
  await guardarEnEquipo(tx => parte!.enEquipo!(tx))
  render(
    <CampoArticulo
      buscador={caja.buscador}
      piezas={caja.piezas}
      precioDe={() => 0}
      agregarLibre={() => {}}
      refCampo={createRef()}
      alTeclearVacio={() => false}
    />,
    { wrapper: RaizInterfaz },
  )
  // Matches 'FOCO H4' and 'KIT FOCO', in spite of the small letters.
  caja.buscador.escribir('foco')
  const claves = await screen.findAllByText(/SAT/)
  // The article comes before the kit. The test sets no unit for the kit: its H87 is the default.
  expect(claves.map(({ textContent }) => textContent)).toEqual([' · SAT 39101600 H87', ' · SAT 25172900 H87'])
})
