import type { Interruptores } from '#nav/access/modulos'
import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { mosaicosInicio } from '#shell/home/mosaicosInicio'

/** A business area that can be pinned to the bottom bar; the rest of it is that of its tile on the home screen. */
interface FilaAtajo {
  clave: string
  titulo: string
  ruta: string
}

export interface AtajoBarra extends FilaAtajo {
  icono: string
}

export const MAXIMO_ATAJOS = 5

// biome-ignore format: a table
export const catalogoAtajos: readonly FilaAtajo[] = [
  { clave: 'clientes', titulo: 'Clientes', ruta: '/menu-principal-clientes' },
  { clave: 'almacen', titulo: 'Almacén', ruta: '/menu-almacen' },
  { clave: 'reportes', titulo: 'Reportes', ruta: '/menu-reportes' },
  { clave: 'proveedores', titulo: 'Proveedores', ruta: '/menu-principal-proveedores' },
  { clave: 'cobranza', titulo: 'Cobranza', ruta: '/cobranza' },
  { clave: 'deudas', titulo: 'Deudas', ruta: '/deudas' },
  { clave: 'historial_cortes', titulo: 'Cortes', ruta: '/historial-cortes' },
  { clave: 'etiquetas', titulo: 'Etiquetas', ruta: '/etiquetas' },
  { clave: 'agenda_crm', titulo: 'Agenda', ruta: '/crm-agenda' },
  { clave: 'licencias', titulo: 'Licencias', ruta: '/menu-principal-licencias' },
  { clave: 'configuracion', titulo: 'Config', ruta: '/configuracion' },
  { clave: 'modulos', titulo: 'Módulos', ruta: '/modulos-vavo' },
]

/** Keys of the catalogue, each once and no more than fit; anything else in the list is left out. */
export function limpiarAtajos(lista: unknown): string[] {
  if (!Array.isArray(lista)) return []
  const claves = lista.filter(clave => typeof clave === 'string').map(clave => clave.trim())
  return [...new Set(claves)]
    .filter(clave => catalogoAtajos.some(atajo => atajo.clave === clave))
    .slice(0, MAXIMO_ATAJOS)
}

/** What a user may pin: the areas whose tiles he has. */
export function atajosOfrecidos(perfil: PerfilAcceso, interruptores: Interruptores): AtajoBarra[] {
  const mosaicos = mosaicosInicio(perfil, interruptores)
  return catalogoAtajos.flatMap(atajo => {
    const mosaico = mosaicos.find(({ ruta }) => ruta === atajo.ruta)
    return mosaico ? { ...atajo, icono: mosaico.icono } : []
  })
}
