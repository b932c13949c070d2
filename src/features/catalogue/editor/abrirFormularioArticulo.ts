import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { seUsanFichas } from '#features/autoparts/DatosFicha'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirEmergente } from '#nav/routes/navegador'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { obtenerListaVariantes } from '../ListaVariantes'
import { listasRelaciones } from '../relations/relaciones'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { PrecargaArticulo } from './DatosArticulo'

const FormularioArticulo = vistaPerezosa(
  async () => (await import('./FormularioArticulo')).FormularioArticulo,
)

/** The form begins with what these know. */
export const prepararEditor = (): Promise<unknown> =>
  Promise.all([
    obtenerListaTaxonomia().carga,
    obtenerListaVariantes().carga,
    seUsanFichas() && obtenerRefacciones().cargar(),
    ...listasRelaciones().map(lista => lista.carga),
  ])

/** The form to add a product or, given one, to change it. Answers the saved product. */
export async function abrirFormularioArticulo({
  articulo,
  precarga,
  completo,
}: {
  articulo?: Articulo
  precarga?: PrecargaArticulo
  /** With all that is known of it, not only what the counter needs. */
  completo?: boolean
} = {}): Promise<Articulo | undefined> {
  if (!puedeEditarArticulos()) {
    void avisoAdvertencia('No tienes permiso para alta o edición de artículos.', { titulo: 'Sin permiso' })
    return undefined
  }
  await prepararEditor()
  return abrirEmergente<Articulo>(
    cerrar => createElement(FormularioArticulo, { articulo, precarga, completo, cerrar }),
    {
      tipo: 'dialogo',
      nombre: 'formulario-articulo',
    },
  )
}
