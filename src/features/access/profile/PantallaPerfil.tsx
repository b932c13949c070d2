/*
 * Draws the profile page of whoever is signed in: portrait, personal data and PIN in one column,
 * and cloud account, sellers and signing out in the other, where they apply to him. Most sections
 * look up shared state in the registry and are observers, so they redraw when what they read
 * changes instead of being told through props. Personal data is read asynchronously first and then
 * edited in a form. The changes themselves are made by functions of the neighbouring modules.
 */
import { observer } from 'mobx-react-lite'
import { hayUrlLogin } from '#data/cloud/urls'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { nombreDelNegocio } from '#data/settings/nombreDelNegocio'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoError, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { Campo } from '#ui/forms/Campo'
import { useFormulario } from '#ui/forms/useFormulario'
import { Imagen } from '#ui/images/Imagen'
import { reducirImagen } from '#ui/images/reducirImagen'
import { abrirCuenta } from '#ui/pages/caminoACuenta'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { Icono } from '#ui/text/Icono'
import { useLeido } from '#ui/useLeido'
import { cerrarSesionOBloquear, haySalida, salirDeLaCuenta } from '../salir'
import { SeccionVendedores } from '../users/SeccionVendedores'
import { administraVendedores, sesionDeVendedor, Vendedores } from '../users/vendedores'
import { abrirPinPropio } from './DialogoPinPropio'
import { formularioDatos } from './formulariosPerfil'
import { guardarFotoPropia } from './fotoPerfil'

const LADO_FOTO = 400

/**
 * Picks, reduces, saves and then announces. The banner comes after the awaited save, so a save
 * that fails shows no success.
 */
async function cambiarFoto() {
  // Takes the first file of the list. When nothing was picked the list is empty, `elegido` is
  // undefined and the function leaves without a word.
  const [elegido] = await plataforma().sistema.elegirArchivos({
    tipos: ['image/png', 'image/jpeg', 'image/webp'],
  })
  if (!elegido) return
  // Whichever of the three types was picked, JPEG is what gets asked for and saved. An empty
  // result means that the picture couldn't be read, and the old one stays.
  const foto = await reducirImagen(elegido.bytes, LADO_FOTO, 'image/jpeg')
  if (!foto) return avisoError('No se pudo leer la imagen. Elige otra.')
  await guardarFotoPropia(foto)
  mostrarBannerAviso({ titulo: 'OK', mensaje: 'Foto de perfil actualizada' })
}

/** Whoever sits here, as the program knows him, and what is his to change. */
export default observer(function PantallaPerfil() {
  // Held by the page and handed to the sellers' section, also while that section isn't shown,
  // because a hook can't be called conditionally.
  const vendedores = useControlador('Vendedores', () => new Vendedores())
  // A seller doesn't get the cloud account section. Others get it where there is an address to
  // sign in at.
  const esVendedor = sesionDeVendedor()
  return (
    <PaginaColumnas
      titulo="Perfil de usuario"
      icono="person_outline"
      columna1={
        <>
          <Retrato />
          <DatosPersonales />
          <PinEquipo />
        </>
      }
      columna2={
        <>
          {!esVendedor && hayUrlLogin() && <CuentaNube />}
          {administraVendedores() && <SeccionVendedores vendedores={vendedores} />}
          {haySalida() && <SesionYCuenta />}
        </>
      }
    />
  )
})

/**
 * The full name stands first, or the user name where there is none. The "Usuario" line appears
 * just when it differs from that heading, so the same name isn't shown twice. Roles other than
 * ADMINISTRADOR read as "Vendedor".
 */
const Retrato = observer(() => {
  const { usuarioActual } = buscar('EstadoSesion')
  const nombre = usuarioActual.nombreCompleto || usuarioActual.usuario
  return (
    <Seccion titulo="Tu perfil" icono="account_circle">
      <div style={{ display: 'flex', alignItems: 'center', gap: 14, flexWrap: 'wrap' }}>
        <div style={{ width: 76, height: 76, borderRadius: '50%', overflow: 'hidden', flexShrink: 0 }}>
          <Imagen
            bytes={buscar('EstadoBloqueo').foto}
            sustituto={<Icono nombre="account_circle" tamano={76} />}
            etiqueta={nombre}
          />
        </div>
        <div style={{ flex: 1, minWidth: 140 }}>
          <strong style={{ fontSize: 17, overflowWrap: 'anywhere' }}>{nombre}</strong>
          {usuarioActual.usuario !== nombre && (
            <div style={{ overflowWrap: 'anywhere' }}>Usuario: {usuarioActual.usuario}</div>
          )}
          <div>{usuarioActual.rol === 'ADMINISTRADOR' ? 'Administrador' : 'Vendedor'}</div>
        </div>
        <Boton icono="photo_camera_outlined" etiqueta="Cambiar foto" alPresionar={cambiarFoto} />
      </div>
    </Seccion>
  )
})

/**
 * Taken from what `formularioDatos` resolves to, so a field added there is known to the editor
 * here.
 */
type FormularioDatos = Awaited<ReturnType<typeof formularioDatos>>

/**
 * The editor is mounted once the form has been read. It is a component of its own because
 * `useFormulario` needs a form from its first render.
 */
function DatosPersonales() {
  const formulario = useLeido(formularioDatos, { de: '', falta: ['Perfil', 'Faltan tus datos personales'] })
  return formulario ? <EditorDatos formulario={formulario} /> : null
}

/**
 * Saving stays disabled until something has been touched. The form's own `guardar` restarts it
 * with the cleaned values, so a telephone typed with spaces comes back as bare digits.
 */
const EditorDatos = observer(({ formulario }: { formulario: FormularioDatos }) => {
  const { marco, guardar } = useFormulario(formulario, {
    // What is kept sealed isn't left in the clear while it is half typed.
    recordar: false,
    alGuardar: () => mostrarBannerAviso({ titulo: 'OK', mensaje: 'Perfil actualizado correctamente' }),
  })
  return (
    <div ref={marco}>
      <Seccion titulo="Datos personales" icono="contact_phone_outlined">
        <Campo
          de={formulario}
          campo="telefono"
          etiqueta="Teléfono"
          pista="Ejemplo: 3312345678"
          tipo="telefono"
          ayuda="Al guardarlo, lo ven quienes trabajan en el negocio para llamarte o escribirte."
        />
        <Campo
          de={formulario}
          campo="direccion"
          etiqueta="Dirección"
          pista="Calle, número, colonia..."
          lineas={2}
          deCorrido
          lineasMaximas={4}
        />
        <Campo
          de={formulario}
          campo="cedula"
          etiqueta="Cédula profesional (opcional)"
          pista="Una o varias, separadas por coma"
          ayuda="Varias cédulas separadas por coma. Salen en hojas de trabajo."
        />
        <Boton
          icono="save_outlined"
          etiqueta="Guardar cambios"
          alPresionar={guardar}
          deshabilitado={!formulario.tocado}
        />
      </Seccion>
    </div>
  )
})

const PinEquipo = observer(() => {
  // Decides the texts and is passed to `abrirPinPropio`, which asks for the current PIN when it is
  // true. The way out for a forgotten PIN needs both a PIN here and a session of his own account,
  // since it goes through signing in again.
  const tiene = buscar('ServicioSesion').tienePin
  return (
    <Seccion
      titulo="PIN de este equipo"
      icono="pin_outlined"
      subtitulo={
        tiene
          ? 'Con él entras a este equipo, también sin internet.'
          : 'Aún no tienes PIN. Con él entras sin internet: la app te lo pedirá al abrir.'
      }
    >
      <Boton
        icono="password"
        etiqueta={tiene ? 'Cambiar PIN' : 'Crear PIN'}
        alPresionar={() => abrirPinPropio(tiene)}
      />
      {tiene && buscar('EstadoSesion').cuentaPropia && (
        <Boton
          variante="texto"
          etiqueta="¿Olvidaste tu PIN?"
          alPresionar={() =>
            abrirRuta('/auth-usuarios', { argumentos: { vincular: true, pinOlvidado: true } })
          }
        />
      )}
    </Seccion>
  )
})

/**
 * Tells three situations apart: his account's session is open; it isn't, but the device is still
 * linked to an account; or there has been no link. The last two share the button and differ in the
 * sentence.
 */
const CuentaNube = observer(() => (
  <Seccion titulo="Cuenta en la nube" icono="cloud_outlined">
    {buscar('EstadoSesion').cuentaPropia ? (
      <div>Tu cuenta está activa en este equipo{negocio()}.</div>
    ) : (
      <>
        <div>
          {buscar('EstadoAcceso').cuentaLigada
            ? 'Tu cuenta se cerró en este equipo. Entra otra vez para administrarla.'
            : 'Este equipo todavía no tiene cuenta. Con una, tus datos se respaldan y puedes trabajar en varios equipos.'}
        </div>
        <Boton
          variante="relleno"
          icono="cloud_outlined"
          etiqueta="Crear cuenta o iniciar sesión"
          alPresionar={abrirCuenta}
        />
      </>
    )}
  </Seccion>
))

/** "S.A. de C.V." brings the full stop of the sentence. */
const negocio = () => {
  // One final stop is taken off, because the sentence adds its own: "Abarrotes S.A. de C.V." is
  // shown as ": Abarrotes S.A. de C.V" plus that stop. Without a name nothing is added, not even
  // the colon.
  const nombre = nombreDelNegocio().replace(/\.$/, '')
  return nombre && `: ${nombre}`
}

/**
 * The subtitle and the way out of the account depend on the user having an email, while plain
 * signing out is offered regardless. Deleting is for the owner's account, and its dialog is loaded
 * when the button is pressed, so opening the page doesn't bring it along.
 */
const SesionYCuenta = observer(() => {
  const { usuarioActual } = buscar('EstadoSesion')
  return (
    <Seccion
      titulo="Sesión y cuenta"
      icono="logout"
      subtitulo={usuarioActual.email && 'Cierra sesión en este equipo o administra tu cuenta.'}
    >
      <Boton
        icono="logout"
        etiqueta={teclado.hayTeclado ? 'Cerrar sesión (Ctrl+Shift+L)' : 'Cerrar sesión'}
        alPresionar={cerrarSesionOBloquear}
      />
      {usuarioActual.email && (
        <Boton icono="no_accounts_outlined" etiqueta="Salir de la cuenta" alPresionar={salirDeLaCuenta} />
      )}
      {esCuentaDelDueno() && (
        <Boton
          destructivo
          icono="delete_forever_outlined"
          etiqueta="Eliminar mi cuenta"
          alPresionar={async () => (await import('./DialogoEliminarCuenta')).abrirEliminarCuenta()}
        />
      )}
    </Seccion>
  )
})
