/*
 * Collects the business data and the acceptance of the terms, and leads on to the second step or
 * past the wizard. The controller holds every value and error; the components here draw them and
 * pass changes back. Buttons and shortcuts call the same functions, so both ways keep the same
 * rules. Enter walks from field to field, then to the terms, and finally continues. A shop that
 * has an account can sign in instead, after what was typed is saved.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { hayUrlLogin } from '#data/cloud/urls'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Casilla } from '#ui/fields/Casilla'
import { enfocarSiguiente } from '#ui/fields/enfocarSiguiente'
import { mostrarCampoInvalido } from '#ui/forms/mostrarCampoInvalido'
import { MarcoResaltado } from '#ui/pages/MarcoResaltado'
import { conDedo } from '#ui/pantalla'
import { Icono } from '#ui/text/Icono'
import type { DatosNegocio } from '../datosNegocio'
import { BotonTerminos, mostrarTerminos } from './BotonTerminos'
import type { ControladorAsistente } from './ControladorAsistente'
import { CuerpoPaso, PiePaso } from './piezas'

/**
 * The seal is an inline grid: the grid centres the icon inside it, and being inline lets
 * `textAlign` centre the seal itself.
 */
const Saludo = styled('header')(({ theme: { palette } }) => ({
  textAlign: 'center',
  '& .sello': {
    display: 'inline-grid',
    placeItems: 'center',
    width: 68,
    height: 68,
    marginBottom: 10,
    borderRadius: 20,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
  },
  '& button': { marginTop: 10 },
}))

/**
 * Shown only where the platform asks for installation first and the wizard isn't being reopened.
 */
const Instalar = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  padding: '12px 14px',
  borderRadius: 12,
  background: palette.marca.suave,
  color: palette.marca.enSuave,
}))

/**
 * One column on narrow screens, two from 600 pixels. There `.ancho` spans both, so just the two
 * telephone numbers share a row. The selector reaches direct children only, which works because
 * `DatosDelNegocio` renders a fragment without an element of its own.
 */
const Campos = styled('div')({
  display: 'grid',
  gap: 10,
  '@media (min-width: 600px)': {
    gridTemplateColumns: '1fr 1fr',
    '& > .ancho': { gridColumn: '1 / -1' },
  },
})

const Terminos = styled('div')(({ theme: { palette } }) => ({
  padding: '4px 14px 8px',
  borderRadius: 12,
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.background.paper,
}))

/**
 * `omitir` comes from the screen and not from the controller, because it also has to leave the
 * page once skipping has succeeded.
 */
interface PropsPaso {
  asistente: ControladorAsistente
  omitir: () => unknown
}

/**
 * An observer of its own: typing redraws the fields and not the whole step, since `PasoBienvenida`
 * reads no `datos` while it renders.
 */
const DatosDelNegocio = observer(({ asistente }: Pick<PropsPaso, 'asistente'>) => {
  const { datos, errorDatos } = asistente
  // What the five fields have in common. `errorDatos` describes one field at a time, so at most
  // one shows a message.
  const comun = (campo: keyof DatosNegocio) => ({
    valor: datos[campo],
    // Editing the field at fault also clears its error, whereas editing another leaves it
    // standing.
    alCambiar: (valor: string) => asistente.cambiarDato(campo, valor),
    error: errorDatos?.campo === campo ? errorDatos.mensaje : undefined,
    requerido: true,
  })
  // The key is the same field name that `continuar` hands to `mostrarCampoInvalido`.
  const marco = (campo: keyof DatosNegocio) => ({ clave: campo, resaltado: errorDatos?.campo === campo })

  return (
    <>
      <div className="ancho">
        <MarcoResaltado {...marco('nombre')}>
          <CampoTexto
            {...comun('nombre')}
            etiqueta="Nombre comercial"
            pista="Ej. Abarrotes La Esquina"
            icono="badge_outlined"
            mayusculas="palabras"
            autocompletar="organization"
            autoFocus={!conDedo()}
          />
        </MarcoResaltado>
      </div>
      <div className="ancho">
        <MarcoResaltado {...marco('direccion')}>
          <CampoTexto
            {...comun('direccion')}
            etiqueta="Dirección"
            pista="Calle, colonia, ciudad"
            icono="place_outlined"
            lineasMaximas={2}
            deCorrido
            autocompletar="street-address"
          />
        </MarcoResaltado>
      </div>
      <MarcoResaltado {...marco('telefono')}>
        <CampoTexto
          {...comun('telefono')}
          tipo="telefono"
          etiqueta="Teléfono de la empresa"
          pista="10 dígitos"
          icono="store_outlined"
        />
      </MarcoResaltado>
      <MarcoResaltado {...marco('telefonoDueno')}>
        <CampoTexto
          {...comun('telefonoDueno')}
          tipo="telefono"
          etiqueta="Teléfono del dueño (avisos)"
          pista="10 dígitos para WhatsApp"
          icono="phone_outlined"
        />
      </MarcoResaltado>
      <div className="ancho">
        <MarcoResaltado {...marco('correoDueno')}>
          <CampoTexto
            {...comun('correoDueno')}
            tipo="correo"
            etiqueta="Correo del dueño (avisos)"
            pista="dueno@minegocio.mx"
            icono="email_outlined"
            autocompletar="email"
          />
        </MarcoResaltado>
      </div>
    </>
  )
})

/** `entrar`: where who has an account already may sign in. */
const Bienvenida = observer(
  ({ asistente, entrar }: Pick<PropsPaso, 'asistente'> & { entrar?: () => unknown }) => (
    <>
      <Saludo>
        <span className="sello">
          <Icono nombre="storefront_outlined" tamano={38} />
        </span>
        <h1>¡Bienvenido a Tiendora!</h1>
        <p>En menos de 1 minuto dejamos tu caja lista.</p>
        {entrar && (
          <Boton
            variante="tonal"
            icono="login"
            etiqueta="Ya tengo cuenta"
            deshabilitado={asistente.ocupado}
            alPresionar={entrar}
          />
        )}
      </Saludo>
      {plataforma().instalarAntes && !asistente.reabrir && (
        <Instalar>
          <strong>Primero instálala:</strong> toca <Icono nombre="ios_share" tamano={18} /> Compartir, elige
          «Agregar a inicio» y abre Tiendora desde ahí. Lo que guardes en esta página no pasa a la app
          instalada.
        </Instalar>
      )}
    </>
  ),
)

/** Who the business is. */
export const PasoBienvenida = observer(({ asistente, omitir }: PropsPaso) => {
  // `puedeOmitir` governs both buttons of the footer, "Continuar" included: each needs the terms
  // accepted and nothing being saved.
  const { terminosAceptados, terminosYaAceptados, puedeOmitir, ocupado } = asistente
  // Two separate areas, because Enter treats them differently: it moves through the fields, but
  // ticks the checkbox.
  const campos = useRef<HTMLDivElement>(null)
  const terminos = useRef<HTMLDivElement>(null)

  // A further till of a shop gets all of this from its account.
  const conCuenta = hayUrlLogin() && !asistente.reabrir && !buscar('EstadoSesion').token
  // Nothing is checked here, unlike in `continuar`: a half-filled form is saved as it is.
  const entrar = async () => {
    // He may come back without one, or make one for this very shop.
    await asistente.guardarEscrito()
    // Comes after the save, so a save that fails keeps him on this page with his text.
    await abrirRuta('/auth-usuarios')
  }

  // The controller returns nothing, so the outcome is read from `errorDatos`. With valid data it
  // is undefined and the step is already 2; with an empty name it holds `nombre`, and that field
  // is shown.
  const continuar = () => {
    asistente.continuarBienvenida()
    if (asistente.errorDatos) mostrarCampoInvalido(asistente.errorDatos.campo)
  }
  /** Enter, all the way down: the fields, the terms, and on. */
  const seguir = () => {
    const casilla = terminos.current?.querySelector('input')
    // Stands before the field walk, so that Enter on an unticked checkbox accepts the terms
    // instead of moving the focus.
    if (document.activeElement === casilla && !terminosAceptados) return asistente.alternarTerminos()
    // A true result ends this key press here; only when the fields yield no further stop does
    // Enter go on to the terms.
    if (enfocarSiguiente(campos.current)) return
    // If the terms are still open, the first Enter after the last field focuses the checkbox, the
    // second ticks it, and the third gets here again and continues.
    if (terminosAceptados) continuar()
    else casilla?.focus()
  }
  // The keys aren't disabled as the buttons are. The controller holds the line instead: it ignores
  // F2 while saving, F4 without accepted terms, and F6 unless skipping is possible. F7 exists
  // under the same condition as its button.
  useAtajos(11, [
    {
      tecla: 'F2',
      accion: asistente.alternarTerminos,
      etiqueta: terminosAceptados ? 'Desmarcar términos' : 'Aceptar términos',
    },
    { tecla: 'F3', accion: mostrarTerminos, etiqueta: 'Ver términos' },
    { tecla: 'F4', accion: continuar, etiqueta: 'Continuar' },
    { tecla: 'F6', accion: omitir, etiqueta: 'Omitir' },
    ...(conCuenta ? [{ tecla: 'F7', accion: entrar, etiqueta: 'Ya tengo cuenta' }] : []),
    {
      tecla: 'Enter',
      accion: seguir,
      etiqueta: 'Siguiente campo',
      alEscribir: true,
    },
  ])

  // Passing no `entrar` is what hides the sign-in button. Whoever accepted the terms earlier finds
  // the box ticked and worded as done, yet can still untick it, which blocks both footer buttons.
  return (
    <>
      <CuerpoPaso>
        <Bienvenida asistente={asistente} entrar={conCuenta ? entrar : undefined} />
        <Campos ref={campos} data-pasos>
          <DatosDelNegocio asistente={asistente} />
        </Campos>
        <Terminos ref={terminos}>
          <Casilla
            etiqueta={
              terminosYaAceptados
                ? 'Términos de uso aceptados'
                : 'Acepto los Términos de uso del software oficial'
            }
            valor={terminosAceptados}
            alCambiar={asistente.alternarTerminos}
            deshabilitado={ocupado}
          />
          <BotonTerminos />
        </Terminos>
      </CuerpoPaso>
      <PiePaso className="final">
        {!terminosAceptados && <span className="nota">Acepta los términos para continuar.</span>}
        <Boton
          variante="texto"
          etiqueta="Omitir y empezar directo"
          deshabilitado={!puedeOmitir}
          alPresionar={omitir}
        />
        <Boton
          variante="relleno"
          icono="arrow_forward"
          etiqueta="Continuar"
          deshabilitado={!puedeOmitir}
          alPresionar={continuar}
        />
      </PiePaso>
    </>
  )
})
