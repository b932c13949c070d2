/*
 * Offers to fill in SAT product keys that aren't valid, suggested from the names of the listed
 * products. The chip appears while the list is filtered by its SAT errors and at least one visible
 * product has a suggestion. Pressing it asks for confirmation, then writes the changes in portions
 * while progress is shown, and reports how many were done.
 */
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { esClaveProdServValida } from '#business/supplier/datosSat'
import { claveSatSugerida } from '#features/autoparts/familiasSat'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { porPorciones } from '#ui/files/porPorciones'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

/** What each is, as far as its name tells. The unit by which it is sold stays. */
export const clavesPorPoner = (articulos: readonly Articulo[]) =>
  articulos.flatMap(visto => {
    // A valid key is left as it is, even where the name would suggest another.
    const claveProdServ = esClaveProdServValida(visto.claveProdServ)
      ? undefined
      : claveSatSugerida(visto.nombre)
    // Without a suggestion the product drops out, so the chip can count fewer than the list shows.
    return claveProdServ ? [{ visto, cambios: { claveProdServ } }] : []
  })

/**
 * Needs at least one request, since the question quotes the first as its example; the chip that
 * calls this isn't shown for none.
 */
async function poner(pedidos: ReturnType<typeof clavesPorPoner>) {
  const [primero] = pedidos
  const articulos = contar(pedidos.length, ['artículo', 'artículos'])
  const si = await confirmar(
    `¿Poner su clave SAT a ${articulos}?`,
    `Por su nombre se sabe qué son, como «${primero!.visto.nombre}»: ${primero!.cambios.claveProdServ}. Puedes corregirlas después.`,
    { confirmar: 'Poner claves' },
  )
  if (!si) return
  const puestas = await ejecutarConProgreso('Poniendo claves SAT…', progreso =>
    porPorciones(pedidos, progreso, porcion => obtenerServicioArticulos().actualizarArticulos(porcion)),
  )
  avisarHecho(`${contar(puestas, ['artículo', 'artículos'])} con clave SAT`)
}

/** Beside the filter for what can't be invoiced: a parts counter has hundreds of those after its first list. */
export const BotonClavesSat = observer(({ lista: { lista } }: { lista: ControladorListaArticulos }) => {
  // Under other filters no names are looked up.
  const pedidos = lista.tieneFiltro('sat_error') ? clavesPorPoner(lista.visibles) : []
  return pedidos.length > 0 ? (
    <FichaFiltro
      etiqueta="Poner claves sugeridas"
      icono="auto_fix_high"
      cuenta={pedidos.length}
      activo={false}
      alCambiar={() => poner(pedidos)}
    />
  ) : null
})
