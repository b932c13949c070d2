/*
 * Draws the sign-in form and binds its keys, while the controller passed in holds what is typed,
 * the mode, the failure and whether an attempt is running. The form renders from the mode flags:
 * either the fields or the lost-keys notice, then cancelling, then the other ways in. Typing goes
 * back through the controller's cambiar, and submitting ends in its enviar. One ref to the
 * password or PIN field is shared between the form and its fields, because both move the cursor
 * there. The components are observers, so a change in the controller redraws them.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type FormEvent, type RefObject, useEffect, useRef } from 'react'
import type { IdentidadBloqueo } from '#data/session/EstadoBloqueo'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/useAtajos'
import { buscarOpcional } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Casilla } from '#ui/fields/Casilla'
import { Imagen } from '#ui/images/Imagen'
import { porTema } from '#ui/porTema'
import { navegarTrasLogin } from '../navegarTrasLogin'
import type { ControladorLogin } from './ControladorLogin'
import { MarcaGoogle } from './MarcaGoogle'

/**
 * The class names used by the smaller components below get their look from here, so those
 * components have to be drawn inside this form.
 */
const Formulario = styled('form')(
  porTema(({ palette }) => ({
    display: 'grid',
    gap: 12,
    '& .enlaces': { display: 'flex', flexWrap: 'wrap', justifyContent: 'end', gap: 4 },
    '& .aviso': {
      padding: 12,
      borderRadius: 12,
      border: `1px solid ${palette.marca.contorno}`,
      fontSize: 14,
    },
    // A long address would push the fields out of a phone.
    '& .aviso, & .identidad': { overflowWrap: 'anywhere' },
    '& .identidad': { display: 'grid', justifyItems: 'center', gap: 4, textAlign: 'center' },
    '& .retrato': {
      display: 'grid',
      // Of a tall picture its middle shows, as on his own page.
      gridTemplate: '100% / 100%',
      placeItems: 'center',
      width: 56,
      height: 56,
      borderRadius: '50%',
      overflow: 'hidden',
      background: palette.marca.suave,
      color: palette.marca.enSuave,
      fontSize: 24,
      fontWeight: 700,
    },
    '& .identidad small': { color: palette.text.secondary, fontSize: 13 },
    '& .separador': { textAlign: 'center', fontSize: 13, color: palette.text.secondary },
  })),
)

type Props = { login: ControladorLogin }

/** The keys of the ways in that are offered; the same ones stand behind the buttons. */
function atajosLogin(login: ControladorLogin): AtajoTeclado[] {
  const { modos } = login
  // Gives a list of one or none, so that spreading it below leaves nothing behind for a way that
  // isn't offered.
  const si = (ofrecido: boolean, atajo: AtajoTeclado) => (ofrecido ? [atajo] : [])
  // F2 has two jobs, and this keeps them apart: it changes the mode where there is another one,
  // and submits where there isn't. With a PIN and a cloud it leads to the account; with a PIN and
  // no cloud it means "Entrar". The two flags exclude each other, as one needs modoCuenta and the
  // other its absence.
  const cambia = modos.puedeCambiarACuenta || modos.puedeVolverAlPin
  // One way in at a time.
  const libre = !login.ocupado
  // Cancelling depends on puedeCancelar and not on libre: tied to libre, it would vanish just
  // while something is running.
  return [
    ...si(cambia && libre, {
      tecla: 'F2',
      etiqueta: modos.puedeVolverAlPin
        ? 'Volver al PIN'
        : modos.cuentaConGoogle
          ? 'Cuenta / Google'
          : 'Cuenta',
      accion: login.cambiarModo,
    }),
    ...si(!cambia && !modos.sinLlaves && libre, {
      tecla: 'F2',
      etiqueta: modos.modoPin ? 'Entrar' : 'Iniciar sesión',
      accion: login.enviar,
    }),
    ...si(modos.ofreceRegistro && libre, { tecla: 'F3', etiqueta: 'Registrarme', accion: login.registrarse }),
    ...si(modos.ofreceSinCuenta && libre, {
      tecla: 'F4',
      etiqueta: 'Sin cuenta',
      accion: login.seguirSinCuenta,
    }),
    ...si(modos.ofreceGoogle && libre, { tecla: 'F5', etiqueta: 'Google', accion: login.entrarConGoogle }),
    ...si(modos.recuperaPin, {
      tecla: 'F6',
      etiqueta: 'Olvidé PIN',
      accion: login.olvideMiPin,
    }),
    ...si(login.puedeCancelar, {
      tecla: 'Escape',
      etiqueta: 'Cancelar',
      accion: login.cancelar,
      alEscribir: true,
    }),
    ...si(modos.ofreceVolver && libre, {
      tecla: 'Escape',
      etiqueta: 'Volver a mi trabajo',
      accion: navegarTrasLogin,
      alEscribir: true,
    }),
    ...si(login.puedeCancelar, {
      tecla: 'F8',
      etiqueta: 'Refrescar formulario',
      accion: login.refrescarFormulario,
    }),
    ...si(modos.modoDesbloqueo, { tecla: 'F7', etiqueta: '¿No eres tú?', accion: login.noSoyYo }),
  ]
}

export const FormularioLogin = observer(({ login }: Props) => {
  const { modos, ocupado } = login
  const secreto = useRef<HTMLInputElement>(null)
  // The list is built while rendering, so the observer notices the flags it reads, and the keys
  // change together with the buttons.
  useAtajos(10, atajosLogin(login), { titulo: 'Acceso de usuarios' })
  const enviar = (evento: FormEvent) => {
    // Without this the browser would send the form itself and load the page anew, losing what was
    // typed.
    evento.preventDefault()
    // Enter in the name field, with a name and no secret yet, moves the cursor on instead of
    // submitting. With the focus on the button the same data do go to enviar, which can then say
    // what is missing.
    const { activeElement: campo } = document
    // Enter behind one's name leads on.
    if (login.usuario && !login.secreto && campo?.matches('input') && campo !== secreto.current)
      secreto.current?.focus()
    else void login.enviar()
  }
  // noValidate keeps the browser's own messages away, so that failures show only at the fields.
  // The other ways in disappear while an attempt is running.
  return (
    <Formulario onSubmit={enviar} noValidate>
      {login.porConfirmar && <PorConfirmar login={login} />}
      {modos.sinLlaves ? <SinLlaves login={login} /> : <Campos login={login} secreto={secreto} />}
      {login.puedeCancelar && (
        <>
          <Boton ancho etiqueta="Cancelar" alPresionar={login.cancelar} />
          <Boton
            ancho
            variante="texto"
            etiqueta="Refrescar formulario"
            alPresionar={login.refrescarFormulario}
          />
        </>
      )}
      {!ocupado && <OtrosCaminos login={login} />}
    </Formulario>
  )
})

interface PropsCampos extends Props {
  /**
   * Belongs to the form, whose submit handler needs it too. It is null while SinLlaves stands in
   * place of the fields, hence the optional calls.
   */
  secreto: RefObject<HTMLInputElement | null>
}

const Campos = observer(({ login, secreto }: PropsCampos) => {
  const { modos, ocupado } = login
  // Stays null while the identity is shown instead of the name field.
  const usuario = useRef<HTMLInputElement>(null)
  const { falla, campoFalla } = login
  // Gives the message only to the field it belongs to; the other one gets undefined and so shows
  // no error.
  const fallaDe = (campo: typeof campoFalla) => (campoFalla === campo && falla) || undefined
  // Runs when the failure or its field changes, not at each letter: login.secreto is read inside
  // but isn't a dependency, so clearing the field by hand doesn't pull the cursor about.
  useEffect(() => {
    if (!falla) return
    if (campoFalla === 'usuario') usuario.current?.focus()
    // What is still there wasn't wrong: without internet nothing has to be typed anew.
    else if (!login.secreto) secreto.current?.focus()
  }, [falla, campoFalla, login, secreto])
  // Decides which field takes the cursor on appearing: the name while it is empty, otherwise the
  // secret. The keys of both fields contain modoPin, so a change of mode mounts them anew and this
  // choice is applied again; without them the cursor would stay wherever it was.
  const hayUsuario = login.usuario !== ''
  return (
    <>
      {login.identidad && modos.modoDesbloqueo ? (
        <Identidad identidad={login.identidad} />
      ) : (
        <CampoTexto
          key={`usuario ${modos.modoPin}`}
          refCampo={usuario}
          etiqueta={modos.modoPin ? 'Usuario' : 'Correo electrónico'}
          pista={modos.modoPin ? undefined : 'nombre@correo.mx'}
          ayuda={
            modos.modoPin ? 'Dueño: «administrador». Vendedor: el usuario que te dio el dueño' : undefined
          }
          tipo={modos.modoPin ? 'texto' : 'correo'}
          valor={login.usuario}
          alCambiar={texto => login.cambiar({ usuario: texto })}
          error={fallaDe('usuario')}
          autocompletar="username"
          sinCorreccion
          autoFocus={!hayUsuario}
        />
      )}
      <CampoTexto
        key={`secreto ${modos.modoPin}`}
        refCampo={secreto}
        etiqueta={modos.modoPin ? 'PIN' : 'Contraseña'}
        pista={modos.modoPin ? 'De 4 a 6 dígitos' : 'Contraseña de tu cuenta'}
        tipo={modos.modoPin ? 'pin' : 'secreto'}
        valor={login.secreto}
        alCambiar={texto => login.cambiar({ secreto: texto })}
        error={fallaDe('secreto')}
        autocompletar={modos.modoPin ? 'off' : 'current-password'}
        autoFocus={hayUsuario}
      />
      {modos.modoPin && (
        <div className="enlaces">
          {modos.modoDesbloqueo && (
            <Boton
              variante="texto"
              etiqueta="¿No eres tú?"
              alPresionar={async () => {
                // Has to finish first, since the check after it reads the name as this call leaves
                // it. With a name still there, only the PIN is left to type.
                await login.noSoyYo()
                // Where it has to be typed, the name takes the cursor by itself.
                if (login.usuario) secreto.current?.focus()
              }}
            />
          )}
          {modos.recuperaPin && (
            <Boton
              variante="texto"
              etiqueta="¿Olvidaste tu PIN?"
              alPresionar={async () => {
                // Afterwards login.modos is read anew, because the modos of this render may be
                // outdated: the call can lead from the PIN to the account.
                await login.olvideMiPin()
                // The fields of an account take the cursor by themselves.
                if (login.modos.modoPin) secreto.current?.focus()
              }}
            />
          )}
        </div>
      )}
      {modos.modoNube && (
        <Casilla
          etiqueta="Recordar usuario"
          valor={login.recordar}
          alCambiar={recordar => login.cambiar({ recordar })}
        />
      )}
      <Boton
        ancho
        enviar
        variante="relleno"
        etiqueta={modos.modoPin ? 'Entrar' : 'Iniciar sesión'}
        ocupado={ocupado}
      />
    </>
  )
})

/** No PIN opens this device any more; the text above says what does. */
const SinLlaves = observer(({ login }: Props) =>
  login.modos.recuperaConSoporte ? (
    <Boton
      ancho
      variante="relleno"
      icono="support_agent"
      etiqueta="Crear otro PIN con soporte"
      alPresionar={login.olvideMiPin}
    />
  ) : null,
)

/**
 * Uses the same flags as atajosLogin, so a new way in has to be added in both places, or its
 * button and its key will disagree.
 */
const OtrosCaminos = observer(({ login }: Props) => {
  const { modos } = login
  return (
    <>
      {modos.puedeCambiarACuenta && (
        <Boton
          ancho
          variante="texto"
          etiqueta={modos.cuentaConGoogle ? 'Entrar con correo o Google' : 'Entrar con correo'}
          alPresionar={login.cambiarModo}
        />
      )}
      {modos.puedeVolverAlPin && (
        <Boton ancho variante="texto" etiqueta="Volver al PIN" alPresionar={login.cambiarModo} />
      )}
      {modos.ofreceRegistro && <Boton ancho etiqueta="Registrarme" alPresionar={login.registrarse} />}
      {modos.ofreceVolver && <Boton ancho etiqueta="Volver a mi trabajo" alPresionar={navegarTrasLogin} />}
      {modos.ofreceSinCuenta && (
        <Boton ancho etiqueta="Seguir sin cuenta" alPresionar={login.seguirSinCuenta} />
      )}
      {modos.ofreceGoogle && (
        <>
          <div className="separador">o continúa con</div>
          <Boton
            ancho
            dibujo={<MarcaGoogle />}
            etiqueta="Entrar o registrarme con Google"
            alPresionar={login.entrarConGoogle}
          />
          <div className="separador">¿Aún no tienes cuenta? Se crea sola al entrar con Google.</div>
        </>
      )}
    </>
  )
})

/**
 * Stands above the fields as long as porConfirmar holds an address. Both calls are wrapped so that
 * nothing from the press reaches them as an argument.
 */
const PorConfirmar = observer(({ login }: Props) => (
  <div className="aviso">
    Confirma {login.porConfirmar} para activar la nube.
    <div>
      <Boton variante="texto" etiqueta="Reenviar liga" alPresionar={() => login.reenviarLiga()} />
      <Boton variante="texto" etiqueta="Ocultar" alPresionar={() => login.ocultarPorConfirmar()} />
    </div>
  </div>
))

/**
 * Without a picture the first letter of the name stands in, as "A" for "ana", and "?" where the
 * name is empty. The picture is looked up optionally, so the greeting is drawn even if no
 * EstadoBloqueo is registered.
 */
const Identidad = observer(({ identidad }: { identidad: IdentidadBloqueo }) => (
  <div className="identidad">
    <span className="retrato">
      <Imagen
        bytes={buscarOpcional('EstadoBloqueo')?.foto}
        sustituto={identidad.nombre.charAt(0).toUpperCase() || '?'}
        etiqueta={identidad.nombre}
      />
    </span>
    <strong>{identidad.nombre}</strong>
    {identidad.detalle && <small>{identidad.detalle}</small>}
  </div>
))
