import { type AbonoCobrado, dineroDe, efectoEnSaldo, textoMetodoPago } from '#business/document/AbonoVenta'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { enUnaFrase } from '#ui/text/enUnaFrase'
import { fechaConHora, formatearDinero } from '#ui/text/formato'
import { pagadoJunto, sumarPagado } from './pagadoJunto'

const NOMBRADAS = 2

/** "V-000013, V-000053, 5 notas más y su cinta" */
export function nombrarNotas(pagos: readonly AbonoCobrado[]): string {
  const notas = [...new Set(pagos.flatMap(({ uuidVenta, folioVenta }) => (uuidVenta ? folioVenta : [])))]
  // In the middle of a sentence.
  if (!notas.length) return 'su cinta'
  const mas = notas.length - NOMBRADAS
  return enUnaFrase([
    ...notas.slice(0, NOMBRADAS),
    mas > 0 && contar(mas, ['nota más', 'notas más']),
    pagos.some(({ uuidVenta }) => !uuidVenta) && 'su cinta',
  ])
}

/** What this one paid, of all those: on his tape it may be one of several lines. */
export function nombrarSolo(
  { uuidVenta, folioVenta }: AbonoCobrado,
  juntos: readonly AbonoCobrado[],
): string {
  if (uuidVenta) return `lo de ${folioVenta}`
  return juntos.filter(otro => !otro.uuidVenta).length > 1 ? 'este abono' : 'lo de su cinta'
}

/**
 * Several notes may have been settled with one press: is it about all of them, or just this one? Nothing where the user went back.
 * `entra`: what can be done to all of them at once.
 */
export async function elegirJuntos(
  pregunta: string,
  pago: AbonoCobrado,
  entra: (uno: AbonoCobrado) => boolean,
): Promise<readonly AbonoCobrado[] | undefined> {
  const juntos = pagadoJunto(pago.abono)
  if (juntos.length < 2 || !juntos.every(entra)) return [pago]
  return elegirOpcion<readonly AbonoCobrado[]>(pregunta, [
    {
      valor: juntos,
      etiqueta: `Todo: ${formatearDinero(sumarPagado(juntos))}`,
      detalle: `Se registró junto: ${nombrarNotas(juntos)}`,
      icono: 'done_all',
    },
    {
      valor: [pago],
      etiqueta: `Solo ${nombrarSolo(pago, juntos)}: ${formatearDinero(-efectoEnSaldo(pago.abono))}`,
      icono: 'receipt_long_outlined',
    },
  ])
}

/** Which receipt is wanted again? */
export const elegirRecibo = (pago: AbonoCobrado) =>
  elegirJuntos('¿Qué comprobante?', pago, ({ abono }) => dineroDe(abono) > 0)

/** One receipt for all that was paid at once. */
export const comprobanteDeTodo = (nombre: string, pagos: readonly AbonoCobrado[]): Promise<void> =>
  generarPdfYAbrir({
    ...reporteDeLista(pagos, {
      titulo: 'Comprobante de liquidación',
      nombreArchivo: `liquidacion_${pagos[0]?.idCliente}`,
      columnas: [
        { clave: 'folioVenta', etiqueta: 'Folio', ancho: 2, valor: uno => uno.folioVenta || 'Cinta' },
        { clave: 'metodo', etiqueta: 'Pagó con', ancho: 2, valor: ({ abono }) => textoMetodoPago(abono) },
        {
          clave: 'monto',
          etiqueta: 'Importe',
          formato: 'moneda',
          suma: true,
          valor: ({ abono }) => abono.montoAbono,
        },
      ],
    }),
    // Printed again, it is of the day on which he paid.
    resumen: [['Pagado el', fechaConHora(pagos[0]?.abono.fechaAbono)]],
    subtitulo: nombre,
  })
