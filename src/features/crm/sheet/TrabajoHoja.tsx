/*
 * Holds the parts of a sheet in which the work is proved: the written report, the photos and the
 * two signatures. The texts and the signers' names belong to the form they share and are saved
 * with it, while images are kept under the sheet's uuid through helpers made from it. A signature
 * comes last in its order: name, saved sheet, then the drawing, so that nobody signs for data that
 * isn't stored yet.
 */
import { styled } from '@mui/material/styles'
import { when } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { urlAdjunto } from '#data/cloud/urls'
import { marca } from '#nav/keyboard/marcas'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { EnFila } from '#ui/fields/Par'
import { SeccionEvidencias } from '#ui/files/SeccionEvidencias'
import { Campo } from '#ui/forms/Campo'
import { pedirFirma } from '#ui/images/evidencias'
import { Imagen } from '#ui/images/Imagen'
import { abrirVisorImagen } from '#ui/images/visores'
import { Seccion } from '#ui/pages/Seccion'
import { EditorHtml } from '#ui/rich-text/EditorHtml'
import { EtiquetaEstado } from '#ui/text/EtiquetaEstado'
import { Icono } from '#ui/text/Icono'
import { TextoHtml } from '#ui/text/TextoHtml'
import { CAMBIO_TRAS_FIRMA, cambioTrasFirma } from '../cambioTrasFirma'
import { nombreEnHoja, obtenerListaHojas } from '../ListaHojas'
import type { EdicionHoja } from './EdicionHoja'
import {
  type Firmante,
  firmaDe,
  firmaVigente,
  fotosDe,
  guardarFirma,
  nombresDeFirmas,
} from './evidenciasHoja'
import { guardarImagenDe } from './imagenesInforme'

/**
 * `hoja` is the sheet's uuid here and not its record; a part that needs the record looks it up in
 * the list.
 */
interface Props {
  f: EdicionHoja['f']
  hoja: string
}

/**
 * Shows the report as text until somebody presses the button, then as an editor for as long as the
 * page stays open. Losing the right to edit brings the text back at once, whatever `editando`
 * says. An empty report reads "Sin informe" only where it can't be written; elsewhere the button
 * to write it is enough.
 */
export const Informe = observer(({ f, hoja }: Props) => {
  const [editando, setEditando] = useState(false)
  // Made once when mounted, so the editor gets the same function on every render; it stays bound
  // to the uuid it began with.
  const [guardarImagen] = useState(() => guardarImagenDe(hoja))
  const { informe } = f.datos
  return (
    <Seccion titulo="Trabajo realizado" icono="description_outlined">
      {editando && f.puedeEditar ? (
        <EditorHtml
          valor={informe}
          alCambiar={html => f.cambiar('informe', html)}
          guardarImagen={guardarImagen}
          etiqueta="Informe de visita / servicio"
          pista="Qué encontraste y qué se hizo. Puedes pegar desde Word."
          altura={280}
          autoFocus
        />
      ) : (
        <>
          {informe ? <TextoHtml texto={informe} /> : !f.puedeEditar && <small>Sin informe</small>}
          {f.puedeEditar && (
            <div>
              <Boton
                icono={informe ? 'edit_outlined' : 'add'}
                etiqueta={informe ? 'Editar informe' : 'Escribir informe'}
                variante="texto"
                alPresionar={() => setEditando(true)}
              />
            </div>
          )}
        </>
      )}
      <Campo de={f} campo="observaciones" etiqueta="Observaciones de campo" lineas={3} />
    </Seccion>
  )
})

export const Evidencias = observer(({ f, hoja }: Props) => {
  // One collection for the whole life of the component, not a new one at each render.
  const [fotos] = useState(() => fotosDe(hoja))
  return (
    <SeccionEvidencias
      titulo="Evidencias"
      pista="Toca una foto para editar observación, anotar o reemplazarla (se conserva el texto)."
      de={fotos}
      puedeEditar={f.puedeEditar}
    />
  )
})

/**
 * A real button, so the signature can be reached and opened with the keyboard. Its background
 * stays white in any theme, like paper, while border and focus outline follow the palette.
 */
const Papel = styled('button')(({ theme: { palette } }) => ({
  width: 'min(100%, 280px)',
  height: 100,
  padding: 4,
  border: `1px solid ${palette.divider}`,
  borderRadius: 8,
  backgroundColor: '#fff',
  color: '#424242',
  '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
}))

/** All of it, as it was written: who looks at the sheet sees who has signed. */
const ImagenFirma = ({ titulo, referencia }: { titulo: string; referencia: string }) => (
  <Papel
    {...marca('tarjeta', 'Ver firma')}
    type="button"
    aria-label="Ver firma"
    onClick={() => void abrirVisorImagen({ url: referencia, nombre: titulo })}
  >
    <Imagen
      referencia={referencia}
      ajuste="contain"
      etiqueta="Firma"
      sustituto={<Icono nombre="broken_image_outlined" tamano={32} />}
    />
  </Papel>
)

/**
 * One signature with the name that goes with it, for the customer or for whoever did the work.
 * `quien` decides the form field, the labels and the stored image; the order of the steps is the
 * same for both.
 */
const Firma = observer(({ f, hoja, quien }: Props & { quien: Firmante }) => {
  const [firma] = useState(() => firmaDe(hoja, quien))
  const deCliente = quien === 'cliente'
  const usuarios = obtenerListaUsuarios()
  const titulo = deCliente ? 'Firma del cliente' : 'Firma de quien realizó'
  // Runs on a press, after the render has finished, which is why it may use `conocido` although
  // that is declared further down.
  const firmar = async () => {
    const campo = deCliente ? 'firmaCliente' : 'firmaTecnico'
    // Who holds the phone has done the work; the customer may have somebody sign for him, who types his name.
    if (!f.datos[campo].trim()) f.cambiar(campo, deCliente ? conocido : usuarios.nombreDe(usuarios.yo))
    // He signs for what is saved.
    await when(() => !f.guardando)
    // An untouched form goes straight on to the drawing. A save that fails ends it here, before
    // anybody is asked to sign.
    if (f.tocado && !(await f.guardar())) return
    const bytes = await pedirFirma(titulo)
    // Cancelled, no signature is stored and an earlier one stays; the name filled in above has
    // already been saved.
    if (!bytes) return
    await guardarFirma(hoja, quien, bytes)
    avisarHecho(deCliente ? 'Firma del cliente guardada' : 'Firma del técnico guardada')
  }
  const actual = obtenerListaHojas().porUuid(hoja)
  // `aqui` wins over `deOtro`: the first is shown from `firma.portada`, the second is a reference
  // that `urlAdjunto` turns into an address. Either of them makes the button say "Firmar otra
  // vez".
  const { aqui, deOtro } = firmaVigente(hoja, quien)
  const firmada = aqui || Boolean(deOtro)
  // Empty for the technician, which also keeps the "Usar cliente" button away from that section.
  // For the customer the button shows until the typed name equals this one.
  const conocido = deCliente ? nombreEnHoja(f.datos) : ''
  // For the hint, both names are blanked over the typed data before `nombresDeFirmas` is asked, so
  // it answers with the name used by default and not with the one just typed.
  return (
    <Seccion titulo={titulo} icono="draw">
      {deCliente && actual && cambioTrasFirma(actual) && (
        <div>
          <EtiquetaEstado texto={CAMBIO_TRAS_FIRMA} activa />
        </div>
      )}
      <Campo
        de={f}
        campo={deCliente ? 'firmaCliente' : 'firmaTecnico'}
        etiqueta={deCliente ? 'Nombre del cliente' : 'Nombre del técnico / instalador'}
        // Whose name the paper bears while nobody types another one.
        pista={
          actual && nombresDeFirmas({ ...actual, ...f.datos, firmaCliente: '', firmaTecnico: '' })[quien]
        }
        ayuda={
          deCliente ? 'Sale en el pie del PDF junto a la firma' : 'Sale en el PDF en “Realizó el servicio”'
        }
      />
      {firmada && (
        <ImagenFirma titulo={titulo} referencia={aqui ? firma.portada : deOtro && urlAdjunto(deOtro)} />
      )}
      {f.puedeEditar && (
        <EnFila>
          <Boton icono="draw" etiqueta={firmada ? 'Firmar otra vez' : 'Firmar'} alPresionar={firmar} />
          {conocido && f.datos.firmaCliente !== conocido && (
            <Boton
              etiqueta="Usar cliente"
              variante="texto"
              alPresionar={() => f.cambiar('firmaCliente', conocido)}
            />
          )}
        </EnFila>
      )}
    </Seccion>
  )
})

/**
 * Both work on the same form, so signing one also saves the name typed for the other.
 */
export const Firmas = (props: Props) => (
  <>
    <Firma {...props} quien="cliente" />
    <Firma {...props} quien="tecnico" />
  </>
)
