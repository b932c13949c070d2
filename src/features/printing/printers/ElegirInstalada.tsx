/*
 * Lets the user choose an installed printer, or be asked each time, and stores the choice at once
 * in the setting named by ajuste. The list is read from the platform and joined with the stored
 * name. Where the app can't reach printers, it draws nothing.
 */
import { observer } from 'mobx-react-lite'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { Desplegable } from '#ui/fields/Desplegable'
import { useLeido } from '#ui/useLeido'
import { alcanzaImpresoras } from '../puertosImpresora'
import { Nota } from './FilaAjuste'

/**
 * Stands first in the list, as a choice of its own beside the printers' names.
 */
const PREGUNTAR = ''

interface PropsElegir {
  etiqueta: string
  /**
   * The setting that is read and written: tickets and labels each remember a printer of their own.
   */
  ajuste: 'impresoraSistemaTicketNombre' | 'impresoraSistemaEtiquetaNombre'
}

/** One of the printers that are installed in the system, or its dialog each time. */
export const ElegirInstalada = observer(({ etiqueta, ajuste }: PropsElegir) => {
  // Called before the early return below, as React wants its hooks in the same order on each
  // render. The check inside spares the platform a question where printers are out of reach.
  const instaladas = useLeido(async () => (alcanzaImpresoras() ? plataforma().sistema.impresoras() : []), {
    de: 'equipo',
    falta: ['Impresoras', 'Faltan las instaladas en este equipo'],
  })
  const ajustes = buscar('PreferenciasApp')
  const elegida = ajustes[ajuste]
  // There a browser asks by itself, each time.
  if (!alcanzaImpresoras()) return null
  // The stored printer stays in the list even if it was uninstalled, or the field couldn't show
  // it. The Set keeps it from appearing twice. Until the list has been read, it isn't called
  // missing.
  const nombres = new Set([...(instaladas ?? []).map(({ nombre }) => nombre), elegida].filter(Boolean))
  return (
    <>
      <Desplegable
        etiqueta={etiqueta}
        valor={elegida}
        opciones={[
          { valor: PREGUNTAR, etiqueta: 'Preguntar cada vez', detalle: 'Con el diálogo del sistema' },
          ...[...nombres].map(valor => ({
            valor,
            etiqueta: valor,
            detalle:
              !instaladas || instaladas.some(({ nombre }) => nombre === valor)
                ? 'Imprime sin preguntar'
                : 'Ya no está instalada',
          })),
        ]}
        alCambiar={nombre => void ajustes.cambiar({ [ajuste]: nombre })}
      />
      {instaladas?.length === 0 && (
        <Nota>No hay impresoras instaladas en este equipo. Instálala primero en el sistema.</Nota>
      )}
    </>
  )
})
