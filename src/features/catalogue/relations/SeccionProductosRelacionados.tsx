/*
 * Edits the links of a product inside its form. Nothing here writes to the stores of links:
 * adding, moving and removing each put a new array into the form field "relacionados", and saving
 * the form does the rest. Links are joined with the product list and the groups for display, then
 * shown under one heading per group name. Copying to other products is the exception, since
 * copiarAProductos acts at once on the links as they stand in the form.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { obtenerGruposCompatibilidad, type RelacionArticulo } from '#features/autoparts/ListaRelaciones'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FilaLista } from '#ui/lists/FilaLista'
import { compararNombres } from '#ui/text/compararNombres'
import type { EditorArticulo } from '../editor/EditorArticulo'
import { Plegada } from '../editor/SeccionesMenores'
import { elegirArticulo } from '../picker/elegirArticulo'
import { SIN_RELACION } from './compatibles'
import { copiarAProductos, elegirPestana } from './relacionar'

/** One more link, to a product that the user picks. */
async function elegirRelacionado(
  actuales: readonly RelacionArticulo[],
  articulo?: Articulo,
): Promise<RelacionArticulo | undefined> {
  // Leaves out the product itself and those already linked. Moving and removing find a link by
  // idProducto alone, so a second link to the same product would change along with the first.
  const ya = new Set([articulo?.idUuid, ...actuales.map(({ idProducto }) => idProducto)])
  const otro = await elegirArticulo('Buscar producto relacionado', '', {
    entra: ({ idUuid }) => !ya.has(idUuid),
    conServicios: true,
  })
  // Leaving the product picker gives undefined here too, so the one check below covers both
  // dialogs and otro is certain to exist after it.
  const idGrupo = otro && (await elegirPestana(otro))
  // An empty idGrupo is a valid answer, "no group", hence the comparison with undefined. The
  // heading on the other product's side, idGrupoInverso, starts empty and is chosen from that
  // product's form.
  return idGrupo === undefined ? undefined : { idProducto: otro!.idUuid, idGrupo, idGrupoInverso: '' }
}

const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  '& p, & h3': { margin: 0, fontSize: 13, color: palette.text.secondary },
  '& .hacer': { display: 'flex', flexWrap: 'wrap', gap: 8 },
}))

/** Which products go with this one, in its form: saved together with it. */
export const SeccionProductosRelacionados = observer(({ editor }: { editor: EditorArticulo }) => {
  const { formulario: f, articulo } = editor
  const { relacionados } = f.datos
  // Replaces the whole array; the links in it are not altered in place.
  const poner = (ahora: readonly RelacionArticulo[]) => f.cambiar('relacionados', ahora)
  const agregar = async () => {
    const nueva = await elegirRelacionado(f.datos.relacionados, articulo)
    // The field is read again after the dialogs, so whatever changed in the form while they were
    // open is kept.
    if (nueva) poner([...f.datos.relacionados, nueva])
  }
  const moverA = async ({ idProducto, idGrupo: actual }: RelacionArticulo, otro: Articulo) => {
    const idGrupo = await elegirPestana(otro, actual)
    // Choosing no group gives '', which must be stored; only undefined, from leaving the dialog,
    // changes nothing. The spread keeps idGrupoInverso, the choice made on the other side.
    if (idGrupo !== undefined)
      poner(f.datos.relacionados.map(r => (r.idProducto === idProducto ? { ...r, idGrupo } : r)))
  }
  const conArticulo = relacionados
    .flatMap(relacion => {
      // A link whose product cannot be found is not drawn, yet it stays in the form's data. With
      // three links and one of them unresolved, the summary says "2 vinculados".
      const otro = buscar('ListaArticulos').porUuid(relacion.idProducto)
      // A link without a group, or with one that is no longer found, falls under SIN_RELACION.
      const grupo = obtenerGruposCompatibilidad().porUuid(relacion.idGrupo)?.nombre ?? SIN_RELACION
      return otro ? [{ relacion, otro, grupo }] : []
    })
    .sort((a, b) => compararNombres(a.otro.nombre, b.otro.nombre))
  // Headings are told apart by name, so groups of the same name share one section. SIN_RELACION is
  // sorted among them like any other name.
  const grupos = [...new Set(conArticulo.map(({ grupo }) => grupo))].sort(compararNombres)
  const cuantos = conArticulo.length
  return (
    <Plegada
      editor={editor}
      titulo="Productos relacionados"
      subtitulo="Compatibilidad y accesorios sugeridos"
      icono="hub_outlined"
      resumen={cuantos ? `${cuantos} vinculado${cuantos === 1 ? '' : 's'}` : 'Opcional'}
      campos={['relacionados']}
      abierta={cuantos > 0}
    >
      <Marco>
        <p>Para pares específicos. La compatibilidad masiva se configura con etiquetas.</p>
        {grupos.map(grupo => (
          <section key={grupo} aria-label={grupo}>
            <h3>{grupo}</h3>
            {conArticulo
              .filter(uno => uno.grupo === grupo)
              .map(({ relacion, otro }) => (
                <Relacionado
                  key={otro.idUuid}
                  articulo={otro}
                  alMover={() => moverA(relacion, otro)}
                  alQuitar={() => poner(f.datos.relacionados.filter(r => r.idProducto !== otro.idUuid))}
                />
              ))}
          </section>
        ))}
        <div className="hacer">
          <Boton variante="tonal" icono="add" etiqueta="Agregar producto relacionado" alPresionar={agregar} />
          {cuantos > 0 && (
            <Boton
              icono="content_copy"
              etiqueta="Copiar a productos"
              alPresionar={() => copiarAProductos(f.datos.relacionados, articulo)}
            />
          )}
        </div>
      </Marco>
    </Plegada>
  )
})

/**
 * What a row needs: the linked product and its two actions, which the section binds to that one
 * link.
 */
interface PropsRelacionado {
  articulo: Articulo
  alMover: () => unknown
  alQuitar: () => void
}

const Relacionado = observer(({ articulo, alMover, alQuitar }: PropsRelacionado) => (
  <FilaLista
    completa
    inicio={<RetratoArticulo articulo={articulo} lado={34} />}
    titulo={articulo.nombre}
    datos={[articulo.sku]}
    final={
      <>
        <BotonIcono
          icono="drive_file_move_outlined"
          etiqueta={`Cambiar el grupo de ${articulo.nombre}`}
          tamano={20}
          alPresionar={alMover}
        />
        <BotonIcono icono="close" etiqueta={`Quitar ${articulo.nombre}`} tamano={20} alPresionar={alQuitar} />
      </>
    }
  />
))
