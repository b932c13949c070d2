import { observer } from 'mobx-react-lite'
import {
  esCredito,
  estaCancelada,
  esVenta,
  type ResumenVenta,
  seDebe,
} from '#business/document/DocumentoVenta'
import { colorCss } from '#data/settings/colorArgb'
import { sinMarcaEspera } from '#features/pos/enEspera'
import { buscar } from '#registry'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero, formatearHora } from '#ui/text/formato'
import { accionesDocumento } from './accionesDocumento'
import { colorTarjeta } from './colorTarjeta'
import { cajaDe, estadoVenta, vendedor } from './textosHistorial'

function icono(venta: ResumenVenta): string {
  if (estaCancelada(venta)) return 'block'
  if (!esVenta(venta)) return 'request_quote_outlined'
  return esCredito(venta) ? 'credit_score_outlined' : 'receipt_long_outlined'
}

/** One document of the history. */
export const FilaVenta = observer(({ venta }: { venta: ResumenVenta }) => {
  const { folio, nombreCliente, descripcion, fechaDocumento, total } = venta
  const anulada = estaCancelada(venta)
  return (
    <FilaLista
      icono={icono(venta)}
      color={colorCss(buscar('PreferenciasApp')[colorTarjeta(venta)])}
      titulo={nombreCliente || 'Público general'}
      datos={[
        formatearHora(fechaDocumento),
        folio,
        vendedor(venta),
        cajaDe(venta),
        sinMarcaEspera(descripcion),
      ]}
      cifra={formatearDinero(total)}
      estado={estadoVenta(venta)}
      tono={anulada ? 'error' : seDebe(venta) ? 'aviso' : 'normal'}
      anulada={anulada}
      final={<MenuMasOpciones etiqueta={`Más de ${folio}`} opciones={accionesDocumento(venta)} />}
    />
  )
})
