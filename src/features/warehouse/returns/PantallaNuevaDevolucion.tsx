/*
 * Draws the form for sending goods back to a supplier, with the supplier and the money above and
 * the article lines below. One controller holds both the form and the lines, so the header can
 * preview the debt from the amount that the lines add up to. The money switches report to the
 * controller's recibir, while the negative stock switch writes straight to the form. Once saved,
 * the return is announced and its voucher printed.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { nombreDeLote } from '#business/goods/elegirLote'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { folioDeUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { ControladorNuevaDevolucion } from './ControladorNuevaDevolucion'
import type { Devolucion } from './Devolucion'
import { imprimirDevolucion } from './imprimirDevolucion'

/**
 * Works from the saved return, not from the form, so it tells the amounts that were recorded. The
 * service fills at most one of aplicadoDeuda and enEfectivo.
 */
function alGuardar(devolucion: Devolucion) {
  const numero = folioDeUuid(devolucion.idUuid)
  const { aplicadoDeuda, enEfectivo } = devolucion
  // With both amounts at zero the text stays empty and the notice simply ends after "guardada".
  const dinero =
    aplicadoDeuda > 0
      ? '; quedó a cuenta del proveedor'
      : enEfectivo > 0
        ? `; entraron ${formatearDinero(enEfectivo)} a la caja`
        : ''
  avisarGuardado(`Devolución #${numero} guardada${dinero}.`, 'Devolución pendiente')
  // Over the page that is there by then.
  setTimeout(() => imprimirDevolucion(devolucion))
}

/**
 * A batch that the list does not hold gives undefined instead of a name. The article is needed
 * because nombreDeLote words the name with it.
 */
function loteDe(uuid: string, articulo: Articulo) {
  const lote = obtenerLotes().porUuid(uuid)
  return lote && nombreDeLote(lote, articulo)
}

/** To whom it goes, and what becomes of the money. */
const DatosDevolucion = observer(({ de: c }: { de: ControladorNuevaDevolucion }) => {
  const { f, renglones } = c
  const { datos } = f
  // The form keeps only the UUID, so the record is looked up at each drawing. While none is found,
  // the debt and cash switches are not drawn.
  const proveedor = buscar('ListaProveedores').porUuid(datos.proveedor)
  // The debt switch previews the balance: owing 250 and returning goods worth 348 leads to -98,
  // which means that the supplier owes the shop. Its label changes for the same reason once
  // nothing is owed to him.
  return (
    <Seccion
      titulo="Devolver mercancía al proveedor"
      icono="local_shipping_outlined"
      subtitulo="Elige proveedor y artículos. Al guardar se resta el stock y se genera el comprobante."
    >
      <MarcoDeCampo de={f} campo="proveedor">
        {campo => (
          <SelectorProveedor
            {...campo}
            requerido
            alCambiar={uuid => {
              // This handler replaces the one spread from campo, so without this call the form
              // would never learn which supplier was chosen. It comes first so that the choice is
              // stored before the search goes on.
              campo.alCambiar(uuid)
              renglones.seguirBuscando()
            }}
          />
        )}
      </MarcoDeCampo>
      <Campo de={f} campo="motivo" etiqueta="Motivo (defecto, garantía, sobrante…)" maximo={200} />
      <Campo de={f} campo="referencia" etiqueta="Referencia / nota de crédito (opcional)" maximo={80} />
      {proveedor && seVeCosto() && (
        <>
          <Interruptor
            etiqueta={proveedor.deuda > 0 ? 'Descontar de lo que le debo' : 'Queda a mi favor'}
            detalle={
              datos.descontarDeuda
                ? `${textoSaldo(proveedor.deuda)} → ${textoSaldo(redondear2(proveedor.deuda - renglones.importe))}`
                : textoSaldo(proveedor.deuda)
            }
            valor={datos.descontarDeuda}
            alCambiar={valor => c.recibir('descontarDeuda', valor)}
          />
          {puedeCobrar() && (
            <Interruptor
              etiqueta="Me lo devolvió en efectivo"
              detalle="Entra a la caja."
              valor={datos.enEfectivo}
              alCambiar={valor => c.recibir('enEfectivo', valor)}
            />
          )}
        </>
      )}
      <Interruptor
        etiqueta="Permitir dejar stock negativo"
        valor={datos.permitirNegativo}
        alCambiar={valor => f.cambiar('permitirNegativo', valor)}
      />
    </Seccion>
  )
})

/** Sends goods back: what, how many, why. */
export default observer(function PantallaNuevaDevolucion() {
  const c = useControlador('ControladorNuevaDevolucion', () => new ControladorNuevaDevolucion())
  const { f, renglones } = c
  // Only the name is used here, and it stays undefined until a supplier is chosen.
  const proveedor = buscar('ListaProveedores').porUuid(f.datos.proveedor)
  // A line whose article is not found never counts as exceeding, as its stock means nothing then.
  // With 2 in stock, a line of 3 exceeds and one of 2 does not. The result decides where the stock
  // is shown, among the plain data or as a warning, and never in both places. It does not stop the
  // saving.
  const excede = (linea: (typeof renglones.todos)[number]) =>
    renglones.articuloDe(linea) !== undefined && linea.cantidad > renglones.stockDe(linea)
  // Unit cost, total and the button that sets what the supplier gives all depend on seVeCosto. The
  // button for serial numbers is missing for services only; a line whose article is not found
  // keeps it, since undefined is not a service.
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Nueva devolución"
      icono="assignment_return_outlined"
      etiqueta="Guardar devolución"
      alGuardar={alGuardar}
      siempreNuevo
      rutaAlterna="/almacen/devoluciones"
      quien={proveedor?.nombre}
      total={seVeCosto() && formatearDinero(renglones.importe)}
      conImporte={seVeCosto()}
      datos={(linea, articulo) => [
        articulo?.sku,
        articulo && !excede(linea) && `Stock ${c.existenciaDe(linea)}`,
        articulo && linea.lote && loteDe(linea.lote, articulo),
        articulo && seVeCosto() && `${formatearDinero(c.costoDe(linea))} c/u`,
        linea.series.length > 0 && `Series: ${linea.series.join(', ')}`,
      ]}
      detalle={linea =>
        excede(linea) && <span className="falla">Stock {formatearCantidad(renglones.stockDe(linea))}</span>
      }
      final={linea => (
        <>
          {seVeCosto() && (
            <BotonIcono
              icono="sell_outlined"
              etiqueta={`Lo que da por ${renglones.nombreDe(linea)}`}
              tamano={20}
              alPresionar={() => c.escribirCosto(linea)}
            />
          )}
          {!renglones.articuloDe(linea)?.esServicio && (
            <BotonIcono
              icono="pin_outlined"
              etiqueta={`Series de ${renglones.nombreDe(linea)}`}
              tamano={20}
              alPresionar={() => c.capturarSeries(linea)}
            />
          )}
        </>
      )}
      vacio="Aún no agregas artículos"
    >
      <DatosDevolucion de={c} />
    </PaginaRenglones>
  )
})
