/*
 * Turns the summary of one document into a row of the history list, with the buyer as title, the
 * total as figure and the rest as short data. The card colour is a setting: colorTarjeta picks the
 * name of the preference, and PreferenciasApp holds its value. As an observer the row redraws by
 * itself when observable values it read change.
 */
import { observer } from 'mobx-react-lite'
import { nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { sinMarcaEspera } from '#business/document/marcaEspera'
import { colorCss } from '#data/settings/colorArgb'
import { buscar } from '#registry'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { FilaLista } from '#ui/lists/FilaLista'
import { usePantallaAngosta } from '#ui/pantalla'
import { fechaConHora, formatearDinero, formatearHora } from '#ui/text/formato'
import { colorTarjeta } from './colorTarjeta'
import { estadosDocumento } from './estadosDocumento'
import { cajaDe, esperaSubir, facturaDe, vendedor } from './textosHistorial'

interface PropsFila {
  venta: ResumenVenta
  /** No heading above it tells the day. */
  conFecha: boolean
}

/** One document of the history. */
export const FilaVenta = observer(({ venta, conFecha }: PropsFila) => {
  const { folio, descripcion, fechaDocumento, total } = venta
  const angosta = usePantallaAngosta()
  // The props from estadosDocumento.fila are spread first, so whatever is named after them wins.
  // Under a day heading the hour is enough.
  return (
    <FilaLista
      {...estadosDocumento.fila(venta)}
      color={colorCss(buscar('PreferenciasApp')[colorTarjeta(venta)])}
      titulo={nombreComprador(venta)}
      datos={[
        folio,
        conFecha ? fechaConHora(fechaDocumento) : formatearHora(fechaDocumento),
        esperaSubir(venta) && (angosta ? 'Por subir' : 'Pendiente de subir'),
        facturaDe(venta),
        vendedor(venta),
        cajaDe(venta),
        sinMarcaEspera(descripcion),
      ]}
      cifra={formatearDinero(total)}
      final={<MenuMasOpciones etiqueta={`Más de ${folio}`} opciones={estadosDocumento.acciones(venta)} />}
    />
  )
})
