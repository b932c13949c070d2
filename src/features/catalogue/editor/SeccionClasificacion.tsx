import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { Seccion } from '#ui/pages/Seccion'
import { crearEtiquetaGlobal, crearNodo } from '../taxonomy/accionesTaxonomia'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { EditorArticulo } from './EditorArticulo'
import { EtiquetasArticulo } from './EtiquetasArticulo'
import {
  etiquetasQueSiguen,
  gruposAplicables,
  subcategoriaDeEtiquetas,
  subcategoriasDe,
} from './etiquetasEditor'

const Eleccion = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) auto',
  gap: 8,
  alignItems: 'end',
})

/** Where a product lives in the catalogue, and the tags by which it is found. */
export const SeccionClasificacion = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f } = editor
  const { datos } = f
  const { arbol } = obtenerListaTaxonomia()
  const departamento = arbol.nodo(datos.departamento)
  const categoria = arbol.nodo(datos.categoria)
  const categorias = departamento ? arbol.de(departamento, 'categoria').filter(arbol.seVe) : []
  /** Only narrows the tags down: the product keeps these, and they tell it. */
  const [elegida, setElegida] = useState(() => subcategoriaDeEtiquetas(arbol, datos))
  const subcategorias = subcategoriasDe(arbol, datos)
  const subcategoria = subcategorias.find(({ idUuid }) => idUuid === elegida)
  const grupos = gruposAplicables(arbol, datos, subcategoria)
  const lugar = subcategoria ?? categoria ?? departamento

  const ponerCategoria = (uuid: string) => {
    f.cambiar('categoria', uuid)
    f.cambiar('etiquetas', etiquetasQueSiguen(arbol, f.datos))
  }
  const ponerDepartamento = (uuid: string) => {
    f.cambiar('departamento', uuid)
    ponerCategoria('')
  }
  const nuevoDepartamento = async () => {
    const nuevo = await crearNodo('departamento')
    if (nuevo) ponerDepartamento(nuevo.idUuid)
  }
  const nuevaCategoria = async () => {
    if (!departamento)
      return mostrarAviso('Departamento', 'Elige o crea un departamento antes de crear una categoría')
    const nueva = await crearNodo('categoria', { padre: departamento })
    if (nueva) ponerCategoria(nueva.idUuid)
  }
  /** The next group belongs to it. */
  const nuevaSubcategoria = async () => {
    const nueva = await crearNodo('subcategoria', { padre: categoria })
    if (nueva) setElegida(nueva.idUuid)
  }
  const nuevoSubgrupo = () => {
    const enteros = grupos.filter(({ grupo }) => grupo.nivel === 'grupo')
    return crearNodo('subgrupo', { padre: enteros.length === 1 ? enteros[0]!.grupo : undefined })
  }
  const nuevoGrupo = () => crearNodo('grupo', { padre: lugar })
  const nuevaGlobal = async () => {
    const nueva = lugar && (await crearEtiquetaGlobal(lugar))
    if (nueva) f.cambiar('etiquetas', [...f.datos.etiquetas, nueva.idUuid])
  }

  return (
    <Seccion titulo="Dónde vive el artículo" icono="account_tree_outlined">
      <MarcoDeCampo de={f} campo="departamento">
        {campo => (
          <Eleccion>
            <Desplegable
              {...campo}
              alCambiar={ponerDepartamento}
              etiqueta="Departamento"
              pista="Sin departamento"
              opciones={[
                { valor: '', etiqueta: 'Sin departamento' },
                ...arbol.departamentos
                  .filter(uno => !uno.oculto || uno === departamento)
                  .map(uno => ({ valor: uno.idUuid, etiqueta: uno.nombre })),
              ]}
            />
            <Boton icono="add" etiqueta="Nuevo" variante="texto" alPresionar={nuevoDepartamento} />
          </Eleccion>
        )}
      </MarcoDeCampo>
      {departamento && (
        <MarcoDeCampo de={f} campo="categoria">
          {campo => (
            <Eleccion>
              <Desplegable
                {...campo}
                alCambiar={ponerCategoria}
                etiqueta="Categoría"
                pista="Sin categoría"
                opciones={[
                  { valor: '', etiqueta: 'Sin categoría' },
                  ...categorias.map(una => ({ valor: una.idUuid, etiqueta: una.nombre })),
                ]}
              />
              <Boton icono="add" etiqueta="Nueva" variante="texto" alPresionar={nuevaCategoria} />
            </Eleccion>
          )}
        </MarcoDeCampo>
      )}
      {subcategorias.length > 0 && (
        <Desplegable
          etiqueta="Subcategoría"
          valor={subcategoria?.idUuid ?? ''}
          alCambiar={setElegida}
          opciones={[
            { valor: '', etiqueta: 'Todas' },
            ...subcategorias.map(una => ({ valor: una.idUuid, etiqueta: una.nombre })),
          ]}
        />
      )}
      <EtiquetasArticulo editor={editor} grupos={grupos} />
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>
        {categoria && (
          <Boton
            icono="account_tree_outlined"
            etiqueta="Nueva subcategoría"
            variante="texto"
            alPresionar={nuevaSubcategoria}
          />
        )}
        <Boton icono="create_new_folder" etiqueta="Nuevo grupo" variante="texto" alPresionar={nuevoGrupo} />
        {grupos.length > 0 && (
          <Boton
            icono="folder_open_outlined"
            etiqueta="Nuevo subgrupo"
            variante="texto"
            alPresionar={nuevoSubgrupo}
          />
        )}
        {departamento && (
          <Boton icono="new_label" etiqueta="Nueva etiqueta" variante="texto" alPresionar={nuevaGlobal} />
        )}
      </div>
    </Seccion>
  )
})
