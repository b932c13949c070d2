/*
 * Lets somebody read legal documents and accept them all with one tick. The tick is owned by the
 * parent: its value comes in through the props and a change goes out through the callback, with
 * nothing kept here. Reading opens a separate dialog that loads the text when it appears and
 * leaves the tick as it was.
 */
import FormHelperText from '@mui/material/FormHelperText'
import { useEffect, useState } from 'react'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { Casilla } from '#ui/fields/Casilla'
import { type DocumentoLegal, textoDocumentoLegal, tituloDocumento } from './DocumentoLegal'
import { EnlaceLegal } from './EnlaceLegal'

interface PropsDocumentos {
  documentos: readonly DocumentoLegal[]
  aceptados: boolean
  alCambiar: (aceptados: boolean) => void
  /** Why nothing goes on without them. */
  error?: string
}

/** The documents that an account stands on, each to be read, all to be accepted with one tick. */
export function BloqueDocumentosLegales({ documentos, aceptados, alCambiar, error }: PropsDocumentos) {
  // With an empty list the tick disappears too, so a parent must not wait for an acceptance that
  // can't be given here.
  if (!documentos.length) return null
  return (
    <div style={{ margin: '4px 0 8px' }}>
      {documentos.map(documento => (
        <div key={documento.id} style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
          <span style={{ flex: 1 }}>
            {tituloDocumento(documento)} <small>Versión {documento.version}</small>
          </span>
          <Boton variante="texto" etiqueta="Leer" alPresionar={() => void leer(documento)} />
        </div>
      ))}
      <Casilla
        etiqueta={`Acepto los términos y aviso de privacidad vigentes (${documentos.length} doc.)`}
        valor={aceptados}
        alCambiar={alCambiar}
        falta={Boolean(error)}
      />
      {error && (
        <FormHelperText error role="alert" sx={{ fontSize: 14 }}>
          {error}
        </FormHelperText>
      )}
      <EnlaceLegal etiqueta="También en la web" />
    </div>
  )
}

/**
 * The inner arrow drops whatever the frame passes on closing, so the dialog ends without a result.
 */
const leer = (documento: DocumentoLegal) =>
  abrirDialogo(cerrar => <LecturaDocumento documento={documento} cerrar={() => cerrar()} />)

function LecturaDocumento({ documento, cerrar }: { documento: DocumentoLegal; cerrar: () => void }) {
  // Stands there until the request ends, with either outcome.
  const [texto, setTexto] = useState('Cargando…')
  useEffect(() => {
    // The second handler catches a failed load; a load that succeeds with an empty text gets a
    // message of its own.
    textoDocumentoLegal(documento).then(
      leido => setTexto(leido || 'Este documento no tiene texto publicado aún.'),
      () => setTexto('No se pudo cargar el documento. Revisa tu conexión.'),
    )
  }, [documento])
  return (
    <MarcoDialogo titulo={tituloDocumento(documento)} cerrar={cerrar} cancelar="Cerrar">
      <div style={{ whiteSpace: 'pre-wrap' }}>{texto}</div>
    </MarcoDialogo>
  )
}
