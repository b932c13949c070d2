import { pedirModulo } from '#features/settings/puertas'
import { type Interruptores, identidadDeModulo, moduloActivo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { cumple, tienePermiso } from '#nav/access/permisos'
import { mosaicos, paginaLista, rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'

/** A tile of the home screen. Its title is also what the stored order knows it by. */
export interface MosaicoInicio {
  titulo: string
  /** Of the page that it stands for. */
  ruta?: string
  icono: string
  color: string
  /** Draws the sign of a brand in place of the icon. */
  marca?: 'whatsapp'
  /** Loads what counts the things that wait behind it. */
  insignia?: () => Promise<() => number>
  accion: () => unknown
}

/**
 * The tiles of a user, in their first order: what is switched on, what he may see, and what opens. A module among `pagados`
 * has its tile also while it is off, which offers to switch it on.
 */
export const mosaicosInicio = (
  perfil: PerfilAcceso,
  interruptores: Interruptores,
  pagados: readonly string[] = [],
): MosaicoInicio[] =>
  mosaicos().flatMap(mosaico => {
    const {
      ruta,
      modulo = '',
      titulo,
      icono,
      color = identidadDeModulo(modulo).color,
      marca,
      insignia,
      sinPermiso,
    } = mosaico
    const destino = sinPermiso && !tienePermiso(sinPermiso.clave, perfil) ? sinPermiso.ruta : ruta
    const encendido = !modulo || moduloActivo(interruptores, modulo)
    const hay = encendido ? paginaLista(destino) : pagados.includes(modulo)
    if (!hay || !rutaPermitidaPorGuardas(destino, perfil) || !cumple(mosaico, perfil)) return []
    const abrir = () => abrirRuta(destino, { enPestana: true })
    const accion = encendido ? abrir : async () => (await pedirModulo(modulo)) && abrir()
    return { titulo, ruta, icono, color, marca, insignia, accion }
  })
