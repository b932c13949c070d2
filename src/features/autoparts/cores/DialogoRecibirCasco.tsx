/*
 * Asks how many of the owed used parts a customer brings, in what condition, and how much he gets
 * back in which form. The form starts from the movement: all parts, the full deposit for each.
 * While the user types, the amount on the button is worked out with the same `leerPorPieza` that
 * `guardar` uses, so what he reads is what the result stands for. The dialog itself neither pays
 * nor saves.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { Par } from '#ui/fields/Par'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { formatearCantidad, formatearDinero, leerDinero } from '#ui/text/formato'
import type { MovimientoCasco } from './ListaCascos'
import { type CascoTraido, CONDICIONES, clienteDe, FORMAS } from './recibirCasco'

/**
 * Not rounded, and so not always an amount that can be typed: 100 / 3 is 33.333…. The quantity
 * must not be 0.
 */
const depositoDe = ({ importeDeposito, cantidad }: MovimientoCasco) => importeDeposito / cantidad

/** Of three for $100.00 each is worth more than $33.33: nobody is a cent short. */
function leerPorPieza(casco: MovimientoCasco, texto: string): number {
  const suyo = depositoDe(casco)
  // The comparison is with the text as prefilled: "33.33" left alone gives 33.333…, and three of
  // them 100.00 again. Any other text is taken as typed, and an unreadable one as 0.
  return texto === suyo.toFixed(2) ? suyo : (leerDinero(texto) ?? 0)
}

function nuevoFormulario(casco: MovimientoCasco) {
  const porPieza = depositoDe(casco)
  // What he hasn't paid yet isn't handed to him in cash.
  const debe = (clienteDe(casco)?.deudaCliente ?? 0) > 0
  return new Formulario(
    {
      cantidad: formatearCantidad(casco.cantidad),
      porPieza: porPieza.toFixed(2),
      forma: (debe ? 'saldo_favor' : 'efectivo') as CascoTraido['forma'],
      condicion: 'reconstruible' as CascoTraido['condicion'],
      notas: '',
    },
    {
      revisar: ({ cantidad, porPieza: texto }) => {
        const cuantos = leerDinero(cantidad) ?? 0
        // He can bring fewer than he owes, but not more: of 3, "0", "1.5" and "4" are refused.
        if (!Number.isInteger(cuantos) || cuantos < 1 || cuantos > casco.cantidad)
          return { campo: 'cantidad', mensaje: `De 1 a ${formatearCantidad(casco.cantidad)}` }
        const falla = texto.trim() ? fallaDeNumero(texto) : 'Escribe cuánto se le devuelve'
        if (falla) return { campo: 'porPieza', mensaje: falla }
        // The prefilled text may be rounded up: 200 / 3 is shown as 66.67, above the real 66.666….
        // Without the half cent that untouched value would be refused; 66.68 still is.
        return (leerDinero(texto) ?? 0) > porPieza + 0.005
          ? { campo: 'porPieza', mensaje: `Dejó ${formatearDinero(porPieza)} por pieza` }
          : undefined
      },
      // The amount stays per piece and unrounded here, so whoever multiplies it by the quantity
      // should round afterwards.
      guardar: async ({ cantidad, porPieza: texto, ...resto }): Promise<CascoTraido> => ({
        ...resto,
        cantidad: leerDinero(cantidad) ?? 0,
        porPieza: leerPorPieza(casco, texto),
      }),
    },
  )
}

interface PropsDialogo {
  casco: MovimientoCasco
  cerrar: (traido?: CascoTraido) => void
}

/** What the customer brings, and how he gets his deposit back. */
export const DialogoRecibirCasco = observer(({ casco, cerrar }: PropsDialogo) => {
  // Built once, from the movement of the first render: another `casco` passed to the same open
  // dialog would not reset the fields.
  const [de] = useState(() => nuevoFormulario(casco))
  const { cantidad, porPieza } = de.datos
  // Reading `de.datos` during render lets the observer follow each keystroke. Half-typed numbers
  // count as 0 rather than break the label.
  const importe = (leerDinero(cantidad) ?? 0) * leerPorPieza(casco, porPieza)
  // Credit needs a customer to hold it, so it isn't offered without one. The preselected form
  // remains among the options, as credit is preselected only for a customer who was found and has
  // a debt.
  const formas = opcionesDe(FORMAS).filter(({ valor }) => valor !== 'saldo_favor' || clienteDe(casco))
  return (
    <DialogoFormulario
      de={de}
      titulo="Recibir casco usado y reembolsar"
      subtitulo={[
        casco.nombrePieza,
        casco.nombreCliente,
        casco.folioVenta,
        `Depósito cobrado: ${formatearDinero(casco.importeDeposito)}`,
      ]
        .filter(Boolean)
        .join(' · ')}
      icono="autorenew_rounded"
      ancho={480}
      etiqueta={`Devolver ${formatearDinero(importe)}`}
      cerrar={cerrar}
    >
      <Par>
        <Campo de={de} campo="cantidad" etiqueta="Cuántos trae" tipo="decimal" requerido />
        <Campo de={de} campo="porPieza" etiqueta="Se le devuelve por pieza" tipo="dinero" requerido />
      </Par>
      <MarcoDeCampo de={de} campo="forma">
        {campo => <Desplegable {...campo} etiqueta="Forma de reembolso" opciones={formas} />}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="condicion">
        {campo => (
          <Desplegable {...campo} etiqueta="Condición física del casco" opciones={opcionesDe(CONDICIONES)} />
        )}
      </MarcoDeCampo>
      <Campo de={de} campo="notas" etiqueta="Observaciones" maximo={120} />
    </DialogoFormulario>
  )
})
