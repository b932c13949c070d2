import { conEspera, esperaInternet } from '#data/sync/operaciones'
import { avisarHecho, mostrarBannerAviso } from './avisos'

/** Something is saved; without a line he also reads that the others hear of it later, under the title `pendiente`: that takes more time. */
export function avisarGuardado(hecho: string, pendiente: string, titulo?: string): void {
  if (esperaInternet())
    mostrarBannerAviso({ titulo: pendiente, mensaje: conEspera(hecho), tono: 'exito', segundos: 6 })
  else avisarHecho(hecho, titulo)
}
