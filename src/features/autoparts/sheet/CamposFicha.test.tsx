// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Formulario } from '#ui/forms/Formulario'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { SIN_FICHA } from '../DatosFicha'
import { FichaAdemas, FichaUsual } from './CamposFicha'

beforeAll(precargarVistas)
afterEach(cleanup)

// `FichaUsual` has the warranty field with `compatibilidad` on, `FichaAdemas` with it off. Each
// module is tried alone with both groups on screen, so a mistake in either condition would show as
// no field or as two.
it.each(['compatibilidad', 'cascos_cambio'])(
  'with "%s" alone the sheet asks once what warranty a part has',
  async modulo => {
    await abrirCaja({ modulos: { [modulo]: true } })
    const de = new Formulario(SIN_FICHA, { guardar: async datos => datos })
    render(
      <>
        <FichaUsual de={de} />
        <FichaAdemas de={de} />
      </>,
      { wrapper: RaizInterfaz },
    )
    expect(screen.getAllByLabelText(/^Política de garantía/)).toHaveLength(1)
  },
)

it('a place in other words outlasts an aisle that was typed by mistake', async () => {
  await abrirCaja({ modulos: { ubicacion_gavetas: true } })
  const de = new Formulario({ ...SIN_FICHA, ubicacion: 'VITRINA' }, { guardar: async datos => datos })
  render(<FichaUsual de={de} />, { wrapper: RaizInterfaz })
  // Gives back the composed text that the form holds, not what the aisle's field shows.
  const escribir = (value: string) => {
    fireEvent.change(screen.getByLabelText('Pasillo'), { target: { value } })
    return de.datos.ubicacion
  }
  // The order counts: 3 turns the text into `P3`, and emptying the same field then brings back the
  // words that stood there before.
  expect([escribir('3'), escribir('')]).toEqual(['P3', 'VITRINA'])
})
