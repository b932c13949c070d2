/*
 * Builds two letter-size PDFs about one customer from movements that the caller has already
 * gathered for a period: a statement of what was bought, paid and owed, and a history of payments.
 * Both wait for the logo, then put tables and a boxed summary together as pieces and hand them to
 * `documento`. The sums of the period come from the movements, while the present balances come
 * from the customer and the list of sales, whatever period was asked for. On the tape an amount
 * below zero is a payment, and its sign is turned before it is printed.
 */
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { efectoEnSaldo, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { nombreFormaPago } from '#business/document/cobros'
import { estaCancelada, esVenta, seDebe } from '#business/document/DocumentoVenta'
import { resumenEnvasesCliente } from '#business/document/envases'
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import {
  bloqueParte,
  encabezadoDocumento,
  franjaEncabezadoPagina,
  franjaPiePagina,
  textoFranja,
} from '#business/paper/encabezado'
import { documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import { caja, espacio, LINEA, regla, renglon, seccionPdf, tablaPdf, textoPdf } from '#business/paper/piezas'
import { redondear2 } from '#data/database/valores'
import { buscar } from '#registry'
import type { Periodo } from '#ui/dialogs/preguntas'
import { fechaCorta, formatearDinero, formatearFechaHora } from '#ui/text/formato'
import {
  type MovimientosPeriodo,
  sumaAbonos,
  sumaCargos,
  sumaCompras,
  sumaPendiente,
} from './movimientosPeriodo'
import { tituloRenglon } from './tape/CintaCliente'
import { enQueFactura } from './tape/candado'
import { type RenglonCinta, sumarRenglones } from './tape/RenglonCinta'
import { cobroEnPapel } from './traspaso'

/**
 * Dashes stand both for a missing date and for one that `fechaCorta` turns into an empty text.
 */
const fecha = (cuando: Date | undefined) => (cuando && fechaCorta(cuando)) || '--/--/----'

/**
 * Two cells to be spread at the end of a row, so its last columns have to be CARGO and PAGO, in
 * that order. -150 gives an empty cell and $150.00; zero counts as a charge.
 */
const cargoOPago = ({ monto }: RenglonCinta) =>
  monto < 0 ? ['', formatearDinero(-monto)] : [formatearDinero(monto), '']

type Sumas = readonly (readonly [etiqueta: string, monto: number])[]

/** Label and amount: what happened and, under a line, what it comes to, the last one in bold. */
const resumen = (movido: Sumas, queda: Sumas): Pieza => {
  const filas = (sumas: Sumas) =>
    sumas.map(suma => {
      const [etiqueta, monto] = suma
      // The bold row is found by the identity of its pair, not by label or amount: another row
      // with the same sum stays plain.
      return renglon(etiqueta, formatearDinero(monto), { fontSize: 8, bold: suma === queda.at(-1) })
    })
  // Gaps go between these rows and not before the first, which already has the one that follows
  // the rule.
  const separadas = filas(queda).flatMap((fila, i) => (i ? [espacio(3), fila] : [fila]))
  return caja(
    [...filas(movido).flatMap(fila => [fila, espacio(3)]), regla(0.7, LINEA), espacio(3), ...separadas],
    { margen: [8, 8, 8, 8], borde: { grosor: 0.7, color: LINEA } },
  )
}

/**
 * A sale can stand in several rows, each with its own total. Rows are matched by the sale object
 * itself: if rows 0 and 2 hold the same one, its balance is left blank on 0 and printed on 2, so
 * the SALDO column doesn't repeat it. That balance is the sale's present one, not what it was on
 * the row's date.
 */
const tablaCompras = ({ compras }: MovimientosPeriodo) =>
  tablaPdf(
    [
      ['FECHA', 1.2],
      ['FOLIO', 1.4],
      ['PAGO', 1.2],
      ['COBRO', 1.2],
      ['TOTAL', 1.1, 'right'],
      ['SALDO', 1.1, 'right'],
    ],
    compras.map(({ venta, fecha: cuando, total }, i) => [
      fecha(cuando),
      venta.folio,
      nombreFormaPago(venta),
      cobroEnPapel(venta),
      formatearDinero(total),
      // Once, where something was added to it later.
      compras.findLastIndex(una => una.venta === venta) === i ? formatearDinero(venta.saldoPendiente) : '',
    ]),
  )

/**
 * Title and invoice text are joined with nothing between them, so any separator has to come with
 * `enQueFactura`.
 */
const tablaCinta = (renglones: readonly RenglonCinta[]) =>
  tablaPdf(
    [
      ['FECHA', 1.1],
      ['SUBGRUPO', 1.2],
      ['CONCEPTO', 3],
      ['CARGO', 1.1, 'right'],
      ['PAGO', 1.1, 'right'],
    ],
    renglones.map(uno => [
      fecha(uno.fecha),
      uno.grupo,
      tituloRenglon(uno) + enQueFactura(uno),
      ...cargoOPago(uno),
    ]),
  )

/**
 * The amount is worked out as if the movement had not been annulled, so that an annulled one still
 * shows what it was for, marked "(anulado)" beside its type. The sign is turned because a payment
 * lowers the balance; a movement that raises it comes out negative. A blank type is printed as
 * ABONO.
 */
const tablaAbonosVentas = ({ abonos }: MovimientosPeriodo) =>
  tablaPdf(
    [
      ['FECHA', 1.2],
      ['FOLIO', 1.4],
      ['TIPO', 1.4],
      ['MÉTODO', 1.4],
      ['MONTO', 1.2, 'right'],
    ],
    abonos.map(({ abono, folioVenta }) => [
      fecha(abono.fechaAbono),
      folioVenta,
      `${abono.tipoMovimiento.trim() || 'ABONO'}${estaAnulado(abono) ? ' (anulado)' : ''}`,
      textoMetodoPago(abono),
      formatearDinero(-efectoEnSaldo({ ...abono, eliminado: 'N' })),
    ]),
  )

/** What he has bought on credit and still owes, and what he owes beside that. */
function leerSaldos({ idCliente, deudaCliente }: Cliente) {
  // Rounded after adding, since sums of decimal amounts can carry stray fractions.
  const notas = redondear2(
    buscar('ListaVentas')
      .deCliente(idCliente)
      .filter(venta => esVenta(venta) && !estaCancelada(venta) && seDebe(venta))
      .reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0),
  )
  // The tape itself isn't read here: its share is whatever the notes leave of the whole debt, 1850
  // - 1200 = 650. That way the two parts on paper add up to the total printed below them.
  return { notas, cinta: redondear2(deudaCliente - notas) }
}

const textoPeriodo = ({ desde, hasta }: Periodo, entre: string) =>
  `${fechaCorta(desde)}${entre}${fechaCorta(hasta)}`

/** What a customer bought, paid and owes: all of it at the end is the same sum as on every screen. */
export async function pdfEstadoCuenta(
  cliente: Cliente,
  periodo: Periodo,
  movimientos: MovimientosPeriodo,
): Promise<Uint8Array> {
  // Neither needs the other, so both are waited for at once.
  const [logo, envases] = await Promise.all([logoNegocioPdf(), resumenEnvasesCliente(cliente.idCliente)])
  const empresa = datosEmpresaDocumento()
  const nombre = nombreVisible(cliente) || 'PUBLICO GENERAL'
  const numero = `#${cliente.idCliente || '—'}`
  const { telefonoCliente, rfcCliente, direccionCliente, deudaCliente, saldoFavor } = cliente
  const { abonos } = movimientos
  // A note that was moved there stands among the purchases.
  const enCinta = movimientos.cinta.filter(({ monto, deNota }) => monto < 0 || !deNota)
  // The filter above drops charges that came from a note but keeps each payment, so this holds all
  // that was paid on the tape in the period.
  const pagosEnCinta = enCinta.filter(({ monto }) => monto < 0)
  const saldos = leerSaldos(cliente)
  // Looks at the unfiltered lines and at the balance: a tape without lines in these days is still
  // shown if something is owed on it, or paid over. A difference under a cent is taken for
  // rounding.
  const conCinta = movimientos.cinta.length > 0 || Math.abs(saldos.cinta) > 0.009
  // Each entry is either its text or what a failed condition left, such as false or an empty text;
  // the filter keeps just the texts that say something. The cast is there because the result isn't
  // narrowed to strings by the filter.
  const lineas = [
    telefonoCliente.trim() && `Tel: ${telefonoCliente}`,
    rfcCliente.trim() && `RFC: ${rfcCliente}`,
    direccionCliente.trim(),
    envases && `Envases: ${envases}`,
    saldoFavor > 0.005 && `Saldo a favor: ${formatearDinero(saldoFavor)}`,
  ].filter(linea => typeof linea === 'string' && linea !== '') as string[]
  // The summary has two forms. With a tape the debt is split into notes and tape before its total;
  // without one a single sum closes it. Both end in `deudaCliente` as it stands, not in a sum of
  // the rows above, which needn't match it: what was owed before the period is in it too. Tables
  // without rows give way to a sentence.
  return documento(
    HOJA_CARTA,
    {
      encabezado: franjaEncabezadoPagina(textoFranja(empresa, `Estado de cuenta · ${nombre}`)),
      pie: franjaPiePagina(textoFranja(empresa, 'Estado de cuenta')),
      cuerpo: [
        encabezadoDocumento({
          empresa,
          logo,
          folio: numero,
          titulo: 'ESTADO DE CUENTA',
          campos: [
            { etiqueta: 'Emitido', valor: formatearFechaHora(new Date()) },
            { etiqueta: 'Periodo', valor: textoPeriodo(periodo, ' - ') },
            { etiqueta: 'Cliente', valor: numero },
          ],
        }),
        espacio(12),
        {
          columns: [
            { width: '*', stack: [bloqueParte({ titulo: 'CLIENTE', nombre, lineas })] },
            {
              width: 240,
              stack: [
                conCinta
                  ? resumen(
                      [
                        ['Compras (ventas) periodo', sumaCompras(movimientos)],
                        ['Abonos a ventas periodo', sumaAbonos(movimientos)],
                        ['Saldo notas periodo', sumaPendiente(movimientos)],
                        ['Cargos Cinta periodo', sumaCargos(movimientos)],
                        ['Pagos Cinta periodo', -sumarRenglones(pagosEnCinta)],
                      ],
                      [
                        ['Deuda ventas actual', saldos.notas],
                        ['Saldo Cinta actual', saldos.cinta],
                        ['Deuda total actual', deudaCliente],
                      ],
                    )
                  : resumen(
                      [
                        ['Compras periodo', sumaCompras(movimientos)],
                        ['Abonos periodo', sumaAbonos(movimientos)],
                        ['Saldo notas periodo', sumaPendiente(movimientos)],
                      ],
                      [['Deuda actual', deudaCliente]],
                    ),
              ],
            },
          ],
          columnGap: 10,
        },
        espacio(12),
        seccionPdf('COMPRAS DEL PERIODO', [
          movimientos.compras.length ? tablaCompras(movimientos) : textoPdf('Sin compras en el periodo.'),
        ]),
        espacio(12),
        seccionPdf('MOVIMIENTOS / ABONOS', [
          abonos.length ? tablaAbonosVentas(movimientos) : textoPdf('Sin abonos en el periodo.'),
        ]),
        ...(conCinta
          ? [
              espacio(12),
              seccionPdf('CINTA (CUENTA CORRIENTE)', [
                enCinta.length ? tablaCinta(enCinta) : textoPdf('Sin movimientos de Cinta en el periodo.'),
              ]),
            ]
          : []),
      ],
    },
    { titulo: `Estado de cuenta · ${nombre}`, autor: empresa.nombre },
  )
}

/**
 * Expects payments alone: the sign is turned for each row, so a charge would be printed as a
 * negative amount.
 */
const tablaPagosCinta = (pagos: readonly RenglonCinta[]) =>
  tablaPdf(
    [
      ['FECHA', 1.1],
      ['SUBGRUPO', 1.4],
      ['CONCEPTO', 3.2],
      ['MONTO', 1.2, 'right'],
    ],
    pagos.map(uno => [fecha(uno.fecha), uno.grupo, tituloRenglon(uno), formatearDinero(-uno.monto)]),
  )

/**
 * Has no subgroup column, since the heading above each of these tables names it.
 */
const tablaSubgrupo = (renglones: readonly RenglonCinta[]) =>
  tablaPdf(
    [
      ['FECHA', 1.1],
      ['CONCEPTO', 4],
      ['CARGO', 1.2, 'right'],
      ['PAGO', 1.2, 'right'],
    ],
    renglones.map(uno => [fecha(uno.fecha), tituloRenglon(uno), ...cargoOPago(uno)]),
  )

/** What a customer paid in some days, on his notes and on his tape, and what else happened on that. */
export async function pdfHistorialPagos(
  cliente: Cliente,
  periodo: Periodo,
  movimientos: MovimientosPeriodo,
): Promise<Uint8Array> {
  const logo = await logoNegocioPdf()
  const empresa = datosEmpresaDocumento()
  const nombre = nombreVisible(cliente)
  const { cinta, abonos } = movimientos
  const enCinta = cinta.filter(({ monto }) => monto < 0)
  // Counts tape lines, charges included, and payments on notes. A tape payment is printed twice,
  // among the payments and under its subgroup, but counts once here.
  const renglones = String(cinta.length + abonos.length)
  // A set keeps the order in which names first appear, so the sections follow the tape lines as
  // they were handed in.
  const grupos = new Set(cinta.map(({ grupo }) => grupo))
  // The gap comes together with its section, so one that is left out leaves no empty space.
  const seccion = (titulo: string, contenido: Pieza[]) => [espacio(12), seccionPdf(titulo, contenido)]
  // In "Total abonos" the tape payments are subtracted because their sum is negative: 300 - (-150)
  // = 450. Without tape lines there are no subgroups, and the sections at the end vanish.
  return documento(
    HOJA_CARTA,
    {
      pie: franjaPiePagina(textoFranja(empresa, 'Historial pagos / Cinta')),
      cuerpo: [
        encabezadoDocumento({
          empresa,
          logo,
          folio: renglones,
          campos: [
            { etiqueta: 'Documento', valor: 'HISTORIAL PAGOS' },
            { etiqueta: 'Emitido', valor: formatearFechaHora(new Date()) },
            { etiqueta: 'Periodo', valor: textoPeriodo(periodo, ' — ') },
            { etiqueta: 'Renglones', valor: renglones },
          ],
        }),
        espacio(10),
        seccionPdf('CLIENTE', [textoPdf(nombre, { tamano: 11, negrita: true })]),
        espacio(10),
        seccionPdf('RESUMEN DEL PERIODO', [
          resumen(
            [
              ['Cargos Cinta', sumarRenglones(cinta.filter(({ monto }) => monto >= 0))],
              ['Abonos / liquidaciones Cinta', -sumarRenglones(enCinta)],
              ['Abonos a ventas / notas', sumaAbonos(movimientos)],
            ],
            [['Total abonos', redondear2(sumaAbonos(movimientos) - sumarRenglones(enCinta))]],
          ),
        ]),
        ...(enCinta.length ? seccion('ABONOS Y LIQUIDACIONES (CINTA)', [tablaPagosCinta(enCinta)]) : []),
        ...(abonos.length ? seccion('ABONOS A VENTAS / NOTAS', [tablaAbonosVentas(movimientos)]) : []),
        ...[...grupos].flatMap(grupo => {
          // Taken from all tape lines, so charges moved from a note are here too, unlike in the
          // statement's table. The subtotal therefore covers them, but just for the period: it
          // isn't the subgroup's whole balance.
          const suyos = cinta.filter(uno => uno.grupo === grupo)
          return seccion(grupo.toUpperCase(), [
            tablaSubgrupo(suyos),
            espacio(6),
            renglon(`Subtotal ${grupo}`, formatearDinero(sumarRenglones(suyos)), { fontSize: 9, bold: true }),
          ])
        }),
      ],
    },
    { titulo: `Historial Cinta · ${nombre}`, autor: empresa.nombre },
  )
}
