import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { Seccion } from '#ui/pages/Seccion'
import { crearEtiquetaGlobal, crearNodo } from '../taxonomy/accionesTaxonomia'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import type { EditorArticulo } from './EditorArticulo'
import { alternarEtiqueta, alternarGrupo, gruposAplicables } from './etiquetasEditor'

const Eleccion = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) auto',
  gap: 8,
  alignItems: 'end',
})

const Grupo = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 6,
  '& > .nombre': { width: '100%', fontSize: 13, fontWeight: 600, color: palette.text.secondary },
}))

/** Where a product lives in the catalogue, and the tags by which it is found. */
export const SeccionClasificacion = observer(({ editor: { formulario: f } }: { editor: EditorArticulo }) => {
  const { datos } = f
  const { arbol } = obtenerListaTaxonomia()
  const departamento = arbol.nodo(datos.departamento)
  const categoria = arbol.nodo(datos.categoria)
  const categorias = departamento ? arbol.de(departamento, 'categoria').filter(arbol.seVe) : []
  const grupos = gruposAplicables(arbol, datos)

  const ponerCategoria = (uuid: string) => {
    f.cambiar('categoria', uuid)
    f.cambiar('etiquetas', [])
  }
  const ponerDepartamento = (uuid: string) => {
    f.cambiar('departamento', uuid)
    ponerCategoria('')
  }
  const alternar = (etiqueta: NodoTaxonomia) => {
    const { etiquetas, categoria: suya } = alternarEtiqueta(arbol, datos, etiqueta)
    f.cambiar('etiquetas', etiquetas)
    if (suya) f.cambiar('categoria', suya)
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
  const nuevaEtiqueta = async (grupo: NodoTaxonomia) => {
    const nueva = await crearNodo('etiqueta', { padre: grupo })
    if (nueva) f.cambiar('etiquetas', [...f.datos.etiquetas, nueva.idUuid])
  }
  const nuevaSubcategoria = () => crearNodo('subcategoria', { padre: categoria })
  const nuevoSubgrupo = () => {
    const enteros = grupos.filter(({ grupo }) => grupo.nivel === 'grupo')
    return crearNodo('subgrupo', { padre: enteros.length === 1 ? enteros[0]!.grupo : undefined })
  }
  const nuevoGrupo = () => crearNodo('grupo', { padre: categoria ?? departamento })
  const nuevaGlobal = async () => {
    const lugar = categoria ?? departamento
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
      {grupos.map(({ grupo, titulo, etiquetas }) => (
        <Grupo key={grupo.idUuid} role="group" aria-label={titulo}>
          <span className="nombre">
            {titulo}
            {!grupo.permiteMultiples && ' · solo una'}
          </span>
          {grupo.permiteMultiples && etiquetas.length > 1 && (
            <FichaFiltro
              etiqueta="Todas"
              icono="done_all"
              activo={etiquetas.every(({ idUuid }) => datos.etiquetas.includes(idUuid))}
              alCambiar={() => f.cambiar('etiquetas', alternarGrupo(datos.etiquetas, etiquetas))}
            />
          )}
          {etiquetas.map(etiqueta => (
            <FichaFiltro
              key={etiqueta.idUuid}
              etiqueta={etiqueta.nombre}
              activo={datos.etiquetas.includes(etiqueta.idUuid)}
              alCambiar={() => alternar(etiqueta)}
            />
          ))}
          <Boton icono="add" etiqueta="Nueva" variante="texto" alPresionar={() => nuevaEtiqueta(grupo)} />
        </Grupo>
      ))}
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
