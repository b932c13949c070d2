import { type Interruptores, identidadDeModulo, moduloActivo } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { cumple, tienePermiso } from '#nav/access/permisos'
import { buscarPagina, mosaicos, paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'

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

/** The menu of an area only for those who may work with it; the others go straight to its list. */
const RUTA_CON_CLAVE: Record<string, string> = { '/menu-principal-articulos': 'pag.articulos.menu' }

type Mosaico = ReturnType<typeof mosaicos>[number]

const destino = ({ ruta, tab }: Mosaico, perfil: PerfilAcceso): (() => unknown) | undefined => {
  const clave = RUTA_CON_CLAVE[ruta]
  if (buscarPagina(ruta)?.tab !== tab && paginaLista(ruta) && (!clave || tienePermiso(clave, perfil)))
    return () => abrirRuta(ruta)
  if (tab) return () => buscar('EstadoPestanasVentas').irAPestanaShell(tab)
  return paginaLista(ruta) ? () => abrirRuta(ruta) : undefined
}

/** The tiles of a user, in their first order: what is switched on, what he may see, and what opens. */
export const mosaicosInicio = (perfil: PerfilAcceso, interruptores: Interruptores): MosaicoInicio[] =>
  mosaicos().flatMap(mosaico => {
    const {
      ruta,
      modulo = '',
      titulo,
      icono,
      color = identidadDeModulo(modulo).color,
      marca,
      insignia,
    } = mosaico
    const accion = destino(mosaico, perfil)
    const encendido = !modulo || moduloActivo(interruptores, modulo)
    if (!accion || !encendido || !cumple(mosaico, perfil)) return []
    return { titulo, ruta, icono, color, marca, insignia, accion }
  })
