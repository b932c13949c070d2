/*
 * Lays out a cash cut as a letter-size PDF: heading, summary table, table by user and, where there
 * are any, remarks. The heading fields and the summary rows come from exported functions that the
 * ticket roll prints too, so a change to either shows on both papers. The figures are taken from
 * the cut as it was passed in; company data, logo and colours are looked up while the paper is
 * drawn.
 */
import { nombreDePersona } from '#business/drawer/PersonaCaja'
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import {
  encabezadoDocumento,
  franjaEncabezadoPagina,
  franjaPiePagina,
  textoFranja,
} from '#business/paper/encabezado'
import { documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import {
  anchosPorPeso,
  CEBRA,
  celdaEncabezado,
  colores,
  espacio,
  rejilla,
  seccionPdf,
  textoPdf,
} from '#business/paper/piezas'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { type CorteCaja, etiquetaUsuarioCorte, textoCierreCorte } from './CorteCaja'
import { type RenglonCaja, renglonesCaja, siHay } from './renglonesCaja'
import type { ResumenCaja } from './resumirCaja'

/** Which cut it is, and whose. */
export function camposCorte(corte: CorteCaja): { etiqueta: string; valor: string }[] {
  // Each drawer counts its own cuts: two papers with one number are told apart by it.
  const equipo = corte.caja || buscarOpcional('ServicioRedLocal')?.config.nombreEquipo.trim()
  const sucursal = lugarDe(corte.idSucursal)
  // Till and branch are left out when their names are empty, so no label stands without a value.
  // The till's name comes from the cut itself first; this device's configured name only fills in
  // where the cut has none.
  return [
    { etiqueta: 'Fecha', valor: corte.fecha },
    { etiqueta: 'Cerrado', valor: textoCierreCorte(corte) },
    { etiqueta: 'Por', valor: etiquetaUsuarioCorte(corte) },
    { etiqueta: 'Docs', valor: String(corte.documentos) },
    ...(equipo ? [{ etiqueta: 'Caja', valor: equipo }] : []),
    ...(sucursal ? [{ etiqueta: 'Sucursal', valor: sucursal }] : []),
  ]
}

/** What the period held, and how it is shared out. */
export const renglonesCorte = (corte: CorteCaja): RenglonCaja[] => [
  ...renglonesCaja(corte),
  ...siHay('Material', corte.material),
  ...siHay('Reinversión', corte.reinversion),
  ...siHay('Ganancia casa', corte.gananciaCasa),
  ...siHay('Personal', corte.personal),
  { etiqueta: 'Importe ventas', monto: corte.totalImporte, fuerte: true },
]

/**
 * There is no heading row here, so striping the odd rows leaves the first one plain.
 */
const tablaResumen = (corte: CorteCaja): Pieza => ({
  table: {
    widths: anchosPorPeso([2.2, 1.4]),
    body: renglonesCorte(corte).map(({ etiqueta, monto, fuerte }) => [
      textoPdf(etiqueta, { tamano: 8, negrita: fuerte }),
      textoPdf(formatearDinero(monto), { tamano: 8, alineacion: 'right', negrita: fuerte }),
    ]),
  },
  layout: rejilla({ fondo: fila => (fila % 2 ? CEBRA : null) }),
})

/**
 * Same order as the values in cifras, which are matched to these headings by position alone. A new
 * column needs a change in both, and one more weight in the widths of the table by user.
 */
const COLUMNAS = ['DOCS', 'CONTADO', 'ABONOS', 'COBRADO', 'ENTREG.', 'PEND.']
const cifras = (caja: ResumenCaja) => [
  String(caja.documentos),
  ...[caja.contado, caja.abonos, caja.cobrado, caja.entregado, caja.pendiente].map(m => formatearDinero(m)),
]

/**
 * The total row prints the cut's own figures and does not add up the rows above it.
 */
function tablaCajaPorUsuario(corte: CorteCaja): Pieza {
  const { principal, acento } = colores()
  const encabezado = (primera: string, otras: readonly string[]) => [
    celdaEncabezado(primera),
    ...otras.map(texto => celdaEncabezado(texto, 'right')),
  ]
  // Row 0 is the heading and the users follow from 1, so with three users the total is row 4.
  const ultima = corte.porUsuario.length + 1
  return {
    table: {
      headerRows: 1,
      widths: anchosPorPeso([2.2, 0.7, 1.1, 1.1, 1.1, 1, 1]),
      body: [
        encabezado('USUARIO', COLUMNAS),
        ...corte.porUsuario.map(caja => [
          textoPdf(nombreDePersona(caja), { tamano: 8 }),
          ...cifras(caja).map(texto => textoPdf(texto, { tamano: 8, alineacion: 'right' })),
        ]),
        encabezado('TOTAL', cifras(corte)),
      ],
    },
    layout: rejilla({
      // Heading and total are tested before the stripes, or an even total row such as 4 would get
      // the stripe's colour.
      fondo: fila => (fila === 0 ? acento : fila === ultima ? principal : fila % 2 ? null : CEBRA),
    }),
  }
}

/** The cut on letter paper. */
export async function pdfCorte(corte: CorteCaja): Promise<Uint8Array> {
  const empresa = datosEmpresaDocumento()
  const franja = textoFranja(empresa, 'Corte de dinero')
  const cuerpo: Pieza[] = [
    encabezadoDocumento({
      empresa,
      logo: await logoNegocioPdf(),
      folio: `C-${corte.folio}`,
      titulo: 'CORTE DE DINERO',
      campos: camposCorte(corte),
    }),
    espacio(12),
    seccionPdf('RESUMEN DEL DÍA', [tablaResumen(corte)], { acento: true }),
    espacio(12),
    seccionPdf('CAJA POR USUARIO', [
      corte.porUsuario.length > 0 ? tablaCajaPorUsuario(corte) : textoPdf('Sin movimiento por usuario.'),
    ]),
    ...(corte.observaciones
      ? [espacio(12), seccionPdf('OBSERVACIONES', [textoPdf(corte.observaciones)])]
      : []),
  ]
  return documento(
    HOJA_CARTA,
    {
      encabezado: franjaEncabezadoPagina(`${franja} #${corte.folio}`),
      pie: franjaPiePagina(franja),
      cuerpo,
    },
    { titulo: `Corte de dinero ${corte.folio}`, autor: empresa.nombre },
  )
}
