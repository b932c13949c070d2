/*
 * Asks for the name of a new business and for consent to the legal documents. The name and the
 * consent live in local state until the dialog closes. The result goes out through one callback,
 * whose argument tells confirming from cancelling.
 */
import { useState } from 'react'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { BloqueDocumentosLegales } from '../legal/BloqueDocumentosLegales'
import type { DocumentoLegal } from '../legal/DocumentoLegal'

interface PropsCrearNegocio {
  correo: string
  /** Its name, where this device knows it already. */
  propuesto: string
  documentos: readonly DocumentoLegal[]
  /**
   * Gets the trimmed name when confirmed and no argument when dismissed, so a caller must take
   * undefined as cancelled.
   */
  cerrar: (nombre?: string) => void
}

/** Somebody whom Google vouches for and nobody knows yet: all that is missing is the business. */
export function DialogoCrearNegocio({ correo, propuesto, documentos, cerrar }: PropsCrearNegocio) {
  const [nombre, setNombre] = useState(propuesto)
  const [aceptados, setAceptados] = useState(false)
  // A name of blanks alone counts as missing. Consent is needed only where there are documents:
  // with an empty list, "Ana" is enough.
  const falta = !nombre.trim() || (documentos.length > 0 && !aceptados)
  return (
    <MarcoDialogo
      titulo="Crear tu negocio"
      icono="add_business"
      cerrar={() => cerrar()}
      principal={{
        etiqueta: 'Crear y entrar',
        deshabilitada: falta,
        alPresionar: () => cerrar(nombre.trim()),
      }}
    >
      <p style={{ marginTop: 0, overflowWrap: 'anywhere' }}>Cuenta: {correo}</p>
      <CampoTexto
        etiqueta="Nombre del negocio"
        pista="Ej. Abarrotes Tiendora"
        valor={nombre}
        alCambiar={setNombre}
        autoFocus
      />
      <BloqueDocumentosLegales documentos={documentos} aceptados={aceptados} alCambiar={setAceptados} />
    </MarcoDialogo>
  )
}
