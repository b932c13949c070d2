import { compareShallow, reaction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { oirALosDemas } from '#data/sync/oirALosDemas'
import { avisoError, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { hoy } from '#ui/hoy'
import { cobrarVencidos } from './ListaCargosAuto'

const seguro = (cuantos: number) =>
  confirmar(
    'Cargos automáticos',
    `Hay ${cuantos} cargos por anotar de golpe. Revisa que la fecha de este equipo sea correcta antes de seguir.`,
    { confirmar: 'Anotarlos' },
  )

/** Charges what has fallen due, and says so. */
export async function cobrarYAvisar(): Promise<void> {
  const cuantos = await cobrarVencidos(seguro)
  if (!cuantos) return
  mostrarBannerAviso({
    titulo: 'Cargos automáticos',
    mensaje: cuantos === 1 ? 'Se anotó 1 cargo en su cinta.' : `Se anotaron ${cuantos} cargos en sus cintas.`,
    tono: 'info',
    segundos: 5,
  })
}

/** What falls due is charged when the program starts, and when a day begins while it runs. The answer ends it. */
export const cobrarCadaDia = (): (() => void) =>
  reaction(
    () => [hoy().toDateString(), baseLocalAbierta()] as const,
    async ([, base]) => {
      if (!base) return
      try {
        await oirALosDemas()
        await cobrarYAvisar()
      } catch (error) {
        // Who has left the business meanwhile charges there when he is back.
        if (baseLocalAbierta() === base)
          await avisoError('No se pudieron anotar los cargos automáticos de hoy.', { error })
      }
    },
    { fireImmediately: true, equals: compareShallow },
  )
