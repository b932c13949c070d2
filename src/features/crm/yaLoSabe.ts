import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { nacimientoDe } from '#data/database/ids'
import { columna, type RegistroDe } from '#data/records/columna'

/** Who changed its time last, and when he did. */
export const COLUMNAS_FIJADA = {
  fijo: columna.referencia('id_usuario_fijo'),
  fijadaEn: columna.fecha('fijada_en'),
}
type Fijada = Pick<RegistroDe<typeof COLUMNAS_FIJADA>, keyof typeof COLUMNAS_FIJADA>

/** To be saved where its time is another one than before. */
export const fijadaAhora = (): Fijada => ({ fijo: obtenerListaUsuarios().yo, fijadaEn: new Date() })

/**
 * Its time was over when it was noted, as where nobody chose one, or when it was put off to that day: whoever did that needs no
 * reminder. `uuid`: of what was noted, which tells when.
 */
export function yaLoSabe(
  { creador, fijo, fijadaEn }: Fijada & { creador: string },
  uuid: string,
  momento: Date,
): boolean {
  const hizo = (persona: string, cuando?: Date) =>
    cuando !== undefined && momento <= cuando && persona !== '' && obtenerListaUsuarios().esMio(persona)
  return hizo(creador, nacimientoDe(uuid)) || hizo(fijo, fijadaEn)
}
