/** A debt or a savings pot as text for a chat, and on paper, by subgroups. */
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { limpiarNombreArchivo } from '#business/document/textosDocumento'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { copiarTexto } from '#ui/dialogs/avisos'
import type { SeccionReporte } from '#ui/lists/celdas'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { fechaCorta, fechaIso, formatearDinero } from '#ui/text/formato'
import type { CuentaMovimientos, MovimientoCuenta, SubgrupoCuenta } from './CuentaMovimientos'

export interface PapelCuenta {
  /** "Ahorro: Camioneta" */
  readonly titulo: string
  /** "Saldo" and its amount, and what else there is to know at the head. */
  readonly datos: readonly (readonly [etiqueta: string, valor: string])[]
  /** What whoever reads it in a chat knows. */
  readonly soloEnPapel?: PapelCuenta['datos']
  readonly subgrupos: readonly SubgrupoCuenta[]
  readonly concepto: (movimiento: MovimientoCuenta) => string
  /** What kind of movement it was, where nobody typed the line: a note alone doesn't say that something was paid. */
  readonly tipo: (movimiento: MovimientoCuenta) => string
  /** Where the money came from, or went to, where that belongs to each line. */
  readonly fuente?: (movimiento: MovimientoCuenta) => string
}

type TextosRenglon = Pick<PapelCuenta, 'concepto' | 'tipo' | 'fuente'>

const conSigno = (monto: number) => `${monto < 0 ? '-' : '+'}${formatearDinero(Math.abs(monto))}`
const conFecha = ({ nombre, vence }: SubgrupoCuenta, palabra: string) =>
  vence ? `${nombre} (${palabra} ${fechaCorta(vence)})` : nombre

export function textoCuenta({ titulo, datos, subgrupos, concepto, fuente }: PapelCuenta): string {
  const deDonde = (uno: MovimientoCuenta) => (fuente?.(uno) ? ` [${fuente(uno)}]` : '')
  return [
    titulo,
    ...datos.map(([etiqueta, valor]) => `${etiqueta}: ${valor}`),
    ...subgrupos.flatMap(subgrupo => [
      '',
      conFecha(subgrupo, 'vence'),
      ...subgrupo.renglones
        .toReversed()
        .map(uno => `  ${conSigno(uno.cantidad)}  ${concepto(uno)}${deDonde(uno)}`),
      `  Subtotal: ${formatearDinero(subgrupo.total)}`,
    ]),
  ].join('\n')
}

const SIN_MOVIMIENTOS: SeccionReporte = {
  columnas: [],
  filas: [],
  vacio: 'Sin movimientos registrados en la cinta.',
}

function conceptoEnPapel(uno: MovimientoCuenta, { concepto, tipo }: TextosRenglon) {
  const [texto, clase] = [concepto(uno), uno.captura ? '' : tipo(uno)]
  return !clase || texto.startsWith(clase) ? texto : `${texto} (${clase})`
}

const seccionDe = (subgrupo: SubgrupoCuenta, papel: TextosRenglon): SeccionReporte => ({
  titulo: conFecha(subgrupo, 'vence').toUpperCase(),
  columnas: [
    { etiqueta: 'Fecha', clave: 'fecha', formato: 'fecha', ancho: 1.3 },
    { etiqueta: 'Concepto', clave: 'concepto', formato: 'texto', ancho: papel.fuente ? 3.4 : 4 },
    ...(papel.fuente ? [{ etiqueta: 'Fuente', clave: 'fuente', formato: 'texto', ancho: 1.1 } as const] : []),
    { etiqueta: 'Monto', clave: 'cantidad', formato: 'moneda', ancho: 1.4 },
  ],
  filas: subgrupo.renglones.toReversed().map(uno => ({
    fecha: uno.fecha,
    concepto: conceptoEnPapel(uno, papel),
    fuente: papel.fuente?.(uno),
    cantidad: uno.cantidad,
  })),
  totales: { concepto: 'Subtotal', cantidad: subgrupo.total },
  vacio: 'Sin renglones.',
})

/** `nombre`: what the paper is called; whose it is stands below. */
export const reporteCuenta = (
  nombre: string,
  { titulo, datos, soloEnPapel = [], subgrupos, ...papel }: PapelCuenta,
): DocumentoReporte => ({
  titulo: nombre.toUpperCase(),
  subtitulo: titulo,
  // Whose it is: several of one day lie in one folder, and go to different people.
  nombreArchivo: limpiarNombreArchivo(`${titulo.replace(':', '')} ${fechaIso(new Date())}`),
  resumen: [...soloEnPapel, ...datos],
  secciones: subgrupos.length ? subgrupos.map(subgrupo => seccionDe(subgrupo, papel)) : [SIN_MOVIMIENTOS],
})

/**
 * On paper, into another program, or to a chat, once its lines are read: without them it would say that there are none.
 */
export const accionesPapel = (
  nombre: string,
  { movimientos }: Pick<CuentaMovimientos, 'movimientos'>,
  papel: () => PapelCuenta,
  telefono = '',
): AccionEncabezado[] => {
  const habilitado = movimientos !== undefined
  return [
    {
      icono: 'picture_as_pdf_outlined',
      etiqueta: `${nombre} PDF`,
      separadorAntes: true,
      habilitado,
      alPresionar: () => generarPdfYAbrir(reporteCuenta(nombre, papel())),
    },
    {
      icono: 'content_copy',
      enMenu: true,
      etiqueta: 'Copiar cinta',
      habilitado,
      alPresionar: () => copiarTexto(textoCuenta(papel()), 'Copiada al portapapeles', 'Cinta'),
    },
    {
      icono: 'chat_outlined',
      enMenu: telefono === '',
      etiqueta: 'Enviar por WhatsApp',
      habilitado,
      alPresionar: () => abrirWhatsApp(telefono, textoCuenta(papel())),
    },
  ]
}
