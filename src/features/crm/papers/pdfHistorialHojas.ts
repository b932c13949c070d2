/*
 * Draws the work history of a customer as a PDF, one bordered box for each sheet, in order of
 * date. The documents of the sheets are fetched first, because the boxes are built synchronously
 * and read them from what is already loaded. The filters are only printed under the customer's
 * name and narrow nothing here, so the caller must hand over sheets that are already filtered. An
 * empty list still gives a paper, with a sentence in place of the boxes.
 */
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import {
  encabezadoDocumento,
  franjaEncabezadoPagina,
  franjaPiePagina,
  textoFranja,
} from '#business/paper/encabezado'
import { bloquesDesdeHtml } from '#business/paper/html'
import { documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import { caja, espacio, LINEA, seccionPdf, textoPdf } from '#business/paper/piezas'
import { bloquesAPdf } from '#business/paper/textoEnriquecido'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { camposVisibles, textoDeCampo } from '../fichasTecnicas'
import { documentosDe, nombrarDocumento, sigueEnPie, traerDocumentos } from '../ListaDocumentosHoja'
import { fechaDeHoja, type Hoja, tituloDeHoja } from '../ListaHojas'
import { TIPOS_TRABAJO } from '../tiposTrabajo'

const MAXIMO = 600

/** "HP 240 G8 S/N 5CD1": whether this very machine was here before. */
function equipoDe({ computo_marca: marca, computo_modelo: modelo, computo_numero_serie: serie }: Hoja) {
  // A serial number of blanks drops out together with its "S/N". Brand HP and serial 5CD1 without
  // a model give "HP S/N 5CD1".
  const partes = [marca, modelo, serie?.trim() && `S/N ${serie.trim()}`].flatMap(parte => parte?.trim() || [])
  // None or one text, as a list, so that the caller can spread it before the notes.
  return partes.length ? [`Equipo: ${partes.join(' ')}`] : []
}

/** What was found and said about the work, in one line; choices and the device's password are left out. */
function detalle(hoja: Hoja): string {
  // Only fields that camposVisibles returns for this sheet are looked at, and of those only the
  // notes that have an answer.
  const notas = camposVisibles(hoja.tipo, hoja).flatMap(campo => {
    const texto = campo.forma === 'nota' ? textoDeCampo(campo, hoja[campo.clave] ?? '') : ''
    return texto ? [`${campo.etiqueta}: ${texto}`] : []
  })
  // The machine goes first, so that shortening a long line costs the end of the notes and not the
  // brand or serial number.
  const linea = [...(hoja.tipo === 'COMPUTO' ? equipoDe(hoja) : []), ...notas].join(' · ')
  // A line of 601 characters or more keeps its first 597 and gets the ellipsis; one of exactly 600
  // stays whole.
  return linea.length > MAXIMO ? `${linea.slice(0, MAXIMO - 3)}…` : linea
}

/**
 * The index counts from 0 in the sorted order and is printed from 1, so #1 is the first box on the
 * paper.
 */
function bloqueDeHoja(hoja: Hoja, indice: number): Pieza {
  const { idUuid, tipo, estado, descripcion, informe, observaciones, lugar, persona } = hoja
  const momento = fechaDeHoja(hoja)
  const cabeza = [
    `#${indice + 1}`,
    `Hoja #${folioDeUuid(idUuid)}`,
    momento ? `${fechaCorta(momento)} ${formatearHora(momento)}` : '-',
    TIPOS_TRABAJO[tipo].etiqueta,
    estado.replace('_', ' '),
  ]
  // A branch that isn't found and one with an empty name read the same, which is why this is ||
  // and not ??.
  const sucursal = obtenerListaSucursalesCliente().porUuid(lugar)?.nombreSucursal || 'Sin sucursal'
  const documentos = documentosDe(hoja).filter(sigueEnPie).map(nombrarDocumento).join(', ')
  // A sheet without a person or without standing documents leaves an empty entry here, which is
  // filtered out before joining so that no separator stands alone.
  const datos = [
    `Sucursal: ${sucursal}`,
    persona && `Asignado: ${obtenerListaUsuarios().nombreDe(persona)}`,
    documentos && `Doc: ${documentos}`,
  ]
  const ficha = detalle(hoja)
  return caja(
    [
      textoPdf(cabeza.join('  ·  '), { tamano: 9, negrita: true }),
      textoPdf(datos.filter(Boolean).join(' · '), { tamano: 7.5 }),
      espacio(3),
      textoPdf(tituloDeHoja(hoja), { tamano: 9, negrita: true }),
      ...(descripcion ? [textoPdf(`Descripción: ${descripcion}`, { tamano: 8 })] : []),
      espacio(3),
      textoPdf('Trabajo realizado:', { tamano: 8, negrita: true }),
      informe ? bloquesAPdf(bloquesDesdeHtml(informe)) : textoPdf('(Sin informe registrado)', { tamano: 8 }),
      ...(observaciones ? [textoPdf(`Observaciones: ${observaciones}`, { tamano: 8 })] : []),
      ...(ficha ? [textoPdf(`Detalle ficha: ${ficha}`, { tamano: 7.5 })] : []),
    ],
    { margen: [8, 8, 8, 8], borde: { grosor: 0.6, color: LINEA } },
  )
}

/** By what it was narrowed. */
interface FiltrosHistorial {
  /**
   * The end is the first moment outside the period: for the whole of March it is 1 April at 00:00,
   * and one millisecond is taken off to print 31/03.
   */
  readonly periodo?: { readonly desde: Date; readonly hasta: Date }
  readonly sucursal?: string
  readonly tipo?: string
  readonly busqueda?: string
}

/** All work for a customer, the oldest first: whether a fault was dealt with before. */
export async function generarHistorialHojas(
  cliente: string,
  hojas: readonly Hoja[],
  { periodo, sucursal, tipo, busqueda }: FiltrosHistorial = {},
): Promise<Uint8Array> {
  // What they ended with may be older than the sales at hand.
  const [logo] = await Promise.all([logoNegocioPdf(), ...hojas.map(traerDocumentos)])
  const empresa = datosEmpresaDocumento()
  // Sorts a copy, so the caller's list keeps its order. A sheet without a date counts as 0 and
  // therefore comes before those of recent years; a difference of 0 is falsy and lets the ids
  // decide, which keeps the order the same from one print to the next.
  const enOrden = hojas.toSorted(
    // Of one moment, or without any, the one that was made first.
    (a, b) => Number(fechaDeHoja(a) ?? 0) - Number(fechaDeHoja(b) ?? 0) || (a.idUuid < b.idUuid ? -1 : 1),
  )
  const franja = textoFranja(empresa, 'Historial de hojas')
  const filtros = [
    sucursal && `Sucursal filtro: ${sucursal}`,
    tipo && `Tipo filtro: ${tipo}`,
    periodo && `Periodo: ${fechaCorta(periodo.desde)} — ${fechaCorta(new Date(Number(periodo.hasta) - 1))}`,
    busqueda && `Búsqueda: "${busqueda}"`,
  ]
  // A history has no number of its own, so the count of sheets stands where other papers have
  // theirs. The gap of 8 goes before each box but the first.
  const cuerpo: Pieza[] = [
    encabezadoDocumento({
      empresa,
      logo,
      folio: String(hojas.length),
      titulo: 'HISTORIAL HOJAS',
      campos: [
        { etiqueta: 'Emitido', valor: fechaCorta(new Date()) },
        { etiqueta: 'Hojas', valor: String(hojas.length) },
      ],
    }),
    espacio(10),
    seccionPdf('CLIENTE', [
      textoPdf(cliente, { tamano: 10, negrita: true }),
      ...filtros.flatMap(filtro => (filtro ? textoPdf(filtro) : [])),
      textoPdf(
        'Orden: cronológico (de la más antigua a la más reciente). Úsalo para ver si un problema ya se atendió antes.',
        { tamano: 7.5 },
      ),
    ]),
    espacio(10),
    ...(enOrden.length
      ? enOrden.flatMap((hoja, i) => [...(i ? [espacio(8)] : []), bloqueDeHoja(hoja, i)])
      : [textoPdf('No hay hojas de trabajo para este resumen.')]),
  ]
  return documento(
    HOJA_CARTA,
    { encabezado: franjaEncabezadoPagina(franja), pie: franjaPiePagina(franja), cuerpo },
    { titulo: `Historial hojas · ${cliente}`, autor: empresa.nombre },
  )
}
