/*
 * Shows one saved goods receipt with its summary, attached papers and lines, and offers to print
 * labels, pay the supplier, cancel it, or cancel it and type it again. The page finds the receipt
 * through useRegistro and hands it to Detalle, which reads the lines once and passes them on to
 * the summary, the actions and the stock lookup. Cost figures appear where seVeCosto allows them,
 * and summary rows without a value are left out. Saved lines aren't edited here: a correction
 * cancels the receipt and opens the capture page with its id.
 */
import { observer } from 'mobx-react-lite'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVeCosto } from '#business/article/visibilidad'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { folioDeUuid } from '#data/database/ids'
import { leerSaldosDocumento } from '#data/ledger/leerLibro'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { pagarOCobrarDeuda } from '#features/accounts/puertas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import {
  abrirEtiquetas,
  type EtiquetaParaImprimir,
  etiquetaDeArticulo,
  seOfrecenEtiquetas,
} from '#features/printing/labels/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { FilaLista } from '#ui/lists/FilaLista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { formatearCosto } from '#ui/text/formatearCosto'
import { fechaCorta, formatearCantidad, formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { useLeido } from '#ui/useLeido'
import { cancelar } from './cancelarIngreso'
import { costoLinea, type Ingreso, type LineaIngreso, sumarLineas } from './Ingreso'
import { papelesDeIngreso } from './papelesIngreso'
import { obtenerIngresos } from './ServicioIngresos'
import { conExistencia } from './yaNoEstan'

const TITULO = { titulo: 'Detalle de ingreso', icono: 'inventory_2_outlined' }

export default observer(function PantallaDetalleIngreso() {
  // Anything but an object means there is no receipt to draw; that value goes to PaginaSinRegistro
  // as its state, with the history as the way out.
  const ingreso = useRegistro(obtenerIngresos().ingresos)
  if (typeof ingreso !== 'object')
    return <PaginaSinRegistro {...TITULO} estado={ingreso} rutaAlterna="/historial-ingresos-mercancia" />
  return <Detalle ingreso={ingreso} />
})

/** One wrong line needn't mean typing all of them again. */
async function corregir(ingreso: Ingreso) {
  // The order matters: the new capture opens after cancelar has answered yes. Otherwise the same
  // goods could be typed again beside a receipt that still counts.
  if (await cancelar(ingreso)) await repetir(ingreso)
}

/**
 * The capture page reads otra from the query and fills its form from this receipt, unless
 * something has already been typed there.
 */
const repetir = ({ idUuid }: Ingreso) => abrirRuta('/ingreso-mercancia', { consulta: { otra: idUuid } })

/** Of what has left the catalogue they say what the receipt does. */
async function etiquetasDesdeIngresoGuardado(
  lineas: readonly LineaIngreso[],
): Promise<EtiquetaParaImprimir[]> {
  // Campaigns and variants are waited for first, because the labels are then built in one go
  // inside map, which doesn't wait.
  await cargarCampanas()
  // The variant list is waited for if at least one line names a variant; a receipt of plain
  // articles skips it.
  if (lineas.some(({ idVariante }) => idVariante)) await obtenerListaVariantes().carga
  return lineas.map(({ idArticulo, idVariante, nombre, sku, cantidad }) => {
    const articulo = buscar('ListaArticulos').porUuid(idArticulo)
    const variante = idVariante ? obtenerListaVariantes().porUuid(idVariante) : undefined
    // An article found in the catalogue gives the label its data. Without one the line's own name
    // and SKU are used with an empty barcode, and copies are rounded up: 2.5 received gives 3.
    return articulo
      ? etiquetaDeArticulo(articulo, cantidad, variante)
      : { nombre, sku, codigoBarras: '', copias: Math.ceil(cantidad), articulo: idArticulo }
  })
}

/** Freight lies on no shelf. */
async function imprimirEtiquetas(lineas: readonly LineaIngreso[]) {
  // The lines without stock are dropped before the labels are built, so a receipt of freight alone
  // ends up with an empty list and the notice below.
  const etiquetas = await etiquetasDesdeIngresoGuardado(conExistencia(lineas))
  if (etiquetas.length) await abrirEtiquetas(etiquetas)
  else mostrarAviso('Etiquetas', 'El ingreso no tiene piezas')
}

/**
 * Gives false where costs are hidden, which callers rely on: the summary drops such a row and a
 * line shows no figure.
 */
const costo = (monto: number) => seVeCosto() && formatearDinero(monto)

function datosDe(ingreso: Ingreso, lineas: readonly LineaIngreso[]): [string, string | false | undefined][] {
  // The subtotal is added up from the lines, while the total comes from the service, the same
  // source the history uses.
  const { subtotal } = sumarLineas(lineas, ingreso.conIva)
  const { totalPiezas, totalCosto } = obtenerIngresos().totalesDe(ingreso)
  // Tax gets rows of its own when costs were typed without it and it changes the total. With a
  // subtotal of 100 and a total of 116, Impuestos shows 16; with conIva set, the costs already
  // hold it and neither row appears.
  const ivaAparte = !ingreso.conIva && totalCosto !== subtotal
  // A false, empty or undefined value hides its row, while '-' keeps it and says the field is
  // blank. A missing supplier reads as loading until the list has come in. A credit purchase still
  // shows 'Sí' to someone who may not see the amount.
  return [
    ['Proveedor', proveedorDe(ingreso) || (buscar('ListaProveedores').cargada ? '-' : 'Cargando…')],
    ['Sucursal', lugarDe(lineas[0]?.idSucursal)],
    ['Fecha', ingreso.fecha ? fechaCorta(ingreso.fecha) : '-'],
    ['Referencia', ingreso.referencia || '-'],
    ['Observaciones', ingreso.observaciones || '-'],
    ['Folio proveedor', ingreso.folioProveedor],
    ['UUID', ingreso.uuidCfdi],
    ['Total piezas', formatearCantidad(totalPiezas)],
    ['Subtotal', ivaAparte && costo(subtotal)],
    ['Impuestos', ivaAparte && costo(totalCosto - subtotal)],
    ['Total costo', costo(totalCosto)],
    ['Compra a crédito', ingreso.aCredito && !ingreso.cancelado && (costo(ingreso.montoCredito) || 'Sí')],
    ['Pagado', ingreso.deCaja && 'Con efectivo de la caja'],
    ['Capturó', ingreso.usuario],
    ['Autorización', ingreso.autorizacion],
    ['Cancelado', ingreso.canceladoEn && formatearFechaHora(ingreso.canceladoEn)],
  ]
}

/** Whoever has just saved it is here without having seen the others. */
const HISTORIAL = {
  icono: 'history',
  etiqueta: 'Historial',
  alPresionar: () => abrirRuta('/historial-ingresos-mercancia'),
}

/**
 * A cancelled receipt leaves early with two actions, so labels, payment and a second cancelling
 * are offered for a receipt that still stands.
 */
function accionesDeIngreso(ingreso: Ingreso, lineas: readonly LineaIngreso[]): Acciones {
  // Whoever gave up half-way needn't type all of it.
  if (ingreso.cancelado)
    return [
      { icono: 'edit_note', etiqueta: 'Capturar de nuevo', alPresionar: () => repetir(ingreso) },
      HISTORIAL,
    ]
  // May be undefined, when the receipt has no supplier or the list doesn't hold it; the payment
  // action then falls away.
  const proveedor = buscar('ListaProveedores').porUuid(ingreso.idProveedor)
  // The debt compared is the supplier's, not what this receipt added to it. The margin of 0.009
  // keeps rounding remains from counting as debt: 0.004 offers no payment, 0.01 does.
  const porPagar = ingreso.aCredito && (proveedor?.deuda ?? 0) > 0.009 && tienePermiso('acc.deudas.mutar')
  // Entries whose condition fails stay in the array as false or undefined instead of being
  // filtered here.
  return [
    seOfrecenEtiquetas() && {
      icono: 'qr_code_2',
      etiqueta: 'Imprimir etiquetas',
      alPresionar: () => imprimirEtiquetas(lineas),
    },
    proveedor &&
      porPagar && {
        icono: 'payments_outlined',
        etiqueta: 'Abonar',
        alPresionar: async () => {
          // The supplier is copied with esProveedor added, because the same dialog handles paying
          // and collecting. Closing it without a result gives no notice.
          if (await pagarOCobrarDeuda({ ...proveedor, esProveedor: true }))
            avisarGuardado('Abono registrado', 'Abono pendiente')
        },
      },
    HISTORIAL,
    {
      icono: 'edit_note',
      etiqueta: 'Cancelar y capturar de nuevo',
      alPresionar: () => corregir(ingreso),
    },
    { icono: 'undo', etiqueta: 'Cancelar ingreso', alPresionar: () => cancelar(ingreso) },
  ]
}

/** What somebody looks for elsewhere, or writes to the supplier. */
const SE_COPIAN = ['Proveedor', 'Referencia', 'Folio proveedor', 'UUID', 'Total costo']

/** What there was of each product before it came, and after it. */
function useExistencias({ idUuid: documento }: Ingreso, idSucursal: string | undefined) {
  // The receipt and the branch together identify what is read, so another receipt or branch has a
  // key of its own.
  const saldos = useLeido(() => leerSaldosDocumento(documento, idSucursal), {
    de: `${documento} ${idSucursal}`,
    falta: ['Ingreso', 'Falta cuánto había de cada artículo'],
  })
  // The hook returns a function, so the balances are read once for the whole receipt and looked up
  // line by line while drawing.
  return ({ idUuid, cantidad }: LineaIngreso) => {
    // The balance is what there was after the line, so the quantity is taken off to get what there
    // was before: a balance of 15 with 5 received reads "Stock: 10 → 15". A balance of 0 is shown
    // too; before the reading is done, or for a line without one, the text is left out.
    const saldo = saldos?.get(idUuid)
    return (
      saldo !== undefined && `Stock: ${formatearCantidad(saldo - cantidad)} → ${formatearCantidad(saldo)}`
    )
  }
}

const Detalle = observer(({ ingreso }: { ingreso: Ingreso }) => {
  const documentos = useControlador('DocumentosIngreso', () => papelesDeIngreso(ingreso.idUuid))
  const lineas = obtenerIngresos().lineasDe(ingreso)
  // The branch is taken from the first line, as in the summary; a receipt without lines passes
  // undefined.
  const existencias = useExistencias(ingreso, lineas[0]?.idSucursal)
  // A summary value can be copied if its label is in SE_COPIAN and it isn't the '-' of a blank
  // field. The label is also the React key, so two rows of datosDe mustn't share one.
  return (
    <PaginaColumnas
      {...TITULO}
      peso1={9}
      peso2={13}
      acciones={accionesDeIngreso(ingreso, lineas)}
      columna1={
        <>
          <Seccion
            titulo="Resumen del ingreso"
            icono="receipt_long_outlined"
            subtitulo={`Ingreso #${folioDeUuid(ingreso.idUuid)}${ingreso.cancelado ? ' · Cancelado' : ''}`}
          >
            {datosDe(ingreso, lineas).map(([etiqueta, valor]) =>
              valor ? (
                <FilaCopiable
                  key={etiqueta}
                  etiqueta={etiqueta}
                  valor={valor}
                  soloLectura={!SE_COPIAN.includes(etiqueta) || valor === '-'}
                />
              ) : null,
            )}
          </Seccion>
          <Seccion titulo="Documentos" icono="attach_file">
            <TiraAdjuntos de={documentos} />
          </Seccion>
        </>
      }
      columna2={
        <Seccion
          titulo="Líneas de mercancía"
          icono="list_alt_outlined"
          subtitulo={`${lineas.length} artículo(s) recibido(s)`}
        >
          {lineas.map(linea => (
            <FilaLista
              key={linea.idUuid}
              completa
              inicio={
                <RetratoArticulo
                  articulo={buscar('ListaArticulos').porUuid(linea.idArticulo)}
                  nombre={linea.nombre}
                  lado={36}
                />
              }
              titulo={linea.nombre || linea.sku}
              datos={[
                linea.sku,
                `Cant: ${formatearCantidad(linea.cantidad)}`,
                existencias(linea),
                seVeCosto() &&
                  `Costo: ${formatearCosto(linea.costo)}${linea.iva ? (ingreso.conIva ? ' con IVA' : ' sin IVA') : ''}`,
                linea.nota && `Nota: ${linea.nota}`,
              ]}
              cifra={costo(costoLinea(linea))}
            />
          ))}
        </Seccion>
      }
    />
  )
})
