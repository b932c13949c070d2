/*
 * Draws the report of one work sheet as a PDF. The generator first waits for the materials and the
 * names, because the helpers read them synchronously, then gets the logo, the report text, the
 * photos and the signatures side by side, and only then puts the body together in reading order.
 * Sections that may be missing are lists spread into the body, so an empty one leaves neither a
 * title nor a gap. The signatures come last, and reporteHoja sets the attached documents behind
 * the result.
 */
import { datosEmpresaDocumento, logoNegocioPdf, nombresDePapel } from '#business/paper/base'
import {
  bloqueParte,
  encabezadoDocumento,
  franjaEncabezadoPagina,
  franjaPiePagina,
  textoFranja,
} from '#business/paper/encabezado'
import { type FotoPdf, fotoPdf, fotosDeAdjuntos } from '#business/paper/fotosDeAdjuntos'
import { documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import { espacio, seccionPdf, tablaPdf, textoPdf } from '#business/paper/piezas'
import { htmlAPdf } from '#business/paper/textoEnriquecido'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { folioDeUuid } from '#data/database/ids'
import { buscar } from '#registry'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { CAMBIO_TRAS_FIRMA, cambioTrasFirma } from '../cambioTrasFirma'
import { camposVisibles, textoDeCampo, tituloFicha } from '../fichasTecnicas'
import { documentosDe, nombrarDocumento, sigueEnPie } from '../ListaDocumentosHoja'
import {
  clienteDeHoja,
  type Hoja,
  materialesDe,
  obtenerMaterialesHoja,
  tituloDeHoja,
  totalMateriales,
} from '../ListaHojas'
import { fotosDe } from '../sheet/evidenciasHoja'
import { textoSitio } from '../textoSitio'
import { TIPOS_TRABAJO } from '../tiposTrabajo'
import { firmasHoja } from './firmasHoja'

const LADO_FOTO = 1040

/** When the work was to be done and, where that was another day, when it ended. */
function fechasDe({ fechaProgramada, fechaCierre }: Hoja) {
  // The planned date goes first, then the closing date, then today. The two are compared as
  // printed days: 2 and 5 March give both lines, while two hours of one day, or a closing date
  // alone, give only "Fecha".
  const [fecha, cierre] = [fechaCorta(fechaProgramada ?? fechaCierre ?? new Date()), fechaCorta(fechaCierre)]
  return [
    { etiqueta: 'Fecha', valor: fecha },
    ...(cierre && cierre !== fecha ? [{ etiqueta: 'Cierre', valor: cierre }] : []),
  ]
}

/** What was answered, two in a row; the device's password goes on no paper. */
function ficha(hoja: Hoja): Pieza[] {
  // Switches are left out along with secrets, so the paper doesn't even show that something was
  // ticked about them.
  const campos = camposVisibles(hoja.tipo, hoja).filter(
    ({ forma }) => forma !== 'secreto' && forma !== 'interruptor',
  )
  // Tested on the answers themselves, before an address is borrowed from the branch. Otherwise a
  // sheet with a branch and no answers would print a section holding nothing but that address.
  if (!campos.some(({ clave }) => hoja[clave])) return []
  const textos = campos.flatMap(campo => {
    // Only an address field may fall back on the branch, and only when nothing was typed in it.
    const deSitio = campo.forma === 'direccion' ? textoSitio(hoja.lugar) : ''
    const texto = textoDeCampo(campo, hoja[campo.clave] ?? '') || deSitio
    return texto ? [`${campo.etiqueta}: ${texto}`] : []
  })
  // The left column takes the odd one: five texts are split into three and two. They read down the
  // left column first and then down the right.
  const mitad = Math.ceil(textos.length / 2)
  const columna = (suyos: string[]): Pieza => ({ stack: suyos.map(texto => textoPdf(texto)) })
  return [
    espacio(10),
    seccionPdf(
      hoja.tipo === 'COMPUTO' ? 'RECEPCIÓN DEL EQUIPO' : tituloFicha(hoja.tipo, hoja).toUpperCase(),
      [{ columns: [columna(textos.slice(0, mitad)), columna(textos.slice(mitad))], columnGap: 10 }],
    ),
  ]
}

function materiales(hoja: Hoja): Pieza[] {
  // Read from the loaded list without waiting, so obtenerMaterialesHoja().carga must have finished
  // before this is called.
  const suyos = materialesDe(hoja.idUuid)
  if (!suyos.length) return []
  // Each amount is worked out here as quantity by price, 2 × 1,160.00 = 2,320.00, while the total
  // comes from totalMateriales. A change in how a line is reckoned has to reach both, or the
  // column won't add up to the total.
  return [
    espacio(10),
    tablaPdf(
      [
        ['CANT.', 0.8, 'right'],
        ['DESCRIPCIÓN', 4.2],
        ['P. UNITARIO', 1.3, 'right'],
        ['IMPORTE', 1.3, 'right'],
      ],
      suyos.map(({ descripcion, cantidad, precio }) => [
        formatearCantidad(cantidad),
        descripcion,
        formatearDinero(precio),
        formatearDinero(cantidad * precio),
      ]),
    ),
    espacio(8),
    textoPdf(`TOTAL ${formatearDinero(totalMateriales(suyos))}`, { alineacion: 'right', negrita: true }),
  ]
}

/** Most are taken with a phone, and higher than wide. */
const fotosEnFilas = (fotos: readonly FotoPdf[]): Pieza[] =>
  Array.from({ length: Math.ceil(fotos.length / 3) }, (_, i) => ({
    unbreakable: true,
    columnGap: 6,
    margin: [0, 0, 0, 8],
    columns: fotos.slice(i * 3, i * 3 + 3).map((foto, j) => ({
      width: 184,
      stack: [fotoPdf(foto, [184, 235]), textoPdf(foto.leyenda || `Evidencia ${i * 3 + j + 1}`)],
    })),
  }))

const SI_VIENE_MOJADO =
  'Si el equipo viene mojado o con humedad, no se garantiza la entrega del equipo como se recibió, porque el agua o la humedad pueden causar un corto durante el proceso de encendido o limpieza.'

/** The report of one sheet, as the customer gets it. */
export async function generarPdfHoja(hoja: Hoja): Promise<Uint8Array> {
  // Has to come before the rest: the signatures, the customer and the person assigned are all
  // written with names that may not have been read yet right after a start.
  await Promise.all([obtenerMaterialesHoja().carga, nombresDePapel()])
  const empresa = datosEmpresaDocumento()
  // They don't depend on one another and are fetched together. If one of them rejects, no report
  // is made.
  const [logo, informe, imagenes, firmas] = await Promise.all([
    logoNegocioPdf(),
    htmlAPdf(hoja.informe),
    fotosDeAdjuntos(fotosDe(hoja.idUuid), LADO_FOTO),
    firmasHoja(hoja, empresa.nombre, LADO_FOTO),
  ])
  const folio = folioDeUuid(hoja.idUuid)
  // Without a customer on the sheet this stays undefined, and his tax id, telephone and address
  // simply drop out of the lines below.
  const cliente = hoja.cliente ? buscar('ListaClientes').guardado(hoja.cliente) : undefined
  const suyos = documentosDe(hoja).filter(sigueEnPie).map(nombrarDocumento).join(', ')
  const franja = textoFranja(empresa, `Hoja de trabajo #${folio}`)
  // The address of the visited branch goes before the customer's own. The notice of a change after
  // signing shares an unbreakable stack with the signatures, so a page break can't part them, and
  // a quote never carries it.
  const cuerpo: Pieza[] = [
    encabezadoDocumento({
      empresa,
      logo,
      folio: `#${folio}`,
      titulo: 'HOJA DE TRABAJO',
      campos: [
        ...fechasDe(hoja),
        { etiqueta: 'Tipo', valor: TIPOS_TRABAJO[hoja.tipo].etiqueta },
        { etiqueta: 'Estado', valor: hoja.estado.replace('_', ' ') },
      ],
    }),
    espacio(12),
    {
      columns: [
        bloqueParte({
          titulo: 'CLIENTE',
          nombre: clienteDeHoja(hoja),
          lineas: [
            cliente?.rfcCliente.trim() && `RFC: ${cliente.rfcCliente.trim()}`,
            cliente?.telefonoCliente.trim() && `Tel. ${cliente.telefonoCliente.trim()}`,
            textoSitio(hoja.lugar) || cliente?.direccionCliente.trim(),
            suyos && `Documento: ${suyos}`,
          ].filter(texto => !!texto) as string[],
          acento: true,
        }),
        bloqueParte({
          titulo: 'DATOS DE LA HOJA',
          nombre: tituloDeHoja(hoja),
          lineas: [
            hoja.descripcion.trim(),
            hoja.persona && `Asignado: ${obtenerListaUsuarios().nombreDe(hoja.persona)}`,
          ].filter(Boolean),
        }),
      ],
      columnGap: 6,
    },
    ...ficha(hoja),
    espacio(10),
    seccionPdf('INFORME / TRABAJO REALIZADO', [hoja.informe ? informe : textoPdf('(Sin informe)')]),
    espacio(10),
    seccionPdf('OBSERVACIONES', [textoPdf(hoja.observaciones.trim() || '(Sin observaciones)')]),
    ...materiales(hoja),
    ...(imagenes.length
      ? [espacio(10), seccionPdf(`EVIDENCIAS (${imagenes.length})`, fotosEnFilas(imagenes))]
      : []),
    ...(hoja.tipo === 'COMPUTO'
      ? [espacio(10), seccionPdf('NOTA IMPORTANTE', [textoPdf(SI_VIENE_MOJADO)])]
      : []),
    espacio(14),
    // What is said of the signatures stands on their page.
    hoja.tipo !== 'COTIZACION' && cambioTrasFirma(hoja)
      ? { unbreakable: true, stack: [textoPdf(CAMBIO_TRAS_FIRMA, { negrita: true }), espacio(4), firmas] }
      : firmas,
  ]
  return documento(
    HOJA_CARTA,
    { encabezado: franjaEncabezadoPagina(franja), pie: franjaPiePagina(franja), cuerpo },
    { titulo: `Hoja de trabajo ${folio}`, autor: empresa.nombre },
  )
}
