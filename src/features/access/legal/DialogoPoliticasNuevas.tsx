/*
 * Asks for the acceptance of new documents and gives the answer as a plain boolean. The tick lives
 * in the dialog's own state and unlocks the main button, which closes the dialog with true. It
 * shows what it is given; storing the acceptance is up to the caller.
 */
import { useState } from 'react'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BloqueDocumentosLegales } from './BloqueDocumentosLegales'
import type { DocumentoLegal } from './DocumentoLegal'

interface PropsPoliticas {
  documentos: readonly DocumentoLegal[]
  cerrar: (aceptados?: boolean) => void
}

function DialogoPoliticasNuevas({ documentos, cerrar }: PropsPoliticas) {
  const [aceptados, setAceptados] = useState(false)
  return (
    <MarcoDialogo
      titulo="Políticas nuevas"
      icono="policy_outlined"
      cerrar={() => cerrar()}
      principal={{
        etiqueta: 'Aceptar y continuar',
        deshabilitada: !aceptados,
        alPresionar: () => cerrar(true),
      }}
    >
      <p>Para seguir sincronizando con la nube, revisa y acepta estos documentos.</p>
      <BloqueDocumentosLegales documentos={documentos} aceptados={aceptados} alCambiar={setAceptados} />
    </MarcoDialogo>
  )
}

/**
 * Closing by the frame resolves to undefined, which the strict comparison turns into false: a
 * dismissed question counts as a refusal.
 */
export const preguntarPoliticas = async (documentos: readonly DocumentoLegal[]): Promise<boolean> =>
  (await abrirDialogo<boolean>(cerrar => (
    <DialogoPoliticasNuevas documentos={documentos} cerrar={cerrar} />
  ))) === true
