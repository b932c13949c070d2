/*
 * Builds a PDF with the bank details of the business for one type of account. The texts, the logo
 * and the filtered contact lines are gathered first, and are then laid out as a header, a title
 * bar and a section with one boxed row for each bank detail. Empty texts drop out on the way, so
 * that they leave no blank lines or loose separators.
 */
import { logoNegocioPdf } from '#business/paper/base'
import { franjaPiePagina } from '#business/paper/encabezado'
import { documento, type Pieza } from '#business/paper/motor'
import { caja, colores, espacio, regla, seccionPdf, textoPdf } from '#business/paper/piezas'
import type { TextosEmpresa } from '#data/settings/Empresa'
import {
  filasDatosBancarios,
  nombreParaTransferir,
  TEXTO_CUENTA,
  type TipoCuenta,
} from './cuentaTransferencia'

const MARGEN = 14.17
/**
 * With 14.17 on either side, 367.66 of the 396 in width is left for content.
 */
const HOJA = { ancho: 396, alto: 612, margenes: [MARGEN, MARGEN, MARGEN, MARGEN] } as const

/**
 * The label has a fixed width of 52, so the values of all rows start at the same place however
 * long their labels are.
 */
const fila = (etiqueta: string, valor: string): Pieza => {
  const { principal, acento } = colores()
  return {
    margin: [0, 0, 0, 4],
    stack: [
      caja(
        [
          {
            columns: [
              { width: 52, stack: [textoPdf(etiqueta, { tamano: 8, negrita: true, color: principal })] },
              { width: '*', stack: [textoPdf(valor, { tamano: 10, negrita: true, color: principal })] },
            ],
          },
        ],
        {
          margen: [8, 6, 8, 6],
          fondo: '#F3F5F8',
          borde: { grosor: 2.5, color: acento, lados: [false, false, false, true] },
        },
      ),
    ],
  }
}

/** All that a customer needs for a transfer, on one small page that is readable in a chat. */
export async function pdfTransferencia(
  datos: Omit<TextosEmpresa, 'logoUrl'>,
  tipo: TipoCuenta,
): Promise<Uint8Array> {
  const { principal, acento } = colores()
  // There may be no logo: the header then has the text column alone.
  const logo = await logoNegocioPdf()
  const cuenta = TEXTO_CUENTA[tipo]
  const nombre = nombreParaTransferir(datos)
  const { direccionEmpresa, telefonoEmpresa, emailEmpresa, webEmpresa } = datos
  // An empty phone number stays empty instead of turning into a bare "Tel.", and the filter then
  // removes it. An address 'Calle 5' with the other three empty gives one line.
  const contacto = [direccionEmpresa, telefonoEmpresa && `Tel. ${telefonoEmpresa}`, emailEmpresa, webEmpresa]
    .map(linea => linea.trim())
    .filter(Boolean)
  // The footer and the document title filter out an empty name before joining, so no separator is
  // left hanging beside the account name.
  return documento(
    HOJA,
    {
      pie: franjaPiePagina([nombre.toUpperCase(), cuenta.nombre].filter(Boolean).join('  ·  ')),
      cuerpo: [
        {
          columns: [
            ...(logo ? [{ image: logo, fit: [52, 52] as [number, number], width: 52 }] : []),
            [
              ...(nombre
                ? [
                    textoPdf(nombre.toUpperCase(), { tamano: 11, negrita: true, color: principal }),
                    espacio(3),
                  ]
                : []),
              ...contacto.map(linea => textoPdf(linea, { tamano: 8 })),
            ],
          ],
          columnGap: 8,
        },
        espacio(8),
        regla(3, acento),
        caja([{ text: 'DATOS BANCARIOS', color: 'white', bold: true, fontSize: 10, characterSpacing: 0.8 }], {
          margen: [8, 6, 8, 6],
          fondo: principal,
        }),
        espacio(10),
        seccionPdf(
          'DATOS PARA TRANSFERENCIA',
          [
            textoPdf(cuenta.nombre.toUpperCase(), { tamano: 9, negrita: true, color: principal }),
            espacio(2),
            textoPdf(cuenta.detalle, { tamano: 8 }),
            espacio(8),
            ...filasDatosBancarios(datos, tipo).map(([etiqueta, valor]) => fila(etiqueta, valor)),
          ],
          { acento: true },
        ),
      ],
    },
    { titulo: [cuenta.nombre, nombre].filter(Boolean).join(' — '), autor: nombre },
  )
}
