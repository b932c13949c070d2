// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { observable } from 'mobx'
import { createRef } from 'react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { EntradaRenglones } from './EntradaRenglones'
import type { Renglon } from './Renglon'
import { Renglones } from './Renglones'

// Otherwise the first case's rows would still be in the document and be counted in the second.
afterEach(cleanup)

it.each([false, true])(
  'tells what the supplier calls what was found, but to no customer: %s',
  async anteCliente => {
    const { caja } = await abrirCaja({
      articulos: [
        { nombre: 'Cámara bala', sku: 'CAM-1', skuProveedor: 'DH-2MP' },
        { nombre: 'Cámara domo', sku: 'CAM-2', skuProveedor: 'DH-5MP' },
      ],
    })
    // Not deep: the array is kept as it is, and a change is seen when poner puts another in its
    // place.
    const lineas = observable.box<readonly Renglon[]>([], { deep: false })
    const de = new Renglones<Renglon>({
      leer: () => lineas.get(),
      poner: otras => lineas.set(otras),
      anteCliente,
    })
    render(<EntradaRenglones de={de} titulo="Kit" refBuscador={createRef()} />, { wrapper: RaizInterfaz })
    act(() => de.escribirBusqueda('camara'))
    // Waiting for a found row first gives the count of 0 its meaning: before the results are drawn
    // it would be 0 anyway.
    expect(await screen.findByText(/SKU CAM-1/)).toBeTruthy()
    const delProveedor = () => screen.queryAllByText(/Prov\. DH-[25]MP$/).length
    expect(delProveedor()).toBe(anteCliente ? 0 : 2)
    // Without a customer this takes the count from 2 to 0; before one it was 0 already and must
    // stay so.
    await act(() => buscar('PreferenciasApp').cambiar({ verSkuProveedor: false }))
    expect(delProveedor()).toBe(0)
    caja.alCerrar()
  },
)
