import { reaction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { oirALosDemas } from '#data/sync/oirALosDemas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { avisoError } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { hacerTareasDeSeries } from '../ListaSeriesTareas'

/** Tasks that come again are there when the program starts, and when a day begins while it runs. */
export function repetirCadaDia(): void {
  reaction(
    () => (baseLocalAbierta() && moduloEnUso('tareas') ? `${hoy().toDateString()}` : ''),
    async dia => {
      if (!dia) return
      const base = baseLocalAbierta()
      try {
        await oirALosDemas()
        await hacerTareasDeSeries()
      } catch (error) {
        // Who has left the business meanwhile has them when he is back.
        if (baseLocalAbierta() === base)
          await avisoError('No se pudieron crear las tareas recurrentes de hoy.', { titulo: 'Tareas', error })
      }
    },
    { fireImmediately: true },
  )
}
