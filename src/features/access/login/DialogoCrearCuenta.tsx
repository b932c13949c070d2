/*
 * Collects what a new account needs and hands the outcome to its caller through `cerrar`; it
 * registers nothing itself. What is typed lives in one state object keyed by field name, with the
 * acceptance of the documents and the last failure beside it. Confirming checks all of it
 * together: a failure appears at the field it names and the dialog stays, otherwise the data go
 * out.
 */
import { useState } from 'react'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto, type PropsCampoTexto } from '#ui/fields/CampoTexto'
import { BloqueDocumentosLegales } from '../legal/BloqueDocumentosLegales'
import type { DocumentoLegal } from '../legal/DocumentoLegal'
import { MarcaGoogle } from './MarcaGoogle'
import { revisarCuentaNueva } from './modosLogin'

export interface CuentaNueva {
  correo: string
  nombre: string
  negocio: string
  contrasena: string
}

export interface PropsCrearCuenta {
  /** What is known already. */
  propuesta: Partial<CuentaNueva>
  documentos: readonly DocumentoLegal[]
  conGoogle: boolean
  /**
   * Nothing when he dismisses the dialog, 'google' when he prefers that way in, and the data only
   * once the check has passed.
   */
  cerrar: (datos?: CuentaNueva | 'google') => void
}

/**
 * Shown in this order. `campo` is the key into the state and also what a failure is matched by, so
 * a new field needs its entry in `VACIOS`, too.
 */
const CAMPOS: (Partial<PropsCampoTexto> & { campo: keyof CuentaNueva | 'confirmar' })[] = [
  {
    campo: 'correo',
    etiqueta: 'Correo electrónico',
    tipo: 'correo',
    autocompletar: 'email',
    autoFocus: true,
  },
  { campo: 'nombre', etiqueta: 'Tu nombre', mayusculas: 'palabras', autocompletar: 'name' },
  { campo: 'negocio', etiqueta: 'Nombre del negocio', mayusculas: 'palabras', autocompletar: 'organization' },
  {
    campo: 'contrasena',
    etiqueta: 'Contraseña de la cuenta',
    tipo: 'secreto',
    ayuda: 'Mínimo 10 caracteres. Es distinta del PIN.',
    autocompletar: 'new-password',
  },
  { campo: 'confirmar', etiqueta: 'Confirmar contraseña', tipo: 'secreto', autocompletar: 'new-password' },
]

/**
 * The proposal is laid over this: with only `correo` known, the other four start as empty text.
 */
const VACIOS = { correo: '', nombre: '', negocio: '', contrasena: '', confirmar: '' }

/** Asks for what a new account and its first business need. */
export function DialogoCrearCuenta({ propuesta, documentos, conGoogle, cerrar }: PropsCrearCuenta) {
  const [datos, setDatos] = useState({ ...VACIOS, ...propuesta })
  const [aceptados, setAceptados] = useState(false)
  const [error, setError] = useState<ReturnType<typeof revisarCuentaNueva>>()
  const confirmar = () => {
    // Without documents there is nothing to accept, so an empty list counts as accepted.
    const falla = revisarCuentaNueva({ ...datos, aceptados: aceptados || !documentos.length })
    // Set on success as well, which clears the message of the try before.
    setError(falla)
    if (falla) return
    const { correo, nombre, negocio, contrasena } = datos
    // The password goes out exactly as typed, since spaces may belong to it; ' Ana ' as a name
    // becomes 'Ana'. `confirmar` stays behind.
    cerrar({ correo: correo.trim(), nombre: nombre.trim(), negocio: negocio.trim(), contrasena })
  }
  return (
    <MarcoDialogo
      titulo="Crear tu cuenta"
      icono="person_add_alt"
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Crear y entrar', alPresionar: confirmar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        {conGoogle && (
          <>
            <Boton
              ancho
              dibujo={<MarcaGoogle />}
              etiqueta="Registrarme con Google"
              alPresionar={() => cerrar('google')}
            />
            <div style={{ textAlign: 'center', fontSize: 13 }}>o regístrate con tu correo</div>
          </>
        )}
        {CAMPOS.map(({ campo, ...props }) => (
          <CampoTexto
            key={campo}
            {...props}
            requerido
            sinCorreccion
            valor={datos[campo]}
            alCambiar={valor => setDatos({ ...datos, [campo]: valor })}
            error={error?.campo === campo ? error.mensaje : undefined}
          />
        ))}
        <BloqueDocumentosLegales
          documentos={documentos}
          aceptados={aceptados}
          alCambiar={setAceptados}
          error={error?.campo === 'aceptados' ? error.mensaje : undefined}
        />
      </div>
    </MarcoDialogo>
  )
}
