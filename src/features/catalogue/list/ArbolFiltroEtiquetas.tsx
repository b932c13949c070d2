/*
 * Draws the catalogue's tags as foldable sections of groups and chips, by which products are
 * filtered. The choice itself belongs to the caller: it comes in as a map, and each press on a
 * chip or a checkbox hands a new map to alCambiar. Chips, group checkboxes and section checkboxes
 * all go through alternarTodas, with one tag or many. The sections come from seccionesEtiquetas,
 * by department and search text; each keeps for itself only whether it is open.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Casilla } from '#ui/fields/Casilla'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { Icono } from '#ui/text/Icono'
import { crearNodo } from '../taxonomy/accionesTaxonomia'
import { etiquetaDeNodo } from '../taxonomy/clasificar'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { type SeccionFiltro, seccionesEtiquetas } from '../taxonomy/seccionesEtiquetas'

/**
 * Keyed by the number of the tag's node, with the tag in the form products carry. Read-only, so a
 * change is always a new map.
 */
export type EtiquetasElegidas = ReadonlyMap<number, EtiquetaArticulo>

/**
 * The min() keeps a column from being wider than its container: 300 px give one column of 300,
 * while 1000 px give two, as three would need 1040 with their gaps.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  gridTemplateColumns: 'repeat(auto-fill, minmax(min(100%, 340px), 1fr))',
  alignItems: 'start',
  '& section': { padding: '6px 12px 10px', borderRadius: 14, background: palette.background.paper },
  '& h2': { margin: 0, fontSize: 14, flex: '1 1 0', minWidth: 0, overflowWrap: 'anywhere' },
  '& h2 button': {
    justifyContent: 'space-between',
    gap: 8,
    width: '100%',
    minHeight: 36,
    font: 'inherit',
    textAlign: 'start',
    borderRadius: 8,
    '&.Mui-focusVisible': { outline: `2px solid ${palette.marca.acento}` },
  },
  '& .linea': { display: 'flex', alignItems: 'center', gap: 4 },
  '& .linea:has(input)': { marginLeft: -9 },
  '& .grupo': { fontSize: 13, fontWeight: 600, color: palette.text.secondary },
  '& .fichas': { display: 'flex', flexWrap: 'wrap', gap: 6 },
}))

/** The tags of these, all of them on or off. */
function alternarTodas(elegidas: EtiquetasElegidas, etiquetas: readonly NodoTaxonomia[]): EtiquetasElegidas {
  const { arbol } = obtenerListaTaxonomia()
  // A copy: the caller's map stays as it was, and the new one can be told from it.
  const nuevas = new Map(elegidas)
  // Only if all are chosen are they taken out; otherwise the missing ones are added. With two of
  // three chosen, the first press completes them and the second removes all three. An empty list
  // counts as complete, but then the loop has nothing to do.
  const todas = etiquetas.every(etiqueta => elegidas.has(numeroDeNodo(etiqueta)))
  for (const etiqueta of etiquetas)
    if (todas) nuevas.delete(numeroDeNodo(etiqueta))
    else nuevas.set(numeroDeNodo(etiqueta), etiquetaDeNodo(etiqueta, arbol))
  return nuevas
}

/**
 * departamento and texto are used up by the tree; the rest is passed on to each section as it is.
 */
interface PropsArbol {
  elegidas: EtiquetasElegidas
  alCambiar: (elegidas: EtiquetasElegidas) => void
  departamento?: string
  texto: string
  /** The product that is being looked at: what it has is marked. */
  articulo?: Articulo
}

/** So many at a glance need no folding. */
const POCAS = 24

/**
 * Put on the chip of each tag that the given product already has, whether or not that tag is
 * chosen.
 */
export const ICONO_SUYA = 'inventory_2_outlined'

const Departamento = styled('strong')({ display: 'flex', alignItems: 'center', gap: 5, fontSize: 13 })

/** Why the tags of the others aren't there. */
export const DepartamentoDeEtiquetas = ({ nombre }: { nombre?: string }) =>
  nombre ? (
    <Departamento>
      <Icono nombre="apartment_outlined" tamano={16} /> {nombre}
    </Departamento>
  ) : null

/** All tags by which products can be found, at their place in the catalogue; whole groups and places at once, too. */
export const ArbolFiltroEtiquetas = observer(({ departamento, texto, ...props }: PropsArbol) => {
  // conVacios has the same condition as the button that adds a tag to a group.
  const secciones = seccionesEtiquetas(obtenerListaTaxonomia().arbol, {
    departamento,
    texto,
    conVacios: puedeEditarArticulos(),
  })
  // A search that found nothing names its text; blanks alone count as no search and get the
  // general message.
  if (!secciones.length)
    return (
      <p>
        {texto.trim()
          ? `No hay etiquetas que coincidan con «${texto.trim()}».`
          : 'No hay etiquetas disponibles para este filtro.'}
      </p>
    )
  // The Set counts a tag once even if several sections hold it. With 24 different tags all
  // sections start open; with 25 they start folded, unless there is a search text, a single
  // section or a chosen tag inside.
  const pocas = new Set(secciones.flatMap(({ etiquetas }) => etiquetas)).size <= POCAS
  return (
    <Marco>
      {secciones.map(seccion => (
        <Seccion
          key={`${seccion.clave} ${texto}`}
          seccion={seccion}
          abierta={texto.trim() !== '' || pocas || secciones.length === 1}
          {...props}
        />
      ))}
    </Marco>
  )
})

interface PropsSeccion extends Pick<PropsArbol, 'elegidas' | 'alCambiar' | 'articulo'> {
  seccion: SeccionFiltro
  /**
   * Only how the section starts; afterwards its own button decides.
   */
  abierta: boolean
}

const Seccion = observer((props: PropsSeccion) => {
  const { seccion, elegidas, alCambiar, articulo, abierta: alInicio } = props
  const { titulo, grupos, etiquetas: todas } = seccion
  const elegida = (etiqueta: NodoTaxonomia) => elegidas.has(numeroDeNodo(etiqueta))
  // Worked out only when the section is mounted. That is why its key contains the search text:
  // each change of the text mounts it anew, so that a search opens it and clearing the text brings
  // back the usual start. A section with a chosen tag starts open, or the choice would be hidden.
  const [abierta, setAbierta] = useState(
    () => alInicio || grupos.some(({ etiquetas }) => etiquetas.some(elegida)),
  )
  /** A new tag is looked for at once: the list shows what still needs it. */
  const agregar = async (grupo: string) => {
    // The new tag goes under the group's own node, found by the group's key.
    const nueva = await crearNodo('etiqueta', { padre: obtenerListaTaxonomia().arbol.nodo(grupo) })
    // Nothing created leaves the choice alone. A new tag isn't in the map yet, so alternarTodas
    // can only turn it on.
    if (nueva) alCambiar(alternarTodas(elegidas, [nueva]))
  }
  const casilla = (nombre: string, etiquetas: readonly NodoTaxonomia[]) => {
    // Without tags, 0 of 0 would show as a ticked box.
    if (!etiquetas.length) return null
    // Of five tags, two chosen make the box partial, five make it ticked, and none leaves it
    // empty.
    const cuantas = etiquetas.filter(elegida).length
    return (
      <Casilla
        solo
        etiqueta={`Todas las de ${nombre}`}
        valor={cuantas === etiquetas.length}
        parcial={cuantas > 0 && cuantas < etiquetas.length}
        alCambiar={() => alCambiar(alternarTodas(elegidas, etiquetas))}
      />
    )
  }
  // A section without groups has nothing to unfold, so its title is plain text and not a button.
  return (
    <section aria-label={titulo}>
      <div className="linea">
        {casilla(titulo, todas)}
        <h2>
          {grupos.length === 0 ? (
            titulo
          ) : (
            <ButtonBase
              {...marca('boton', titulo)}
              aria-expanded={abierta}
              onClick={() => setAbierta(!abierta)}
            >
              {titulo}
              <Icono nombre={abierta ? 'expand_less' : 'expand_more'} tamano={20} />
            </ButtonBase>
          )}
        </h2>
      </div>
      {abierta &&
        grupos.map(({ clave, titulo: nombre, etiquetas }) => (
          <div key={clave}>
            <div className="linea">
              {casilla(nombre, etiquetas)}
              <span className="grupo">{nombre}</span>
              {puedeEditarArticulos() && (
                <BotonIcono
                  icono="add_circle_outline"
                  etiqueta={`Agregar etiqueta en ${nombre}`}
                  tamano={18}
                  alPresionar={() => agregar(clave)}
                />
              )}
            </div>
            <div className="fichas">
              {etiquetas.map(etiqueta => (
                <FichaFiltro
                  key={etiqueta.idUuid}
                  etiqueta={etiqueta.nombre}
                  icono={
                    articulo?.etiquetas.some(suya => suya.idEtiqueta === numeroDeNodo(etiqueta))
                      ? ICONO_SUYA
                      : undefined
                  }
                  activo={elegida(etiqueta)}
                  alCambiar={() => alCambiar(alternarTodas(elegidas, [etiqueta]))}
                />
              ))}
            </div>
          </div>
        ))}
    </section>
  )
})
