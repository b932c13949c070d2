import { esDeLaPorteria } from '#data/access/Porteria'
import type { AlmacenSecretos } from '#platform/AlmacenSecretos'

/** What a page may keep. Who comes in, and by what, isn't its business. */
export function secretosDePagina(secretos: AlmacenSecretos): AlmacenSecretos {
  const permitido = (nombre: string) => {
    if (esDeLaPorteria(nombre)) throw new Error('Eso lo guarda quien cuida la entrada')
  }
  return {
    leer: async nombre => {
      permitido(nombre)
      return secretos.leer(nombre)
    },
    guardar: async (nombre, valor) => {
      permitido(nombre)
      return secretos.guardar(nombre, valor)
    },
    borrar: async nombre => {
      permitido(nombre)
      return secretos.borrar(nombre)
    },
  }
}
