import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'

/** For a page that covers the till, where the change would stand after a sale. */
export function avisarCobrado(titulo: string, { cambio = 0 }: Pick<FormaPagoElegida, 'cambio'> = {}): void {
  mostrarBannerAviso({
    titulo,
    mensaje: cambio > 0 ? `Cambio: ${formatearDinero(cambio)}` : '',
    tono: 'exito',
    segundos: 8,
  })
}
