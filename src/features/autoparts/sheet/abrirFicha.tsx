/*
 * Opens the technical sheet of an article in a dialog, either to complete the article's own form
 * or to edit the sheet alone. Both ways share one component and differ in what their `guardar`
 * does: the first hands the typed values straight back, the second writes them through the article
 * service. Closing without saving resolves to undefined, which is how callers tell the two endings
 * apart.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Formulario } from '#ui/forms/Formulario'
import { type DatosFicha, datosDeFicha, partesFicha } from '../DatosFicha'
import { sugerirFamiliaSat } from '../familiasSat'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { revisarTocados } from '../revisarFicha'
import { FichaAdemas, FichaUsual } from './CamposFicha'

interface PropsDialogo {
  nombre: string
  articulo?: Articulo
  datos: DatosFicha
  etiqueta: string
  /** The rest stands in the form below. */
  soloAdemas?: boolean
  guardar: (datos: DatosFicha) => Promise<DatosFicha>
  cerrar: (datos?: DatosFicha) => void
}

const DialogoFichaTecnica = observer(
  ({ nombre, articulo, datos, soloAdemas, guardar, ...dialogo }: PropsDialogo) => {
    // `datos` is both the starting value and what `revisarTocados` compares with, so a fault that
    // already stood in an untouched field doesn't block this dialog.
    const [de] = useState(
      () =>
        new Formulario(datos, { revisar: escritos => revisarTocados(escritos, datos, articulo), guardar }),
    )
    // Only shown as a subtitle; nothing is filled in from it.
    const familia = sugerirFamiliaSat(nombre)
    return (
      <DialogoFormulario
        {...dialogo}
        de={de}
        titulo={`Ficha técnica: ${nombre.trim() || 'artículo nuevo'}`}
        subtitulo={
          familia && `SAT sugerido: ${familia.claveProdServ} (${familia.claveUnidad}) · ${familia.etiqueta}`
        }
        icono="build_circle_outlined"
        ancho={760}
      >
        {!soloAdemas && <FichaUsual de={de} articulo={articulo} />}
        <FichaAdemas de={de} />
      </DialogoFormulario>
    )
  },
)

/** What the form of an article has no room for, over that form: what is typed here is saved with that one, and given up with it. */
export const completarFicha = (
  datos: DatosFicha,
  nombre: string,
  articulo?: Articulo,
): Promise<DatosFicha | undefined> =>
  abrirDialogo<DatosFicha>(
    cerrar => (
      <DialogoFichaTecnica
        nombre={nombre}
        articulo={articulo}
        datos={datos}
        etiqueta="Listo"
        soloAdemas
        guardar={async escritos => escritos}
        cerrar={cerrar}
      />
    ),
    'ficha-tecnica',
  )

/** The sheet by itself, saved at once. Answers whether it was. */
export async function editarFicha(articulo: Articulo): Promise<boolean> {
  const refacciones = obtenerRefacciones()
  // The sheet is looked up right below, and before loading a stored one would seem to be missing.
  await refacciones.cargar()
  // Taken before the dialog opens, together with `vistos`: saving needs to know what this user had
  // in view to tell their changes from those of others.
  const vista = refacciones.fichaDe(articulo)
  const vistos = datosDeFicha(articulo)
  const guardado = await abrirDialogo<DatosFicha>(
    cerrar => (
      <DialogoFichaTecnica
        nombre={articulo.nombre}
        articulo={articulo}
        datos={vistos}
        etiqueta="Guardar ficha"
        guardar={async datos => {
          // The location is a field of the article itself; the rest of the sheet goes along in the
          // same save through `ademas`.
          await obtenerServicioArticulos().actualizarArticuloSinConexion(
            articulo,
            { ubicacion: datos.ubicacion },
            { ademas: guardado => partesFicha(guardado, datos, vistos, vista) },
          )
          return datos
        }}
        cerrar={cerrar}
      />
    ),
    'ficha-tecnica',
  )
  return guardado !== undefined
}
