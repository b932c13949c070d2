/*
 * Draws the list of card charges of a period with its totals, the search, the report actions and a
 * dialog for a single charge. One controller supplies the list, the totals, the period and the
 * document to export. What can be done with a charge comes from one registry built over that same
 * controller, and both rows and dialog ask it, so they offer the same actions. The dialog works on
 * the charge it was opened with, while its actions go on in the controller.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { accionesReporte } from '#features/documents/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { hoy } from '#ui/hoy'
import { BotonPeriodo } from '#ui/lists/BotonPeriodo'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import {
  type CobroTerminal,
  estaPagado,
  fechaDeCobro,
  motivoDeCobro,
  referenciaCobro,
} from '../CobroTerminal'
import { PaginaSinCuenta } from '../PaginaSinCuenta'
import {
  ControladorConciliacionMp,
  estadoConciliacion,
  sumarCobros,
  tarjetaDeCobro,
  terminalDeCobro,
} from './ControladorConciliacionMp'
import { estadosCobro } from './estadosCobro'

const Totales = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  gap: '4px 22px',
  padding: '2px 4px',
  fontSize: 13.5,
  color: palette.text.secondary,
  '& strong': { fontSize: 16, color: palette.text.primary, fontVariantNumeric: 'tabular-nums' },
  '& .sin-aplicar, & .sin-aplicar strong': { color: palette.warning.main },
}))

/** All of the period, whatever is searched. */
const Resumen = observer(({ de: { cobros } }: { de: ControladorConciliacionMp }) => {
  // With no charges there is no strip of zeros; the text of the empty list speaks for it.
  if (!cobros.length) return null
  // `pagados` and `libres` are counts and are printed as they come; the others are amounts.
  // Refunds and unapplied charges show only when there are some, while fee and net stay even at
  // zero.
  const { pagados, bruto, reembolsado, comision, neto, libres } = sumarCobros(cobros)
  return (
    <Totales>
      <span>
        Cobrado ({pagados}) <strong>{formatearDinero(bruto)}</strong>
      </span>
      {reembolsado > 0 && (
        <span>
          Reembolsado <strong>{formatearDinero(reembolsado)}</strong>
        </span>
      )}
      <span>
        Comisión <strong>{formatearDinero(comision)}</strong>
      </span>
      <span>
        Neto <strong>{formatearDinero(neto)}</strong>
      </span>
      {libres > 0 && (
        <span className="sin-aplicar">
          Sin aplicar <strong>{libres}</strong>
        </span>
      )}
    </Totales>
  )
})

/**
 * Names a charge in its row and in the dialog. With a folio it reads "Venta A12" or "Abono a A12";
 * without one, "(sin ligar)" is added only to a charge that is paid and not applied, so a pending
 * or failed one doesn't look like work to do. An origin other than ABONO counts as a sale.
 */
const origenDe = (cobro: CobroTerminal) => {
  const { origen, folioVenta } = cobro
  const que = origen === 'ABONO' ? 'Abono' : 'Venta'
  // Also where some of it went back: the rest is here, and of no sale.
  if (!folioVenta) return estaPagado(cobro) && !cobro.aplicado ? `${que} (sin ligar)` : que
  return origen === 'ABONO' ? `Abono a ${folioVenta}` : `Venta ${folioVenta}`
}

interface PropsDetalle {
  /**
   * As it stood when the dialog was opened; nothing in the dialog reads it again.
   */
  cobro: CobroTerminal
  estados: ReturnType<typeof estadosCobro>
  cerrar: () => void
}

/** All that is known of one charge; a click copies it. */
function Detalle({ cobro, estados, cerrar }: PropsDetalle) {
  // An unknown amount gives an empty text and so loses its line below. Zero is a known amount and
  // stays, so a fee of nothing differs from one not known yet.
  const dinero = (monto?: number) => (monto === undefined ? '' : formatearDinero(monto))
  // Label and value in the order shown; those without a value are skipped when drawn. The labels
  // are the React keys, too, so no two may be equal.
  const renglones: [string, string | undefined][] = [
    ['Estado', estadoConciliacion(cobro)],
    ['Motivo', motivoDeCobro(cobro)],
    ['Folio MP', referenciaCobro(cobro)],
    ['Orden MP', cobro.mpOrderId],
    ['Tarjeta', tarjetaDeCobro(cobro)],
    ['Comisión', dinero(cobro.comision)],
    ['Neto', dinero(cobro.neto)],
    ['Reembolsado', cobro.montoReembolsado > 0 ? dinero(cobro.montoReembolsado) : ''],
    ['Fecha', formatearFechaHora(fechaDeCobro(cobro))],
    ['Terminal', terminalDeCobro(cobro)],
    ['Usuario', cobro.nombreUsuario],
  ]
  // The order in the registry decides here: the first action it gives for this charge becomes the
  // main button, the rest go to the menu. With no action at all `primera` is undefined and there
  // is no main button.
  const [primera, ...otras] = estados.acciones(cobro)
  // Closes before it acts, because the action may open dialogs of its own and change the charge
  // that this one still shows as it was.
  const hacer = () => {
    cerrar()
    return primera?.alPresionar?.()
  }
  return (
    <MarcoDialogo
      titulo={formatearDinero(cobro.monto)}
      subtitulo={origenDe(cobro)}
      icono="point_of_sale"
      cerrar={cerrar}
      cancelar="Cerrar"
      menu={otras}
      principal={primera && { ...primera, alPresionar: hacer }}
    >
      {renglones.map(
        ([etiqueta, valor]) => valor && <FilaCopiable key={etiqueta} etiqueta={etiqueta} valor={valor} />,
      )}
    </MarcoDialogo>
  )
}

/** What cards have paid, what that cost, and what of it never became a sale or a payment. */
const Cobros = observer(() => {
  const de = useControlador('ConciliacionMp', () => new ControladorConciliacionMp())
  // Made once, in the initialiser of the state, since its actions hold on to the controller; a new
  // render gets the same registry.
  const [estados] = useState(() => estadosCobro(de))
  // Only an explicit false counts. While the configuration isn't there the empty list says that
  // the period has no charges, not that the account is unconnected.
  const sinConectar = buscar('ServicioMercadoPago').config?.configurado === false
  // Goes by what the search leaves visible, not by the whole period: 40 charges and a search that
  // finds none give a notice and no document. The notice isn't awaited, so the answer is given at
  // once.
  const documento = () => {
    if (de.lista.visibles.length) return de.documento
    void avisoValidacion('No hay cobros en el periodo para exportar', { titulo: 'Conciliación' })
    return undefined
  }
  const abrir = (cobro: CobroTerminal) =>
    abrirDialogo<void>(cerrar => <Detalle cobro={cobro} estados={estados} cerrar={cerrar} />)
  // The period can start on 1 January two years back, so any day of 2025 allows from 1 January
  // 2023, and it ends today at the latest. In a row, the props of `estados.fila` win over those
  // written before them, while `menu` comes after and stays.
  return (
    <PaginaLista
      lista={de.lista}
      titulo="Conciliación Mercado Pago"
      icono="point_of_sale"
      registros={['cobro', 'cobros']}
      pista="Buscar por importe, folio, tarjeta o terminal"
      nombre={cobro => `Cobro ${referenciaCobro(cobro)}`}
      acciones={[
        { icono: 'refresh', etiqueta: 'Actualizar', alPresionar: de.recargar },
        ...accionesReporte(documento),
      ]}
      juntoABuscador={
        <BotonPeriodo
          dias={de}
          titulo="Cobros de qué días"
          aceptar="Ver cobros"
          limites={{ desde: new Date(hoy().getFullYear() - 2, 0, 1), hasta: hoy() }}
          alElegir={de.fijarPeriodo}
        />
      }
      bajoBuscador={<Resumen de={de} />}
      alAbrir={abrir}
      // Its fee and what is left of it are what somebody comes here for, on a phone, too.
      completas
      vacio={{
        titulo: sinConectar ? 'Mercado Pago no está conectado' : 'Sin cobros en el periodo',
        mensaje: sinConectar
          ? 'Conéctalo en Configuración, "Terminal Mercado Pago". Después cada cobro con tarjeta aparece aquí.'
          : 'Aquí revisas lo cobrado, la comisión y el neto, ligas cobros que no quedaron en una venta o abono, y reembolsas cuando haga falta.',
      }}
      dibujar={cobro => (
        <FilaLista
          icono={cobro.canal === 'POINT' ? 'point_of_sale' : 'link'}
          titulo={origenDe(cobro)}
          datos={[
            formatearFechaHora(fechaDeCobro(cobro)),
            tarjetaDeCobro(cobro),
            `Folio MP ${referenciaCobro(cobro)}`,
            terminalDeCobro(cobro),
            cobro.comision !== undefined && `Comisión ${formatearDinero(cobro.comision)}`,
            cobro.neto !== undefined && `Neto ${formatearDinero(cobro.neto)}`,
            cobro.montoReembolsado > 0 && `Reembolsado ${formatearDinero(cobro.montoReembolsado)}`,
            cobro.nombreUsuario,
            motivoDeCobro(cobro),
          ]}
          cifra={formatearDinero(cobro.monto)}
          {...estados.fila(cobro)}
          menu={estados.acciones(cobro)}
        />
      )}
    />
  )
})

export default observer(function PantallaConciliacionMp() {
  // Asked here and not inside `Cobros`, whose hooks can't be skipped by an early return: without
  // an account the list isn't mounted and its controller isn't asked for.
  return buscar('EstadoSesion').sinCuenta ? (
    <PaginaSinCuenta titulo="Conciliación Mercado Pago" />
  ) : (
    <Cobros />
  )
})
