/*
 * Shows one of two views of who may come in: the employees of the account, or the sellers of this
 * device. One controller serves both and decides by the session which of them is drawn. In the
 * view of employees, the list reads its rows from the controller, and the row's menu leads to the
 * dialogs or back to the controller's own methods. The view of sellers needs no token and tells an
 * administrator when signing in would show more.
 */
import { observer } from 'mobx-react-lite'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { leerFila } from '#ui/lists/leerFila'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { caminoACuenta } from '#ui/pages/caminoACuenta'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Retrato } from '#ui/text/Retrato'
import { abrirDestinoCodigos } from '../rights/DialogoDestinoCodigos'
import { editarPermisos } from '../rights/editarPermisos'
import { ControladorUsuarios } from './ControladorUsuarios'
import { abrirPinEmpleado, invitarEmpleado } from './dialogosEmpleado'
import { SeccionVendedores } from './SeccionVendedores'
import type { UsuarioNube } from './ServicioUsuarios'

/**
 * Both views bear the same title and icon, so the page keeps its face when the session comes or
 * goes.
 */
const TITULO = 'Administración de usuarios'
const ICONO = 'manage_accounts_outlined'

/** Who may come in, and what each may do. */
export default observer(function PantallaUsuarios() {
  // The controller outlives the change of view. When the session comes back on an open page,
  // `conCuenta` turns true, the employees are drawn and the controller starts to load them.
  const usuarios = useControlador('ControladorUsuarios', () => new ControladorUsuarios())
  // It takes both a token and the role ADMINISTRADOR to see the employees; with only one of the
  // two the sellers are shown.
  return usuarios.conCuenta ? <Empleados usuarios={usuarios} /> : <Locales usuarios={usuarios} />
})

type Props = { usuarios: ControladorUsuarios }

/**
 * The list takes its state from the controller, which is its source: the rows, whether they are
 * loaded, the failure and the way to try again.
 */
const Empleados = observer(({ usuarios }: Props) => {
  return (
    <PaginaLista
      lista={usuarios.lista}
      titulo={TITULO}
      icono={ICONO}
      registros={['usuario', 'usuarios']}
      pista="Buscar usuario"
      bajoBuscador={
        <small>
          Invita empleados con su correo y PIN de caja. Dar de baja revoca su acceso y libera el correo.
        </small>
      }
      nombre={({ nombre }) => nombre}
      dibujar={empleado => <Fila usuarios={usuarios} empleado={empleado} />}
      alAbrir={empleado => abrirPermisos(empleado)}
      alta={{
        icono: 'person_add_alt',
        etiqueta: 'Nuevo usuario',
        alPresionar: () => invitarEmpleado(usuarios),
      }}
      acciones={[
        { icono: 'verified_user_outlined', etiqueta: 'Códigos', alPresionar: abrirDestinoCodigos },
        // Who only has a PIN is no employee of the account, and is looked for here all the same.
        ...(usuarios.vendedores.lista.length
          ? [{ icono: 'badge_outlined', etiqueta: 'De este equipo', alPresionar: () => abrirRuta('/perfil') }]
          : []),
        { icono: 'refresh', etiqueta: 'Actualizar', alPresionar: usuarios.cargar },
      ]}
      vacio={{ icono: 'groups_outlined', mensaje: 'No hay usuarios para mostrar' }}
    />
  )
})

/** Whoever runs the business may do everything: of him there is only his address to read. */
const abrirPermisos = ({ idEmpleado, nombre, correo, rol, rolAcceso }: UsuarioNube) =>
  rol === 'CAJERO' ? editarPermisos({ idEmpleado, nombre, rol: rolAcceso }) : leerFila(nombre, [correo])

/**
 * Spreading the name takes its first whole character, where an index could cut an emoji in half;
 * "ángel" gives "Á" and an empty name "?". A role other than DUEÑO or ENCARGADO is shown as
 * "Cajero". The owner has no menu, so from here nobody can let him go or change his PIN.
 */
const Fila = ({ usuarios, empleado }: Props & { empleado: UsuarioNube }) => (
  <FilaLista
    inicio={<Retrato aria-hidden>{[...empleado.nombre][0]?.toLocaleUpperCase('es-MX') ?? '?'}</Retrato>}
    titulo={empleado.nombre}
    datos={[empleado.correo]}
    cifra={empleado.rol === 'DUEÑO' ? 'Dueño' : empleado.rol === 'ENCARGADO' ? 'Encargado' : 'Cajero'}
    estado={empleado.activo ? 'Activo' : 'Inactivo'}
    final={
      empleado.rol !== 'DUEÑO' && (
        <MenuMasOpciones
          etiqueta={`Opciones de ${empleado.nombre}`}
          opciones={[
            empleado.rol === 'CAJERO' && {
              icono: 'admin_panel_settings_outlined',
              etiqueta: 'Permisos',
              // Offered for a CAJERO alone, so `abrirPermisos` takes the branch that edits. For
              // other roles it would only open the address to read.
              alPresionar: () => abrirPermisos(empleado),
            },
            {
              icono: 'password',
              etiqueta: 'Cambiar PIN',
              // An ENCARGADO has this entry too, though he has none for permissions.
              alPresionar: () => abrirPinEmpleado(usuarios, empleado),
            },
            {
              icono: 'person_remove_outlined',
              etiqueta: 'Dar de baja (liberar correo)',
              // Nothing is asked here, because `darDeBaja` brings its own confirmation, tells the
              // outcome and loads the list again.
              alPresionar: () => usuarios.darDeBaja(empleado),
            },
          ]}
        />
      )
    }
  />
)

/**
 * Takes only the sellers out of the controller, which loads no employees as long as `conCuenta` is
 * false. The notice above them draws nothing where it doesn't apply.
 */
const Locales = observer(({ usuarios: { vendedores } }: Props) => (
  <PaginaColumnas
    titulo={TITULO}
    icono={ICONO}
    introduccion={<SinSesion />}
    columna1={<SeccionVendedores vendedores={vendedores} />}
  />
))

/** The business has an account, and its employees are there: they haven't gone. */
const SinSesion = observer(() => {
  const { token, usuarioActual } = buscar('EstadoSesion')
  // The notice is for an administrator whose account is linked while the session has no token, as
  // after coming in by PIN once the cloud has ended the session. Without a linked account there
  // are no employees to miss, and with another role signing in wouldn't show them.
  if (token || !buscar('EstadoAcceso').cuentaLigada || usuarioActual.rol !== 'ADMINISTRADOR') return null
  // The text of the button may be empty; then the notice stands without a button.
  const { textoBoton, alPulsar } = caminoACuenta()
  return (
    <>
      <CajaAviso tono="aviso">Para ver a tus empleados con cuenta, inicia sesión con la tuya.</CajaAviso>
      {textoBoton && <Boton icono="login" etiqueta={textoBoton} alPresionar={alPulsar} />}
    </>
  )
})
