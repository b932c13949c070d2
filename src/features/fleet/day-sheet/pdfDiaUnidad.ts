/*
 * Builds a vehicle's day as a PDF and opens it in the viewer, with progress and a way to cancel.
 * The way is brought up to date first, then photos, logo and failures are loaded. The body is laid
 * out twice: once with just the legend, to measure the free height, and once with a map drawn to
 * fill it. If there is no map, a sentence takes its place and the rest is printed all the same.
 */
import { when } from 'mobx'
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import { encabezadoDocumento, franjaPiePagina, textoFranja } from '#business/paper/encabezado'
import { fotoPdf, fotosDeAdjuntos } from '#business/paper/fotosDeAdjuntos'
import { ANCHO_UTIL, altoLibre, documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import { espacio, seccionPdf, textoPdf } from '#business/paper/piezas'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { aBase64 } from '#data/secure/base64'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { plataforma } from '#platform/Plataforma'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { fechaCorta } from '#ui/text/formato'
import { type Fallo, type HojaDia, hojaAbierta, obtenerListaFallos, SEVERIDADES } from '../ListaHojasDia'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import type { Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'
import { cifraCorta, textoConsumo } from '../recorrido'
import { recorridoDeHoja, recorridoUnidad } from '../recorridoUnidad'
import { diarioGps } from '../tracking/DiarioGps'
import { actualizarRecorridos } from '../traerUbicaciones'
import { textoKm } from '../units/textosUnidad'
import { imagenRecorrido, type MientrasSeHace } from './imagenRecorrido'

/**
 * How many photos are printed; the title still counts all of them.
 */
const FOTOS = 4
const LADO_FOTO = 520
/** Of its section, whose frame has a margin of 6. */
const ANCHO_MAPA = ANCHO_UTIL - 12
/** Where the rest leaves less room, as a part of its width, the paper needs a second page. */
const MAPA_MINIMO = 0.35
const jpeg = (bytes: Uint8Array) => `data:image/jpeg;base64,${aBase64(bytes)}`

/**
 * Without photos it gives no pieces at all, so neither an empty frame nor its gap takes height
 * from the map.
 */
async function fotosDe({ idUuid }: HojaDia): Promise<Pieza[]> {
  const fotos = await fotosDeAdjuntos(papelesDe('flota_hoja', idUuid), LADO_FOTO)
  if (!fotos.length) return []
  const columnas = fotos.slice(0, FOTOS).map(
    (foto, i): Pieza => ({
      stack: [{ text: foto.leyenda || `Foto ${i + 1}`, fontSize: 7, bold: true }, fotoPdf(foto, [128, 88])],
    }),
  )
  // With 6 photos four are shown and the line says +2; with 4 or fewer it is left out.
  const resto = fotos.length - FOTOS
  return [
    espacio(4),
    seccionPdf(`FOTOS DE LA UNIDAD (${fotos.length})`, [
      { columns: columnas, columnGap: 6 },
      ...(resto > 0 ? [textoPdf(`+${resto} foto(s) más en la app`, { tamano: 7 })] : []),
    ]),
  ]
}

/**
 * Whether hoja is there decides the source of the way, the drivers named, and whether photos and
 * failures are looked for.
 */
interface DiaDeUnidad {
  unidad: Unidad
  dia: string
  /** Missing where nobody has opened one. */
  hoja?: HojaDia
}

/**
 * Fuel that nobody noted gives false, which is filtered out before printing. It is compared with
 * undefined, so a tank at 0 % is still printed.
 */
const datosApertura = (hoja: HojaDia) => [
  `Odómetro: ${textoKm(hoja.odometroKm)}`,
  hoja.combustible !== undefined && `Combustible: ${hoja.combustible} %`,
  `Aceite OK: ${hoja.aceiteOk ? 'Sí' : 'No'}`,
  `Refrigerante OK: ${hoja.refrigeranteOk ? 'Sí' : 'No'}`,
]

/**
 * The gap belongs to the section, so a day without failures adds no height.
 */
const seccionFallos = (fallos: readonly Fallo[]): Pieza[] =>
  fallos.length
    ? [
        espacio(4),
        seccionPdf(
          `FALLOS DEL DÍA (${fallos.length})`,
          fallos.map(({ severidad, titulo, descripcion }) => ({
            // What was written in several lines stays one entry.
            columns: [
              { width: 8, stack: [textoPdf('•', { tamano: 8 })] },
              textoPdf([`[${SEVERIDADES[severidad]}] ${titulo}`, descripcion].filter(Boolean).join(': '), {
                tamano: 8,
              }),
            ],
          })),
          { acento: true },
        ),
      ]
    : []

/** A vehicle's day on one page: how it left, where it went and what broke. */
export async function pdfDiaUnidad(
  { unidad, dia, hoja }: DiaDeUnidad,
  mientras: MientrasSeHace = {},
): Promise<Uint8Array> {
  const empresa = datosEmpresaDocumento()
  mientras.avanzar?.(0.01, 'Actualizando recorrido…')
  // Has to finish before the way is read below, or the paper would show just what was known when
  // somebody last looked.
  await Promise.all([actualizarRecorridos(), obtenerListaUbicaciones().carga])
  // With a sheet, the way is that of its driver, and what this device's diary knows of him is
  // passed in too. Without one it is the vehicle's whole day, with everybody who had it.
  const { km, litros, puntos, choferes } = hoja
    ? recorridoDeHoja(hoja, unidad, await diarioGps.puntos(hoja.chofer, dia))
    : recorridoUnidad(unidad.idUuid, dia, unidad.consumo)
  const listaFallos = obtenerListaFallos()
  // The failures must be loaded before deHojas is asked, or a list that nobody has opened yet
  // could seem empty.
  const [logo, fotos] = await Promise.all([logoNegocioPdf(), hoja ? fotosDe(hoja) : [], listaFallos.carga])
  const fallos = hoja ? listaFallos.deHojas([hoja]) : []
  const nombres = (hoja ? [hoja.chofer] : choferes).map(chofer => obtenerListaUsuarios().nombreDe(chofer))
  // Parts that do not apply are false, undefined or empty here, and are filtered out where the
  // line is joined.
  const datos = [
    `Chofer: ${nombres.join(', ') || '—'}`,
    ...(hoja ? datosApertura(hoja) : []),
    puntos.length > 0 &&
      `Km: ${cifraCorta(km)} km  ·  Consumo: ${textoConsumo({ km, litros })}  ·  GPS: ${puntos.length} pts`,
    hoja?.observaciones && `Obs: ${hoja.observaciones}`,
  ]
  // A function, because the body is needed twice. Whatever is not the way must be the same both
  // times, or the measured height would not fit the final paper.
  const cuerpoCon = (recorrido: readonly Pieza[]): Pieza[] => [
    encabezadoDocumento({
      empresa,
      folio: unidad.placas || '-',
      logo,
      campos: [
        { etiqueta: 'Documento', valor: 'REPORTE UNIDAD' },
        { etiqueta: 'Fecha', valor: fechaCorta(new Date(`${dia}T12:00:00`)) },
        { etiqueta: 'Unidad', valor: unidad.nombre },
        { etiqueta: 'Estado', valor: !hoja ? 'SIN HOJA' : hojaAbierta(hoja) ? 'ABIERTA' : 'CERRADA' },
      ],
    }),
    espacio(4),
    seccionPdf(hoja ? 'DATOS DE APERTURA' : 'DATOS DEL DÍA', [
      textoPdf(datos.filter(Boolean).join('  ·  '), { tamano: 8 }),
    ]),
    espacio(4),
    seccionPdf('RECORRIDO DEL DÍA', recorrido),
    ...fotos,
    ...seccionFallos(fallos),
  ]
  const leyenda = textoPdf(
    ['Verde = inicio · Rojo = fin · Flechas = sentido', plataforma().nube.direcciones.autorMapa]
      .filter(Boolean)
      .join('  ·  '),
    { tamano: 7 },
  )
  const pie = franjaPiePagina(textoFranja(empresa, `Reporte unidad ${unidad.nombre}`))
  // Measured with the legend in place, so the map gets what is really left. If 240 were free
  // beside a width of 480, the proportion would be 0.5; imagenRecorrido then rounds 900 dots down
  // to 896, so the picture is not taller than its room.
  const libre = await altoLibre(HOJA_CARTA, { pie, cuerpo: cuerpoCon([leyenda]) })
  // An older phone draws none: the rest of the paper is worth as much.
  const mapa = await imagenRecorrido(puntos, {
    ...mientras,
    proporcion: Math.max(MAPA_MINIMO, libre / ANCHO_MAPA),
  }).catch(() => undefined)
  // Goes on from the 0.88 that imagenRecorrido reports before drawing, so the bar does not run
  // back.
  mientras.avanzar?.(0.92, 'Armando documento PDF…')
  // Two or more points without a picture mean that the drawing failed; with none or one there was
  // no way to draw.
  const sinMapa =
    puntos.length > 1
      ? `Hay ${puntos.length} puntos GPS, pero este equipo no pudo dibujar el mapa.`
      : 'Sin trayecto GPS suficiente para este día.'
  // The map gets just its width, and its height follows from the proportion it was drawn in.
  return documento(
    HOJA_CARTA,
    {
      pie,
      cuerpo: cuerpoCon(
        mapa ? [leyenda, { image: jpeg(mapa), width: ANCHO_MAPA }] : [textoPdf(sinMapa, { tamano: 8 })],
      ),
    },
    { titulo: `Reporte unidad ${unidad.nombre}`, autor: empresa.nombre },
  )
}

export async function abrirPdfDia(de: DiaDeUnidad): Promise<void> {
  const bytes = await ejecutarConProgreso(
    'Generando PDF…',
    async progreso => {
      // Becomes fulfilled once the user cancels. It goes to the drawing as well as to the race
      // below.
      const cancelado = when(() => progreso.cancelado)
      const hecho = pdfDiaUnidad(de, { cancelado, avanzar: progreso.avanzar })
      // Cancelling wins the race with undefined, so the dialog need not wait for the PDF. The
      // finally stops watching progreso, also when the PDF fails.
      return Promise.race([hecho, cancelado.then(() => undefined)]).finally(() => cancelado.cancel())
    },
    { cancelable: true },
  )
  // Nothing opens after a cancel. In the file name each run of other signs than letters and digits
  // becomes one underscore, so "Van 3 (azul)" gives "Van_3_azul_"; accented letters stay.
  if (bytes)
    await abrirPdfEnVisor(bytes, `flota_${de.unidad.nombre.replace(/[^\p{L}\d]+/gu, '_')}_${de.dia}.pdf`)
}
