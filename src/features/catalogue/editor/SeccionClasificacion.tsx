/*
 * Lets the user place a product in the catalogue, step by step from department to category, and
 * choose its tags. Department, category and tags are kept in the form; the subcategory is only
 * local state that filters the groups of tags. At each drawing the nodes are looked up again in
 * the taxonomy tree, and the groups, hints and buttons follow from them. A change of place goes
 * through one chain, department to category to tags, so that what lies deeper is settled after
 * what lies above.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { EnFila } from '#ui/fields/Par'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { esGlobales } from '../taxonomy/ArbolTaxonomia'
import { crearDondeQuepa, crearEtiquetaGlobal, crearNodo } from '../taxonomy/accionesTaxonomia'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import type { EditorArticulo } from './EditorArticulo'
import { EtiquetasArticulo } from './EtiquetasArticulo'
import {
  etiquetasQueSiguen,
  type GrupoOfrecido,
  gruposAjenos,
  gruposAplicables,
  marcarEtiqueta,
  subcategoriaDeEtiquetas,
  subcategoriasDe,
} from './etiquetasEditor'

/**
 * The list takes the width that is left and the button its own; aligned at the end, the button
 * stands level with the field instead of its label.
 */
const Eleccion = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) auto',
  gap: 8,
  alignItems: 'end',
})

interface PropsPaso {
  editor: EditorArticulo
  campo: 'departamento' | 'categoria'
  etiqueta: string
  /**
   * Serves both as the hint and as the name of the empty option, which takes the choice back.
   */
  ninguno: string
  nodos: readonly NodoTaxonomia[]
  /**
   * Takes the place of the field's own change handler, being set after the spread: a choice here
   * must also settle what depends on it.
   */
  alElegir: (uuid: string) => void
  crear: { etiqueta: string; alPresionar: () => void }
}

/** One step down into the catalogue, with the way to a place that isn't there yet. */
const PasoClasificacion = observer(
  ({ editor, campo, etiqueta, ninguno, nodos, alElegir, crear }: PropsPaso) => (
    <MarcoDeCampo de={editor.formulario} campo={campo}>
      {deCampo => (
        <Eleccion>
          <Desplegable
            {...deCampo}
            alCambiar={alElegir}
            etiqueta={etiqueta}
            pista={ninguno}
            opciones={[{ valor: '', etiqueta: ninguno }, ...opcionesDeNodos(nodos)]}
          />
          <Boton icono="add" variante="texto" {...crear} />
        </Eleccion>
      )}
    </MarcoDeCampo>
  ),
)

/**
 * With no hint to give the element stays empty and is hidden, so it leaves no gap in the section.
 */
const Pista = styled('small')(({ theme: { palette } }) => ({
  fontSize: 13,
  color: palette.text.secondary,
  '&:empty': { display: 'none' },
}))

interface Hay {
  departamento?: NodoTaxonomia
  categoria?: NodoTaxonomia
  categorias: readonly NodoTaxonomia[]
  grupos: readonly GrupoOfrecido[]
}

/** The next step where there is nothing to choose from. */
function queSigue({ departamento, categoria, categorias, grupos }: Hay): string | undefined {
  // The order counts: each test assumes that the ones before it passed, so the first thing lacking
  // from the top down is the one told.
  if (!obtenerListaTaxonomia().arbol.departamentos.length)
    return 'Aún no hay departamentos. Crea uno con el botón Nuevo.'
  if (!departamento) return 'Elige o crea un departamento para agregar categorias.'
  // A department without categories skips this hint, since there is nothing to pick; the test for
  // groups then decides.
  if (!categoria && categorias.length)
    return 'Elige una categoría para ver sus grupos y los globales (ej. 110v / 220v).'
  if (!grupos.length) return 'No hay grupos/etiquetas con este filtro. Crea un grupo o una etiqueta.'
  return undefined
}

/**
 * Called only while drawing, so the component above can use it although it is defined further
 * down.
 */
const opcionesDeNodos = (nodos: readonly NodoTaxonomia[]) =>
  nodos.map(({ idUuid, nombre }) => ({ valor: idUuid, etiqueta: nombre }))

interface PropsNuevos {
  editor: EditorArticulo
  grupos: readonly GrupoOfrecido[]
  /** Where the product lives, as far down as it is known. */
  lugar: Partial<Record<'departamento' | 'categoria' | 'subcategoria', NodoTaxonomia>>
  alCrearSubcategoria: (uuid: string) => void
}

/** Whatever the catalogue still lacks at the product's place. */
const NuevosAqui = observer(
  ({ editor: { formulario: f }, grupos, lugar, alCrearSubcategoria }: PropsNuevos) => {
    const { departamento, categoria } = lugar
    // New groups and tags are offered the deepest place known: the subcategory if one is picked,
    // else the category, else the department. It is undefined when none is chosen.
    const masHondo = lugar.subcategoria ?? categoria ?? departamento
    /** The next group belongs to it. */
    const nuevaSubcategoria = async () => {
      // A category is surely there, because the button is drawn only with one. The new subcategory
      // is then picked as the filter.
      const nueva = await crearNodo('subcategoria', { padre: categoria })
      if (nueva) alCrearSubcategoria(nueva.idUuid)
    }
    /** What is for a whole place has no subgroups. */
    const enteros = grupos.filter(({ grupo }) => grupo.nivel === 'grupo' && !esGlobales(grupo))
    // The parent is handed on only when there is no doubt: with one such group it is that one,
    // with two or more it is left undefined.
    const nuevoSubgrupo = () =>
      crearNodo('subgrupo', { padre: enteros.length === 1 ? enteros[0]!.grupo : undefined })
    const nuevoGrupo = () => crearNodo('grupo', { padre: masHondo })
    const nuevaEtiqueta = async () => {
      // With a place known the tag is made for that whole place; without one, crearDondeQuepa
      // takes over. Either way a tag that comes back is marked on the product at once.
      const nueva = await (masHondo ? crearEtiquetaGlobal(masHondo) : crearDondeQuepa('etiqueta'))
      if (nueva) marcarEtiqueta(f, nueva)
    }

    return (
      <EnFila>
        {categoria && (
          <Boton
            icono="account_tree_outlined"
            etiqueta="Nueva subcategoría"
            variante="texto"
            alPresionar={nuevaSubcategoria}
          />
        )}
        <Boton icono="create_new_folder" etiqueta="Nuevo grupo" variante="texto" alPresionar={nuevoGrupo} />
        {enteros.length > 0 && (
          <Boton
            icono="folder_open_outlined"
            etiqueta="Nuevo subgrupo"
            variante="texto"
            alPresionar={nuevoSubgrupo}
          />
        )}
        <Boton icono="new_label" etiqueta="Nueva etiqueta" variante="texto" alPresionar={nuevaEtiqueta} />
      </EnFila>
    )
  },
)

/** Where a product lives in the catalogue, and the tags by which it is found. */
export const SeccionClasificacion = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f } = editor
  const { datos } = f
  const { arbol } = obtenerListaTaxonomia()
  const departamento = arbol.nodo(datos.departamento)
  const categoria = arbol.nodo(datos.categoria)
  // Where a product is already it stays, hidden or not.
  const ofrecible = (nodo: NodoTaxonomia) => !nodo.oculto || nodo === departamento || nodo === categoria
  // Categories exist only below a department, so without one the list is empty and its step isn't
  // drawn.
  const categorias = departamento ? arbol.de(departamento, 'categoria').filter(ofrecible) : []
  /** Only narrows the tags down: the product keeps these, and they tell it. */
  const [elegida, setElegida] = useState(() => subcategoriaDeEtiquetas(arbol, datos))
  const subcategorias = subcategoriasDe(arbol, datos)
  // Looked up among the subcategories of the present place, so a uuid left from another category
  // finds nothing. The filter then falls back to all by itself and needs no reset when the place
  // changes.
  const subcategoria = subcategorias.find(({ idUuid }) => idUuid === elegida)
  // The applicable groups alone steer the hint and the creating buttons. Those from gruposAjenos
  // are added only for the list of tags.
  const grupos = gruposAplicables(arbol, datos, subcategoria)

  const ponerCategoria = (uuid: string) => {
    // The category is written first because etiquetasQueSiguen reads the form to tell which tags
    // go on. The other way round it would judge them by the old category.
    f.cambiar('categoria', uuid)
    f.cambiar('etiquetas', etiquetasQueSiguen(arbol, f.datos))
  }
  const ponerDepartamento = (uuid: string) => {
    f.cambiar('departamento', uuid)
    // A category belongs to its department, so a new department empties it. This also sorts out
    // the tags, once both fields have their new values.
    ponerCategoria('')
  }
  const nuevoDepartamento = async () => {
    const nuevo = await crearNodo('departamento')
    // Goes through the same path as picking from the list, so a new department clears the category
    // too.
    if (nuevo) ponerDepartamento(nuevo.idUuid)
  }
  const nuevaCategoria = async () => {
    // Without a department the new category would have no parent to go under, so a notice is shown
    // and nothing is created.
    if (!departamento)
      return mostrarAviso('Departamento', 'Elige o crea un departamento antes de crear una categoría')
    const nueva = await crearNodo('categoria', { padre: departamento })
    // It may have been put into another one: the product stays where it is.
    if (nueva?.en.departamento === f.datos.departamento) ponerCategoria(nueva.idUuid)
  }

  return (
    <Seccion titulo="Dónde vive el artículo" icono="account_tree_outlined">
      <PasoClasificacion
        editor={editor}
        campo="departamento"
        etiqueta="Departamento"
        ninguno="Sin departamento"
        nodos={arbol.departamentos.filter(ofrecible)}
        alElegir={ponerDepartamento}
        crear={{ etiqueta: 'Nuevo', alPresionar: nuevoDepartamento }}
      />
      {departamento && (
        <PasoClasificacion
          editor={editor}
          campo="categoria"
          etiqueta="Categoría"
          ninguno="Sin categoría"
          nodos={categorias}
          alElegir={ponerCategoria}
          crear={{ etiqueta: 'Nueva', alPresionar: nuevaCategoria }}
        />
      )}
      {subcategorias.length > 0 && (
        <Desplegable
          etiqueta="Subcategoría"
          valor={subcategoria?.idUuid ?? ''}
          alCambiar={setElegida}
          opciones={[{ valor: '', etiqueta: 'Todas / sin filtrar' }, ...opcionesDeNodos(subcategorias)]}
        />
      )}
      <Pista>{queSigue({ departamento, categoria, categorias, grupos })}</Pista>
      <EtiquetasArticulo editor={editor} grupos={[...grupos, ...gruposAjenos(arbol, datos, grupos)]} />
      <NuevosAqui
        editor={editor}
        grupos={grupos}
        lugar={{ departamento, categoria, subcategoria }}
        alCrearSubcategoria={setElegida}
      />
    </Seccion>
  )
})
