/*
 * Asks how a sale was paid: store credit first, then one of the payment forms with the field that
 * belongs to it. All state sits in the `EleccionPago` that is passed in; the components here
 * observe it, draw what it holds and send typing, taps and shortcuts back to its actions.
 * `SelectorFormaPago` shows the amount still due and mounts `Formas` while there is a form to
 * choose, and `Formas` mounts `Efectivo` while cash is counted. Each registers its own shortcuts,
 * so those for a part that isn't mounted don't apply.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { formaPagoPorClave } from '#business/document/FormaPagoElegida'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Casilla } from '#ui/fields/Casilla'
import { velo } from '#ui/temas'
import { letraDeCifra } from '#ui/text/anchoCifra'
import { formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import type { EleccionPago } from './EleccionPago'
import { OpcionesRadio } from './OpcionesRadio'

/**
 * 12.5cqi is an eighth of the width of the nearest container, which is why the first child of
 * `.efectivo` is made one. In a container 160px wide the amount is set at 20px; from 208px on the
 * cap of 26px holds. The input inherits that size, so the two rules belong together.
 */
const Marco = styled('div')(({ theme: { palette, breakpoints } }) => ({
  display: 'grid',
  gap: 12,
  '& .total': { display: 'flex', alignItems: 'baseline', justifyContent: 'space-between', gap: 12 },
  '& .total strong': {
    fontSize: 34,
    lineHeight: 1.1,
    letterSpacing: -0.5,
    fontVariantNumeric: 'tabular-nums',
  },
  // Whoever counts the money is asked for it, also while the keyboard of a phone leaves little of the rest.
  '@media (min-height: 400px)': {
    '& .total': {
      position: 'sticky',
      top: -12,
      zIndex: 1,
      background: palette.marca.dialogo,
      // Over what passes through the air above it.
      boxShadow: `0 -16px ${palette.marca.dialogo}`,
    },
  },
  '& p': { margin: 0 },
  '& .tenue': { fontSize: 13.5, color: palette.text.secondary },
  '& .ayuda': {
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    fontSize: 13,
    fontWeight: 600,
    color: palette.text.secondary,
  },
  '& .efectivo': {
    display: 'grid',
    gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
    gap: 12,
    alignItems: 'end',
  },
  '& .efectivo > :first-child': { containerType: 'inline-size' },
  // Two million fit on a phone, too.
  '& .efectivo .caja-campo': { fontSize: 'min(26px, 12.5cqi)' },
  '& .efectivo input': { fontSize: 'inherit', fontWeight: 700, height: 60 },
  '& .efectivo > button': { gridColumn: '1 / -1' },
  '& .billetes': { display: 'flex', gap: 8, gridColumn: '1 / -1' },
  '& .billetes > *': { flex: 1, minWidth: 0 },
  '& .cambio': {
    containerType: 'inline-size',
    padding: '8px 14px',
    borderRadius: 12,
    backgroundColor: velo(palette.success.main, 0.14),
    color: palette.success.main,
    textAlign: 'right',
    fontVariantNumeric: 'tabular-nums',
  },
  '& .cambio.falta': { backgroundColor: velo(palette.warning.main, 0.16), color: palette.warning.main },
  '& .cambio span': { display: 'block', fontSize: 13, fontWeight: 600 },
  '& .cambio output': { fontWeight: 800, lineHeight: '38px' },
  [breakpoints.down('sm')]: { '& .ayuda': { display: 'none' } },
}))

/**
 * Forms with wording of their own, by the key that `claves` uses. A key that is missing here still
 * gets a row, with the label from `formaPagoPorClave` and neither detail nor icon.
 */
const MERCADO_PAGO: Record<string, [titulo: string, detalle: string, icono: string]> = {
  MP: [
    'Terminal Mercado Pago (Point)',
    'Envía el monto a la terminal; 04 o 28 según la tarjeta',
    'point_of_sale',
  ],
  MP_LINK: ['Link Mercado Pago (Checkout)', 'Genera un link para que el cliente pague en línea', 'link'],
}

/**
 * Cash received and what follows from it. A typed amount and a tapped bill both go through
 * `recibir`, so a bill of 200 counts just as if 200 had been typed, and the field and the change
 * can't disagree.
 */
const Efectivo = observer(({ eleccion }: { eleccion: EleccionPago }) => {
  // The actions are taken off the object and called bare, here and in the other components, so
  // they must not depend on being called as its methods.
  const { textoRecibido, recibir, billetes, falta, cambio, error, pagarResto } = eleccion
  // Cash that covers a part: with 100 received and 16 missing, the rest can go to another form.
  // With nothing received yet there is no part to keep, so neither the button nor F3 is offered.
  const enParte = falta > 0 && eleccion.recibido > 0
  // One figure serves both boxes: a shortfall of 16 shows 16, and only when it is 0 does the
  // change show, even if that is 0 too.
  const diferencia = formatearDinero(falta || cambio)
  // As high as the dialog's own keys: the bar shows them together.
  useAtajos(
    25,
    [{ tecla: 'F3', accion: pagarResto, etiqueta: 'El resto con otra forma', alEscribir: true }],
    { activo: enParte },
  )
  return (
    <div className="efectivo">
      <CampoTexto
        key="recibido"
        tipo="dinero"
        etiqueta="Recibido"
        pista={formatearDinero(eleccion.porPagar, { simbolo: false })}
        valor={textoRecibido}
        alCambiar={recibir}
        error={error}
        autoFocus
      />
      <div className={`cambio${falta > 0 ? ' falta' : ''}`}>
        <span>{falta > 0 ? 'Faltan' : 'Cambio'}</span>
        <output aria-live="polite" style={{ fontSize: letraDeCifra(diferencia, 34) }}>
          {diferencia}
        </output>
      </div>
      {enParte && (
        <Boton
          variante="tonal"
          icono="call_split"
          etiqueta={`El resto con otra forma${teclado.hayTeclado ? ' [F3]' : ''}`}
          alPresionar={pagarResto}
        />
      )}
      {billetes.length > 0 && (
        <div className="billetes">
          {billetes.map(billete => (
            <Boton
              key={billete}
              variante="tonal"
              etiqueta={formatearDinero(billete, { decimales: 0 })}
              alPresionar={() => recibir(String(billete))}
            />
          ))}
        </div>
      )}
    </div>
  )
})

/**
 * `SelectorFormaPago` uses just `eleccion` itself and hands the other two on to `Formas`.
 */
export interface PropsSelector {
  eleccion: EleccionPago
  /** Said before the question. */
  texto?: string
  /** No invoice will tell how this was paid. */
  sinFactura?: boolean
}

/**
 * The list of forms, and below it the field that the chosen one asks for.
 */
const Formas = observer(({ eleccion, texto, sinFactura }: PropsSelector) => {
  const { clave, claves, forma, elegir, mover, elegirNumero, numeroDe, cuentaEfectivo } = eleccion
  // Shared by the reference field and the voucher field. Where the chosen form shows neither, it
  // is null and the effect leaves the focus alone; the cash field doesn't take it and relies on
  // its own `autoFocus` when it mounts.
  const campo = useRef<HTMLInputElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each choice has a field of its own
  useEffect(() => campo.current?.focus(), [clave])
  // Each digit is bound twice: bare for when nobody is typing, and with Alt for use inside a field
  // too. Otherwise typing 150 as cash received would switch to form 1 at its first digit.
  useAtajos(26, [
    {
      tecla: 'ArrowDown',
      accion: () => mover(1),
      etiqueta: 'Siguiente forma de pago',
      alEscribir: true,
      enBarra: false,
    },
    {
      tecla: 'ArrowUp',
      accion: () => mover(-1),
      etiqueta: 'Forma de pago anterior',
      alEscribir: true,
      enBarra: false,
    },
    ...[1, 2, 3, 4, 5, 6, 7].flatMap(numero =>
      [false, true].map(alt => ({
        tecla: String(numero),
        alt,
        // Seven digits are bound however many forms `claves` holds, so this may be called with a
        // number that no row shows.
        accion: () => elegirNumero(numero),
        etiqueta: 'Elegir forma de pago',
        alEscribir: alt,
        enBarra: false,
      })),
    ),
  ])
  // While a text field is on show the bare digits belong to it, so the help line puts Alt in front
  // of the numbers.
  const conCampo = cuentaEfectivo || forma?.pideReferencia || forma?.pideTerminacion
  // The help line takes its range from the first and last key, so `claves` must not be empty.
  // Numbers 1 to 5 with a field open read "[Alt + 1 al 5]".
  return (
    <>
      <p>¿Cómo pagó el cliente?{!sinFactura && ' Esta forma se usará al facturar.'}</p>
      {texto?.trim() && <p className="tenue">{texto}</p>}
      <div className="ayuda">
        <Icono nombre="keyboard_outlined" tamano={18} />
        Usa [{conCampo && 'Alt + '}
        {numeroDe(claves[0]!)} al {numeroDe(claves.at(-1)!)}] o [↑ / ↓] para seleccionar · [Enter] Continuar ·
        [Esc] Cancelar
      </div>
      <OpcionesRadio
        etiqueta="Forma de pago"
        valor={clave}
        opciones={claves.map(opcion => {
          // The fallback has one element, which leaves `detalle` and `icono` undefined. A key
          // known to neither source still gets its row, with an empty title.
          const [titulo, detalle, icono] = MERCADO_PAGO[opcion] ?? [formaPagoPorClave(opcion)?.etiqueta ?? '']
          // Taken from `numeroDe`, not from the row's index, so badge and help line agree.
          return { valor: opcion, titulo, detalle, icono, numero: numeroDe(opcion) }
        })}
        alElegir={elegir}
      />
      {cuentaEfectivo && <Efectivo eleccion={eleccion} />}
      {forma?.pideReferencia && (
        <CampoTexto
          key="folio"
          etiqueta="Folio o número de transferencia"
          ayuda="Opcional · Presiona Enter para continuar"
          valor={eleccion.folio}
          alCambiar={eleccion.escribirFolio}
          mayusculas="todas"
          maximo={40}
          refCampo={campo}
        />
      )}
      {forma?.pideTerminacion && (
        <CampoTexto
          key="voucher"
          tipo="cifras"
          etiqueta="Terminación del voucher (4 dígitos)"
          ayuda="Presiona Enter para continuar"
          error={eleccion.error}
          valor={eleccion.voucher}
          alCambiar={eleccion.escribirVoucher}
          maximo={4}
          refCampo={campo}
        />
      )}
    </>
  )
})

/** How a customer paid: one of the forms, and what belongs to it. What he had left here may pay for some of it, or all. */
export const SelectorFormaPago = observer(({ eleccion, ...dicho }: PropsSelector) => {
  // `favorPosible` decides whether credit is offered at all, `deFavor` is what is being used of
  // it, and `porPagar` is the amount shown as still due.
  const { favorPosible, deFavor, alternarFavor, porPagar, parteEfectivo } = eleccion
  // A hook can't be called conditionally, so the shortcut is switched by `activo` and works just
  // when the checkbox is there.
  useAtajos(
    25,
    [{ tecla: 'F4', accion: alternarFavor, etiqueta: 'Usar su saldo a favor', alEscribir: true }],
    { activo: favorPosible > 0 },
  )
  // Parts that are zero become false and drop out. With 50 of credit, 20 in cash and 46 still due,
  // the line names both parts, then "Faltan", beside the 46; with neither part it says "Total".
  const yaPagado = [
    deFavor > 0 && `A favor ${formatearDinero(deFavor)}`,
    parteEfectivo > 0 && `Efectivo ${formatearDinero(parteEfectivo)}`,
  ].filter(Boolean)
  // Once credit covers everything, `porPagar` is 0 and the forms go away, while the checkbox stays
  // so that it can be undone. With nothing due and no credit used, the forms remain.
  return (
    <Marco>
      {(porPagar > 0 || yaPagado.length > 0) && (
        <div className="total">
          <span>{yaPagado.length ? `${yaPagado.join(' · ')} · Faltan` : 'Total'}</span>
          <strong>{formatearDinero(porPagar)}</strong>
        </div>
      )}
      {favorPosible > 0 && (
        <Casilla
          etiqueta={`Usar ${formatearDinero(favorPosible)} de su saldo a favor${teclado.hayTeclado ? ' [F4]' : ''}`}
          valor={deFavor > 0}
          alCambiar={alternarFavor}
        />
      )}
      {(porPagar > 0 || !deFavor) && <Formas eleccion={eleccion} {...dicho} />}
    </Marco>
  )
})
