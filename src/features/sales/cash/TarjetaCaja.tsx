import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Fragment, useRef } from 'react'
import type { DeQuien } from '#business/drawer/PersonaCaja'
import { sumarDias } from '#data/database/tiempo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { marca } from '#nav/keyboard/marcas'
import { useEstaALaVista } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { usePantallaAngosta } from '#ui/pantalla'
import { velo } from '#ui/temas'
import { fechaDiaMes, formatearDinero, formatearHora } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import { hayDeOtraCaja, ventasDeHoy } from '../ventasDeHoy'
import { ahorroDeCaja, hayDinero, quienesEntregan } from './renglonesCaja'

const Tarjeta = styled(ButtonBase)(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'stretch',
  justifyContent: 'center',
  gap: 2,
  width: '100%',
  padding: '10px 12px 10px 16px',
  borderRadius: 12,
  border: `1px solid ${velo(palette.marca.acento, 0.35)}`,
  background: `linear-gradient(110deg, ${velo(palette.marca.acento, 0.16)}, ${velo(palette.marca.acento, 0.05)})`,
  textAlign: 'start',
  '&.Mui-focusVisible': { outline: `2.2px solid ${palette.marca.acento}`, outlineOffset: 1 },
  '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
  // Half an amount is another one: what has no room beside it goes below.
  '& .linea': { display: 'flex', flexWrap: 'wrap', alignItems: 'baseline', gap: '0 10px' },
  '& .linea > :last-child': { marginLeft: 'auto' },
  '& .linea > :first-of-type': enUnRenglon,
  // A day of many kinds of payment takes two lines; no amount is parted from its name.
  '& .detalle span': { whiteSpace: 'nowrap' },
  '& .titulo': { fontSize: 13, fontWeight: 600 },
  '& .desde, & .detalle': { flexShrink: 0, fontSize: 13, color: palette.text.secondary },
  '& .real': {
    fontSize: 26,
    fontWeight: 800,
    letterSpacing: -0.6,
    lineHeight: 1.15,
    fontVariantNumeric: 'tabular-nums',
  },
  '& .suya': { fontSize: 17, fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
  '& .entregar': { flexShrink: 0, fontSize: 13, color: palette.text.secondary },
  '& .entregar.hay': { color: palette.warning.main, fontWeight: 700 },
}))

/** "Hoy", "Desde ayer, 8:05 p. m." */
export function textoDesde(desde: Date, ahora: Date): string {
  const ayer = sumarDias(ahora, -1)
  const enPunto = desde.getHours() + desde.getMinutes() === 0
  const esHoy = desde.toDateString() === ahora.toDateString()
  if (esHoy) return enPunto ? 'Hoy' : `Desde las ${formatearHora(desde)}`
  const dia = desde.toDateString() === ayer.toDateString() ? 'ayer' : `el ${fechaDiaMes(desde)}`
  return `Desde ${dia}${enPunto ? '' : `, ${formatearHora(desde)}`}`
}

const MINIMO = 0.009

interface PropsTarjeta {
  ahora: Date
  /** A seller sees his own money; without one it is everybody's. */
  quien?: DeQuien
  alPresionar: () => unknown
}

/** While a till stands before it, no customer waits until the whole day has been added up once more for nobody. */
function useCifras(ahora: Date, quien?: DeQuien) {
  const aLaVista = useEstaALaVista()
  const leer = () => {
    const servicio = buscar('ServicioCaja')
    const { total, personas, de } = servicio.cuentas(ahora)
    const ventasLeidas = buscar('ListaVentas').cargada
    return {
      caja: quien ? de(quien) : total,
      entregan: quien ? [] : quienesEntregan(personas),
      cargada: servicio.cargada,
      falla: servicio.falla,
      conCorte: servicio.cortes.length > 0,
      desde: servicio.desde(ahora),
      ventasLeidas,
      deHoy: ventasLeidas && hayDeOtraCaja(ahora) ? ventasDeHoy(ahora) : undefined,
    }
  }
  const vistas = useRef<ReturnType<typeof leer>>(undefined)
  if (aLaVista || !vistas.current) vistas.current = leer()
  return vistas.current
}

/** How much money has come in since the last cut, and how much of it is still to be handed over. */
export const TarjetaCaja = observer(({ ahora, quien, alPresionar }: PropsTarjeta) => {
  const { caja, entregan, cargada, falla, conCorte, desde, ventasLeidas, deHoy } = useCifras(ahora, quien)
  const conCredito = moduloEnUso('credito')
  // Beside since when there is room for a word there: of "12 doc." one read "1…".
  const angosta = usePantallaAngosta()
  const dinero = (monto: number) => (cargada ? formatearDinero(monto) : '…')
  /** What left has no sign here: with a minus, what came back would look like more of it. */
  const salio = (que: string, monto: number) =>
    hayDinero(monto) && `${que} ${monto < 0 ? '+' : ''}${dinero(Math.abs(monto))}`
  // Part of what came before: it would look like money beside it.
  const sinEfectivo = [
    caja.tarjeta > MINIMO && `tarjeta ${dinero(caja.tarjeta)}`,
    caja.transferencia > MINIMO && `transf. ${dinero(caja.transferencia)}`,
  ]
    .filter(Boolean)
    .join(' y ')
  const detalle = [
    `Contado ${dinero(caja.contado)}`,
    // Who gives no credit any more may still be paid for some.
    (conCredito || caja.credito > MINIMO) && `Crédito ${dinero(caja.credito)}`,
    hayDinero(caja.saldoFavor) && `Con saldo a favor ${dinero(caja.saldoFavor)}`,
    (conCredito || caja.abonos > MINIMO) && `Abonos ${dinero(caja.abonos)}`,
    sinEfectivo && `De todo eso, ${sinEfectivo}`,
    Math.abs(caja.anterior) > MINIMO && `${conCorte ? 'Quedó' : 'De antes'} ${dinero(caja.anterior)}`,
    hayDinero(caja.entradas) && `Entradas ${dinero(caja.entradas)}`,
    caja.gastos > MINIMO && `Gastos ${dinero(caja.gastos)}`,
    salio('Compras y deudas', caja.pagosDeuda),
    salio('Ahorro', ahorroDeCaja(caja)),
    caja.devoluciones > MINIMO && `Devoluciones y depósitos ${dinero(caja.devoluciones)}`,
    caja.entregado > MINIMO && `Ent. ${dinero(caja.entregado)}`,
    caja.reserva > MINIMO && `Res. ${dinero(caja.reserva)}`,
    ...entregan.map(({ etiqueta, monto }, i) => `${i ? '' : 'Por entregar: '}${etiqueta} ${dinero(monto)}`),
  ]
  // Not what was sold: what is on credit isn't in it, and what old debts paid is.
  const cobrado = `${quien ? 'Cobré' : 'Cobrado'}${conCorte && !angosta ? ' desde el último corte' : ''}`
  // Before the sales are read nobody knows whether other tills have sold, too.
  const titulo = deHoy || !ventasLeidas ? (angosta ? 'Esta caja' : 'Caja de este equipo') : cobrado
  return (
    <Tarjeta
      {...marca('tarjeta', 'Resumen de corte', 'point_of_sale')}
      onClick={() => void (falla ? buscar('ServicioCaja').leer() : alPresionar())}
    >
      {deHoy && (
        <>
          <span className="linea">
            <span className="titulo">{`${quien ? 'Mis ventas' : 'Ventas'} de hoy · ${deHoy.documentos} doc.`}</span>
            <span className="desde">{quien ? 'En todas las cajas' : 'Toda la tienda'}</span>
          </span>
          <span className="real">{formatearDinero(deHoy.total)}</span>
        </>
      )}
      <span className="linea">
        <span className="titulo">{cargada ? `${titulo} · ${caja.documentos} doc.` : titulo}</span>
        <span className="desde">{textoDesde(desde, ahora)}</span>
      </span>
      <span className="linea">
        <span className={deHoy ? 'suya' : 'real'}>{dinero(caja.cobrado)}</span>
        <span className={caja.pendiente > MINIMO ? 'entregar hay' : 'entregar'}>
          A entregar {dinero(caja.pendiente)}
          <Icono nombre="chevron_right" tamano={18} style={{ verticalAlign: -4 }} />
        </span>
      </span>
      <span className="detalle">
        {(falla ? [falla, 'Toca para reintentar'] : detalle).filter(Boolean).map((parte, i) => (
          <Fragment key={String(parte)}>
            {i > 0 && ' · '}
            <span>{parte}</span>
          </Fragment>
        ))}
      </span>
    </Tarjeta>
  )
})
