/*
 * Holds the news texts by build and picks those that fall between two builds. The tours offered at
 * the time of the call decide which items remain, so the same range can give different results for
 * different users.
 */
import { recorridosOfrecidos } from '../tours/CatalogoRecorridos'

interface Novedad {
  /**
   * Serves as the React key within its batch, so it must not repeat there.
   */
  id: string
  titulo: string
  resumen: string
  /** Under "Cómo usarlo". */
  uso: string
  /** The tour that shows it. */
  recorrido?: string
}

export interface LoteNovedades {
  /** The first build that has them: `compilacion` in `package.json`, which each release raises. */
  compilacion: number
  /**
   * Also the React key of the batch in the news sheet. Several batches may share a build, as the
   * two of build 2 do, so their titles have to differ.
   */
  titulo: string
  novedades: readonly Novedad[]
}

/**
 * Shown in this order; nothing sorts it by build.
 */
const CATALOGO: readonly LoteNovedades[] = [
  {
    compilacion: 2,
    titulo: 'Ayuda guiada y Novedades',
    novedades: [
      {
        id: 'hub_ayuda',
        titulo: 'Centro de Ayuda en la app',
        resumen: 'Ya no hace falta adivinar: hay recorridos paso a paso de las tareas más comunes.',
        uso: 'Abre Ayuda desde el inicio, la búsqueda o Configuración. Elige un recorrido y pulsa Siguiente en cada paso. Si quieres, toca Ir ahí para abrir la pantalla.',
      },
      {
        id: 'novedades_al_actualizar',
        titulo: 'Novedades al actualizar',
        resumen:
          'Cuando salga una mejora, la app te cuenta qué cambió y cómo usarlo la primera vez que abras el inicio.',
        uso: 'Tras actualizar, al entrar verás esta hoja. Puedes leerla, abrir un recorrido o pulsar Entendido. También está en Ayuda → Novedades.',
      },
      {
        id: 'primera_venta_tour',
        titulo: 'Recorrido: tu primera venta',
        resumen: 'Tres pasos cortos: abrir Vender, agregar producto y cobrar.',
        uso: 'Desde Ayuda abre «Tu primera venta», o espera a que salga sola la primera vez en el inicio.',
        recorrido: 'primera_venta',
      },
    ],
  },
  {
    compilacion: 2,
    titulo: 'Atajos en la barra',
    novedades: [
      {
        id: 'atajos_barra_shell',
        titulo: 'Fija tus módulos en la barra',
        resumen:
          'En Windows y en la web ancha, después de Crear aparece Agregar (+) para poner Almacén, Clientes, Reportes y más (hasta 5).',
        uso: 'Toca Agregar, elige el módulo. Mantén pulsado (o clic derecho) el atajo para quitarlo de la barra.',
      },
    ],
  },
]

/** What came after the one build, up to the other; without tours that whoever works here can't follow. */
export const novedadesEntre = (
  desde: number,
  hasta: number,
  catalogo: readonly LoteNovedades[] = CATALOGO,
): readonly LoteNovedades[] => {
  const ofrecidos = recorridosOfrecidos().map(({ id }) => id)
  // The lower bound is excluded and the upper one included: from 1 to 2 gives both batches, from 2
  // to 2 none. Each batch is copied before its items are filtered, so the catalogue stays whole
  // for the next call. Empty batches are dropped last, because the tour filter may have emptied
  // them.
  return catalogo
    .filter(({ compilacion }) => compilacion > desde && compilacion <= hasta)
    .map(lote => ({
      ...lote,
      novedades: lote.novedades.filter(({ recorrido }) => !recorrido || ofrecidos.includes(recorrido)),
    }))
    .filter(({ novedades }) => novedades.length > 0)
}
