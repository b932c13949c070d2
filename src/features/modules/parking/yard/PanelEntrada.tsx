/*
 * Lets a vehicle into the yard: an optional plate, a vehicle type with its price, and a button
 * that registers the entry. The panel keeps no state; typing and choosing call the controller it
 * is given, and being an observer it redraws when the observable values it reads there change.
 * Enter in the plate field and the button run the same controller method, so both ways lead to the
 * same result. The last ticket, once there is one, is shown underneath.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Ref } from 'react'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero, formatearHora } from '#ui/text/formato'
import { ICONOS_VEHICULO, type TipoVehiculo } from '../Boleto'
import type { Tarifa } from '../Tarifa'
import type { ControladorPatio } from './ControladorPatio'

/**
 * Children are reached by class and role, so renaming a className below, or a selector that no
 * longer renders a radiogroup, loses its style without any error.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 12,
  '& .placa input': { fontSize: 24, fontWeight: 800, letterSpacing: 2 },
  // Beside its sign a phone has no room for what it costs.
  '& [role=radiogroup] label': { flexDirection: 'column', gap: 2, padding: 6 },
  '& .ultima': { display: 'flex', alignItems: 'center', gap: 14 },
  '& .ultima > span': { fontSize: 13.5, color: palette.text.secondary },
  '& .ultima .numero': { fontSize: 34, fontWeight: 800, lineHeight: 1.1, color: palette.primary.main },
  '& .ultima strong': { display: 'block', fontSize: 15, color: palette.text.primary },
}))

/**
 * The third item names the tariff field whose amount is printed on the option: 'moto' shows
 * tarifaMoto. A type without a row here can't be chosen.
 */
const TIPOS: readonly [tipo: TipoVehiculo, nombre: string, tarifa: keyof Tarifa][] = [
  ['auto', 'Auto', 'primeraHora'],
  ['moto', 'Moto', 'tarifaMoto'],
  ['camioneta', 'Camioneta', 'tarifaCamioneta'],
]

interface PropsEntrada {
  patio: ControladorPatio
  /**
   * Handed in from the page, which selects the text of this input when F4 is pressed.
   */
  refPlaca: Ref<HTMLInputElement | HTMLTextAreaElement>
}

/** A vehicle comes in: plate or none, Enter. */
export const PanelEntrada = observer(({ patio, refPlaca }: PropsEntrada) => {
  // Without a last ticket the block at the bottom is left out. There filter(Boolean) drops an
  // empty plate, so such a ticket reads "AUTO" and not " · AUTO".
  const { ultima, tarifa } = patio
  return (
    <Seccion titulo="Entrada" icono="login">
      <Marco>
        <div className="placa">
          <CampoTexto
            etiqueta="Placa o referencia (opcional)"
            pista="EJ: ABC-123"
            mayusculas="todas"
            maximo={20}
            sinCorreccion
            refCampo={refPlaca}
            valor={patio.placa}
            alCambiar={patio.escribirPlaca}
            alEnviar={patio.registrarEntrada}
          />
        </div>
        <SelectorSegmentos
          etiqueta="Tipo de vehículo"
          conRotulo
          valor={patio.tipo}
          opciones={TIPOS.map(([valor, nombre, precio]) => ({
            valor,
            icono: ICONOS_VEHICULO[valor],
            etiqueta: `${nombre} ${formatearDinero(Number(tarifa[precio]))}/1ra\u00a0h`,
          }))}
          alCambiar={patio.elegirTipo}
        />
        <Boton
          variante="relleno"
          icono="confirmation_number_outlined"
          etiqueta="Registrar entrada"
          ancho
          alPresionar={patio.registrarEntrada}
        />
        {ultima && (
          <div className="ultima" aria-live="polite">
            <span className="numero">#{ultima.folio}</span>
            <span>
              <strong>{[ultima.placa, ultima.tipoVehiculo.toUpperCase()].filter(Boolean).join(' · ')}</strong>
              {`Entrada ${formatearHora(ultima.entrada)} · Tolerancia ${tarifa.minutosTolerancia} min`}
            </span>
          </div>
        )}
      </Marco>
    </Seccion>
  )
})
