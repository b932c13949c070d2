// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Formulario } from '#ui/forms/Formulario'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { SIN_FICHA } from '../DatosFicha'
import { FichaAdemas, FichaUsual } from './CamposFicha'

beforeAll(precargarVistas)
afterEach(cleanup)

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
