/*
 * Shows the groups of tags offered for a product and lets the user mark, search, fold and create
 * them. The caller decides which groups are offered; the search text and the folding live here,
 * while the chosen tags are kept as uuids in the editor's form. Marking goes through the functions
 * of etiquetasEditor, which write to that form, and the observers then draw the new choice. The
 * search field appears only when the offered tags are many, and its text decides both which groups
 * are listed and whether they stand open.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { Icono } from '#ui/text/Icono'
import { crearNodo } from '../taxonomy/accionesTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import type { EditorArticulo } from './EditorArticulo'
import { alternarGrupo, buscarEtiquetas, type GrupoOfrecido, marcarEtiqueta } from './etiquetasEditor'

/** So many at a glance need neither folding nor a search. */
const POCAS = 24

/**
 * The head takes the full width, so in this wrapping row the tags start on the line beneath it. It
 * grows to 40 px where the pointer is coarse, to be hit with a finger.
 */
const Grupo = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 6,
  '& > .cabeza': {
    display: 'flex',
    alignItems: 'center',
    gap: 2,
    width: '100%',
    minHeight: 28,
    padding: 0,
    fontSize: 13,
    fontWeight: 600,
    textAlign: 'start',
    color: palette.text.secondary,
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, borderRadius: 6 },
    '@media (pointer: coarse)': { minHeight: 40 },
  },
}))

interface PropsEtiquetas {
  editor: EditorArticulo
  grupos: readonly GrupoOfrecido[]
}

/** The tags that a product of that place may have: many of them fold, and are found by their name. */
export const EtiquetasArticulo = observer(({ editor: { formulario: f }, grupos }: PropsEtiquetas) => {
  const [texto, setTexto] = useState('')
  // Holds the groups turned away from their starting state, not the open ones. With 30 tags in all
  // the groups start folded and a uuid in here means open; with 10 they start open and the same
  // uuid means folded.
  const [vueltos, setVueltos] = useState<ReadonlySet<string>>(new Set())
  // Counts the tags of all groups together, before any search, so typing doesn't change the
  // answer. 24 still count as few, 25 as many.
  const muchas = grupos.reduce((suma, { etiquetas }) => suma + etiquetas.length, 0) > POCAS
  const visibles = buscarEtiquetas(grupos, texto)
  // Blanks alone count as no search: groups then keep their own folding and submitting the field
  // does nothing.
  const buscada = texto.trim()

  // Takes the first match that the product doesn't have yet, in the order shown, so submitting
  // twice never falls on a tag already chosen. The text is cleared even if no such tag is left.
  const elegirPrimera = () => {
    const primera = visibles
      .flatMap(({ etiquetas }) => etiquetas)
      .find(({ idUuid }) => !f.datos.etiquetas.includes(idUuid))
    if (primera) marcarEtiqueta(f, primera)
    setTexto('')
  }
  const plegar = (uuid: string) => {
    // A copy, because React compares state by identity and would skip the redraw if the same set
    // were changed in place.
    const otros = new Set(vueltos)
    // delete answers false when the uuid wasn't there, and only then is it added: one call flips
    // it either way.
    if (!otros.delete(uuid)) otros.add(uuid)
    setVueltos(otros)
  }
  // The searched words become the name handed on for the new tag. If no tag comes back the text
  // stays, so nothing typed is lost; otherwise the tag is marked on the product and the search
  // ends.
  const nueva = async (grupo: NodoTaxonomia) => {
    const etiqueta = await crearNodo('etiqueta', { padre: grupo, nombre: buscada })
    if (!etiqueta) return
    marcarEtiqueta(f, etiqueta)
    setTexto('')
  }

  return (
    <>
      {muchas && (
        <div data-enter-propio={buscada ? '' : undefined}>
          <CampoBuscador
            enFormulario
            pista="Buscar etiqueta…"
            valor={texto}
            alCambiar={setTexto}
            alEnviar={buscada ? elegirPrimera : undefined}
            compacto
          />
        </div>
      )}
      {buscada && !visibles.length && <span>No hay etiquetas que coincidan con «{buscada}».</span>}
      {visibles.map(ofrecido => {
        const { idUuid } = ofrecido.grupo
        return (
          <GrupoEtiquetas
            key={idUuid}
            de={f}
            ofrecido={ofrecido}
            abierto={buscada !== '' || muchas === vueltos.has(idUuid)}
            conTodas={!buscada}
            alPlegar={() => plegar(idUuid)}
            alCrear={() => nueva(ofrecido.grupo)}
          />
        )
      })}
    </>
  )
})

type FormularioArticulo = EditorArticulo['formulario']

interface PropsGrupo {
  de: FormularioArticulo
  ofrecido: GrupoOfrecido
  abierto: boolean
  /** Offers to take all of them at once. */
  conTodas: boolean
  alPlegar: () => void
  alCrear: () => void
}

/**
 * Folding hides only the tags that aren't chosen, and the number in a folded head counts all of
 * the group's tags. «Todas» needs an open group of two or more tags that allows several, and is
 * left out during a search, when the user is after single tags. A group marked as ajeno gets no
 * button for new tags.
 */
const GrupoEtiquetas = observer(({ de: f, ofrecido, abierto, conTodas, alPlegar, alCrear }: PropsGrupo) => {
  const { titulo, etiquetas, soloUna, ajeno } = ofrecido
  // Looks in the form at each drawing, so a tag marked elsewhere, by the search for instance,
  // shows here too.
  const elegida = ({ idUuid }: NodoTaxonomia) => f.datos.etiquetas.includes(idUuid)
  return (
    <Grupo role="group" aria-label={titulo}>
      <button type="button" className="cabeza" aria-expanded={abierto} onClick={alPlegar}>
        <Icono nombre={abierto ? 'expand_more' : 'chevron_right'} tamano={18} />
        {titulo}
        {!abierto && etiquetas.length > 0 && ` · ${etiquetas.length}`}
        {soloUna && ' · solo una'}
      </button>
      {abierto && conTodas && !soloUna && etiquetas.length > 1 && (
        <FichaFiltro
          etiqueta="Todas"
          icono="done_all"
          activo={etiquetas.every(elegida)}
          alCambiar={() => f.cambiar('etiquetas', alternarGrupo(f.datos.etiquetas, etiquetas))}
        />
      )}
      {/* What the product has shows also where the others are folded. */}
      {etiquetas
        .filter(etiqueta => abierto || elegida(etiqueta))
        .map(etiqueta => (
          <FichaFiltro
            key={etiqueta.idUuid}
            etiqueta={etiqueta.nombre}
            activo={elegida(etiqueta)}
            alCambiar={() => marcarEtiqueta(f, etiqueta)}
          />
        ))}
      {abierto && !ajeno && <Boton icono="add" etiqueta="Nueva" variante="texto" alPresionar={alCrear} />}
    </Grupo>
  )
})
