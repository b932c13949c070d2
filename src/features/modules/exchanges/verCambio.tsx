/*
 * Shows a saved exchange in a dialog: what came in, what went out, the difference and the reason.
 * The difference is worked out again from the first line of each side, and its sign decides how
 * the outcome is worded.
 */
import { botonVerVenta } from '#features/sales/puertas'
import { buscar } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { FilaLista } from '#ui/lists/FilaLista'
import { conCantidad, fechaConHora, formatearDinero } from '#ui/text/formato'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, type LineaCambio, nombreForma } from './ListaCambios'
import { textoDevuelto } from './reembolso'

/** Who got the difference, and in what form. */
export function comoQuedo(cambio: Cambio): string {
  const { entro, salio, devuelto, forma } = cambio
  const diferencia = diferenciaDe(entro[0], salio[0])
  // A piece of $300.00 against one of $500.00 gives 200, so he paid; equal prices give 0. Below
  // zero the money went to him.
  if (diferencia >= 0) return diferencia > 0 ? 'Pagó la diferencia' : 'Mano a mano'
  // Only a refund in more than one form needs its sums spelled out. Credit to his account leaves
  // `devuelto` empty, so there the name of the form has to tell it.
  return devuelto.length > 1 ? textoDevuelto(cambio) : nombreForma(forma)
}

/** All that was noted: its row shows no more than the beginning. */
export async function verCambio(cambio: Cambio): Promise<void> {
  const { folio, fecha, idVenta, folioVenta, nombreCliente, entro, salio, danada, motivo, autorizo } = cambio
  const venta = await buscar('ListaVentas').traerUna(idVenta)
  // With nothing on the side that comes in, `diferenciaDe` gives what the line itself is worth, so
  // a returned piece isn't shown as a negative sum. `que` serves as the key, which is unique as
  // long as each side holds one line at most, as `registrarCambio` saves it.
  const pieza = (que: string, icono: string) => (linea: LineaCambio) => (
    <FilaLista
      key={que}
      completa
      icono={icono}
      titulo={`${que} ${conCantidad(linea.cantidad, linea.nombre)}`}
      datos={[que === 'Entró' && danada && 'Dañada: no suma existencia']}
      cifra={formatearDinero(diferenciaDe(undefined, linea))}
    />
  )
  return abrirDialogo<void>(
    cerrar => (
      <MarcoDialogo
        titulo={folio}
        subtitulo={[fechaConHora(fecha), folioVenta && `Ticket ${folioVenta}`, nombreCliente]
          .filter(Boolean)
          .join(' · ')}
        icono="swap_horiz"
        ancho={520}
        cerrar={() => cerrar()}
        otras={[botonVerVenta(venta, cerrar)]}
      >
        {entro.map(pieza('Entró', 'undo'))}
        {salio.map(pieza('Salió', 'swap_horiz'))}
        <FilaLista
          completa
          icono="payments_outlined"
          titulo="Diferencia"
          datos={[comoQuedo(cambio)]}
          cifra={formatearDinero(diferenciaDe(entro[0], salio[0]))}
        />
        <FilaLista completa icono="help_outline" titulo="Motivo" datos={[motivo, autorizo]} />
      </MarcoDialogo>
    ),
    'cambio',
  )
}
