/*
 * Takes an owner through scheduling the removal of his business in the cloud, in one dialog with
 * three faces. A password or a Google token is exchanged for a confirmation id, and that id
 * together with the mailed code brings back the date of removal. `useEliminacion` keeps id, date
 * and error, and the dialog chooses its face by which of the first two is still undefined. A
 * failed request leaves both as they were, so the same step can be tried again.
 */
import { useEffect, useRef, useState } from 'react'
import { pedirConSesion } from '#data/session/pedirConSesion'
import { ErrorLogin } from '#platform/ErrorLogin'
import { plataforma } from '#platform/Plataforma'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { fechaCorta } from '#ui/text/formato'

/**
 * Keyed by the `codigo` of an ErrorLogin. A code that isn't here gets the general sentence in
 * `textoErrorEliminacion`.
 */
const TEXTOS: Record<string, string> = {
  credenciales_invalidas: 'La contraseña no coincide.',
  token_google_invalido: 'No pudimos validar tu cuenta de Google.',
  codigo_invalido: 'Ese código no es correcto.',
  codigo_vencido: 'El código venció. Cierra y pide uno nuevo.',
  codigo_bloqueado: 'Demasiados intentos. Pide un código nuevo más tarde.',
  limite_peticiones: 'Demasiados intentos. Espera un rato e inténtalo de nuevo.',
  sin_permiso: 'Solo el dueño del negocio puede eliminar la cuenta.',
  envio_no_disponible: 'No pudimos mandar el correo. Inténtalo más tarde.',
  envio_fallido: 'No pudimos mandar el correo. Inténtalo más tarde.',
}

/**
 * An ErrorLogin carries a code to look up; whatever else is thrown is told as a connection
 * problem.
 */
const textoErrorEliminacion = (error: unknown) =>
  error instanceof ErrorLogin
    ? (TEXTOS[error.codigo] ?? 'No se pudo completar. Inténtalo más tarde.')
    : 'Revisa tu conexión a internet e inténtalo de nuevo.'

/**
 * A text that Date can't parse gives NaN as its time, and then the sentence goes without a date
 * instead of formatting an invalid one.
 */
function fechaBorrado(texto: string): string {
  const fecha = new Date(texto)
  return Number.isNaN(fecha.getTime())
    ? 'Programamos el borrado de tu negocio en la nube.'
    : `Borraremos tu negocio en la nube el ${fechaCorta(fecha)}.`
}

/** The two steps on the way there: a code by mail for who proves who he is, then that code. */
function useEliminacion() {
  // Undefined means that the step hasn't been reached. The dialog compares with undefined, so an
  // empty string counts as reached.
  const [confirmacion, setConfirmacion] = useState<string>()
  const [borrarEn, setBorrarEn] = useState<string>()
  const [error, setError] = useState('')
  // A ref and not state, because `conGoogle` reads it after a long wait and would otherwise see
  // the value of the render in which it started.
  const abierto = useRef(false)
  useEffect(() => {
    // Set on mounting and not just as the initial value, so that it is true again if React runs
    // the effect, its cleanup and the effect once more.
    abierto.current = true
    return () => {
      abierto.current = false
    }
  }, [])
  // Clears the last message before trying, and turns a rejection into a new one, so the promise
  // that a button gets doesn't reject.
  const intentar = async (accion: () => Promise<void>) => {
    setError('')
    await accion().catch(falla => setError(textoErrorEliminacion(falla)))
  }
  const pedirCodigo = (prueba: { contrasena: string } | { token_google: string }) =>
    intentar(async () => {
      // The proof is spread in as it comes, so the request carries either `contrasena` or
      // `token_google`, beside the kind of action.
      const datos = { tipo: 'eliminar_negocio', ...prueba }
      const { id_confirmacion } = await pedirConSesion('POST', '/v1/cuenta/accion', datos)
      setConfirmacion(String(id_confirmacion ?? ''))
    })
  // A failure of Google's sign-in is caught by this `intentar`, and one of the request for the
  // code by the inner one in `pedirCodigo`. Both end in the same `error`.
  const conGoogle = () =>
    intentar(async () => {
      const { nube, sistema } = plataforma()
      const quien = await nube.entrarConGoogle(url => sistema.abrirEnlace(url))
      // Google may take minutes: who has closed this meanwhile wants no code any more.
      if (!abierto.current) return
      if (!quien) return setError('No se completó el acceso. Si cerraste la pestaña, vuelve a intentar.')
      await pedirCodigo({ token_google: quien.idToken })
    })
  const confirmar = (codigo: string) => {
    // Checked before anything is sent: " 123456 " passes, because the spaces are trimmed, while
    // "12345" and "12a456" stop here.
    if (!/^\d{6}$/.test(codigo.trim())) return setError('Son 6 números.')
    const datos = { id_confirmacion: confirmacion, codigo: codigo.trim() }
    return intentar(async () => {
      const respuesta = await pedirConSesion('POST', '/v1/cuenta/accion/confirmar', datos)
      // An answer without a date still sets a string, so the dialog moves on to its last face and
      // `fechaBorrado` picks the sentence without one.
      setBorrarEn(String(respuesta.borrar_en ?? ''))
    })
  }
  return { confirmacion, borrarEn, error, setError, pedirCodigo, conGoogle, confirmar }
}

/** Who asks proves who he is, then types the code that came by mail. */
function DialogoEliminarCuenta({ cerrar }: { cerrar: () => void }) {
  const [clave, setClave] = useState('')
  const [codigo, setCodigo] = useState('')
  const { confirmacion, borrarEn, error, setError, pedirCodigo, conGoogle, confirmar } = useEliminacion()
  // Looked at before `confirmacion`, which is still set by now and would show the code field
  // again.
  if (borrarEn !== undefined)
    return (
      <MarcoDialogo
        titulo="Borrado programado"
        icono="event_busy"
        cerrar={cerrar}
        sinSalida
        principal={{ etiqueta: 'Entendido', alPresionar: cerrar }}
      >
        {fechaBorrado(borrarEn)}
      </MarcoDialogo>
    )
  const primero = confirmacion === undefined
  return (
    <MarcoDialogo
      titulo="Eliminar mi cuenta"
      icono="delete_forever_outlined"
      cerrar={cerrar}
      sinInterrumpir
      principal={
        primero
          ? {
              etiqueta: 'Mandar código',
              destructiva: true,
              // An empty password stops here with a message on the field and no request is made.
              alPresionar: () =>
                clave ? pedirCodigo({ contrasena: clave }) : setError('Escribe tu contraseña.'),
            }
          : { etiqueta: 'Eliminar mi cuenta', destructiva: true, alPresionar: () => confirmar(codigo) }
      }
    >
      <div style={{ display: 'grid', gap: 12 }}>
        {primero ? (
          <>
            <div>
              Programamos el borrado de tu negocio en la nube para dentro de 90 días: ventas, clientes,
              productos y copias. Antes de esa fecha puedes deshacerlo desde Mi cuenta. También borramos los
              datos de diagnóstico de tus equipos. Lo que está solo en este equipo no se toca. Si dejas de
              tener negocios, tu cuenta se anonimiza.
            </div>
            <div>Para confirmar que eres tú, escribe tu contraseña:</div>
            <CampoTexto
              key="clave"
              etiqueta="Mi contraseña"
              tipo="secreto"
              valor={clave}
              alCambiar={setClave}
              error={error || undefined}
              autocompletar="current-password"
              autoFocus
            />
            {plataforma().nube.direcciones.google && (
              <Boton
                variante="texto"
                icono="account_circle"
                etiqueta="Mi cuenta es de Google (sin contraseña)"
                alPresionar={conGoogle}
              />
            )}
          </>
        ) : (
          <CampoTexto
            key="codigo"
            etiqueta="Código"
            ayuda="Escribe el código de 6 números que mandamos a tu correo."
            tipo="cifras"
            valor={codigo}
            alCambiar={setCodigo}
            error={error || undefined}
            autocompletar="one-time-code"
            autoFocus
          />
        )}
      </div>
    </MarcoDialogo>
  )
}

export const abrirEliminarCuenta = () =>
  abrirDialogo(cerrar => <DialogoEliminarCuenta cerrar={() => cerrar()} />)
