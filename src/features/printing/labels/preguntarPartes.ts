import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { MAXIMO_PAGINAS } from './partirEnDocumentos'

export const ETIQUETAS = ['etiqueta', 'etiquetas'] as const

export const aceptarPartes = (total: number, partes: number): Promise<boolean> =>
  confirmar(
    'Muchas etiquetas',
    `Son ${contar(total, ETIQUETAS)}. El PDF admite ${MAXIMO_PAGINAS} por documento, así que se imprimirán en ${partes} partes (un diálogo de impresión por parte).`,
    { confirmar: `Imprimir en ${partes} partes` },
  )

/** A browser drops a dialog that would open over another one: each part waits until it is asked for. */
export const seguirConParte = (parte: number, partes: number): Promise<boolean> =>
  confirmar(`Parte ${parte} de ${partes}`, 'Cuando la parte anterior esté en la impresora, sigue con esta.', {
    confirmar: 'Imprimir esta parte',
    cancelar: 'Terminar aquí',
  })
