/*
 * Puts a button by the product list that searches the catalogue with a photo and leads the list to
 * the product found. A press picks the photo, runs the image search and settles on one match: with
 * two or more the user chooses in a dialog, with one it is taken at once, with none a notice says
 * so. The match then sets the search text and the selection of the list controller that was passed
 * in. A failed search ends in a notice.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { precioHoy } from '#business/price/precioHoy'
import { hayCuentaIa, mensajeIa } from '#data/cloud/mensajeIa'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import type { ArchivoElegido } from '#platform/Sistema'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { contar } from '#ui/lists/NombreRegistros'
import { vibrarAlEscanear } from '#ui/scanner/vibrarAlEscanear'
import { formatearDinero } from '#ui/text/formato'
import {
  buscarPorImagen,
  type CoincidenciaImagen,
  elegirFotoBuscada,
  type ResultadoBusquedaImagen,
} from '../search/buscarPorImagen'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

const TITULO = 'Búsqueda por imagen'

const Buscada = styled('div')({
  display: 'flex',
  alignItems: 'center',
  gap: 12,
  padding: '0 20px 10px',
  fontSize: 13,
  '& img': { width: 56, height: 56, borderRadius: 8, objectFit: 'cover' },
})

/** The photo itself, for as long as it is shown. */
function useFoto({ bytes, tipo }: ArchivoElegido): string | undefined {
  // Undefined on the first render, because the address is made in the effect; the dialog leaves
  // out the image until then.
  const [url, setUrl] = useState<string>()
  useEffect(() => {
    const nueva = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: tipo }))
    setUrl(nueva)
    // An object URL keeps its blob in memory until it is revoked, so it goes when the photo
    // changes or the dialog closes.
    return () => URL.revokeObjectURL(nueva)
  }, [bytes, tipo])
  return url
}

interface PropsParecidos extends ResultadoBusquedaImagen {
  foto: ArchivoElegido
  /**
   * Called without a match, it means that the user cancelled.
   */
  cerrar: (elegida?: CoincidenciaImagen) => void
}

const Parecidos = ({ foto, coincidencias, nota, cerrar }: PropsParecidos) => {
  const url = useFoto(foto)
  return (
    <MarcoDialogo
      titulo={contar(coincidencias.length, ['coincidencia', 'coincidencias'])}
      icono="image_search"
      sinMargen
      cancelar="Cancelar"
      cerrar={() => cerrar()}
    >
      <Buscada>
        {url && <img src={url} alt="La foto que buscaste" />}
        <span>
          Toca el artículo correcto
          {nota && <div>{nota}</div>}
        </span>
      </Buscada>
      <ListaVirtual
        etiqueta="Artículos parecidos"
        guiada
        elementos={coincidencias}
        clave={({ articulo }) => articulo.idUuid}
        nombre={({ articulo }) => articulo.nombre}
        alto={66}
        separacion={0}
        altoMaximo="min(480px, 60dvh)"
        alAbrir={cerrar}
        dibujar={({ articulo, porcentaje, imagen }) => (
          <FilaLista
            inicio={<RetratoArticulo articulo={articulo} url={imagen} lado={56} />}
            titulo={articulo.nombre}
            datos={[
              claveDePieza(articulo),
              articulo.sku && `SKU ${articulo.sku}`,
              formatearDinero(precioHoy(articulo).pagado),
            ]}
            cifra={`${porcentaje}%`}
          />
        )}
      />
    </MarcoDialogo>
  )
}

/** Which product it is; the user says so where several look like it. */
async function reconocer(foto: ArchivoElegido): Promise<CoincidenciaImagen | undefined> {
  const resultado = await buscarPorImagen(foto)
  const { coincidencias, nota } = resultado
  const [primera, otra] = coincidencias
  // A second match is enough to ask. The dialog shows the note itself, so the notice below is left
  // for one match or none.
  if (otra)
    return abrirDialogo<CoincidenciaImagen>(
      cerrar => <Parecidos foto={foto} {...resultado} cerrar={cerrar} />,
      'busqueda-por-imagen',
    )
  const dicho = primera
    ? `Coincidencia ${primera.porcentaje}%: ${primera.articulo.nombre}`
    : 'Sin coincidencias en el catálogo'
  // Empty parts drop out before joining: without a note the text is just «Coincidencia 90%:
  // Martillo», with no separator after it.
  mostrarAviso(TITULO, [dicho, nota].filter(Boolean).join('. '), { segundos: 6 })
  return primera
}

/** Finds a product by how it looks: for a part without a number, or a package without its code. */
export const BotonBuscarFoto = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  if (!hayCuentaIa()) return null
  const buscar = async () => {
    const foto = await elegirFotoBuscada()
    if (!foto) return
    try {
      const hallada = await reconocer(foto)
      // Cancelled in the dialog, or nothing matched and the notice has said so.
      if (!hallada) return
      const { articulo } = hallada
      vibrarAlEscanear()
      // A SKU of blanks trims to nothing, so the name is searched instead.
      lista.buscarTexto(articulo.sku.trim() || articulo.nombre)
      // Comes after the search, which may list several products and can move the selection by
      // itself.
      lista.elegir(articulo)
    } catch (error) {
      mostrarAviso(TITULO, mensajeIa(error, 'No se pudo buscar por imagen'), { error, segundos: 6 })
    }
  }
  return <BotonIcono icono="image_search" etiqueta="Buscar por imagen" tamano={20} alPresionar={buscar} />
})
