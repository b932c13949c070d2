/*
 * Shows two dialogs for employees with a cloud account: one creates an employee, the other gives
 * an existing one another PIN. Both keep what is typed in their own state and check it before they
 * call the ControladorUsuarios they were given. Its answer is undefined when the thing is done,
 * which closes the dialog, or a sentence, which is shown while the input stays.
 */
import { useState } from 'react'
import { esPin } from '#data/secure/pin'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoPin } from '#ui/dialogs/questions/DialogoPin'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import type { ControladorUsuarios } from './ControladorUsuarios'
import type { EmpleadoNuevo, UsuarioNube } from './ServicioUsuarios'

/**
 * The constant type keeps each valor to the two roles that EmpleadoNuevo takes; a plain string
 * wouldn't fit into datos.
 */
const ROLES = [
  { valor: 'CAJERO', etiqueta: 'Cajero' },
  { valor: 'ENCARGADO', etiqueta: 'Encargado' },
] as const

const PIN = 'El PIN debe tener de 4 a 6 dígitos'

type Falla = { campo: keyof EmpleadoNuevo; mensaje: string } | undefined

/** The first thing that is wrong with a new employee's data. */
function revisarEmpleado({ nombre, correo, pin, contrasena }: EmpleadoNuevo): Falla {
  // The checks follow the order of the fields on the form and stop at the first that fails, so one
  // message shows at a time.
  if (!nombre.trim()) return { campo: 'nombre', mensaje: 'El nombre es obligatorio' }
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(correo.trim()))
    return { campo: 'correo', mensaje: 'Escribe un correo electrónico válido' }
  if (!esPin(pin.trim())) return { campo: 'pin', mensaje: PIN }
  // Length 0 passes, because an empty password means an invitation; 1 to 9 is refused. It is
  // measured trimmed, as it is sent, so eight letters between two spaces count as 8.
  const corta = contrasena.trim().length
  return corta > 0 && corta < 10
    ? {
        campo: 'contrasena',
        mensaje:
          'La contraseña debe tener al menos 10 caracteres (o déjala vacía para enviar invitación por correo)',
      }
    : undefined
}

const VACIO: EmpleadoNuevo = { nombre: '', correo: '', rol: 'CAJERO', pin: '', contrasena: '' }

interface PropsInvitar {
  usuarios: ControladorUsuarios
  cerrar: () => void
}

function DialogoInvitarEmpleado({ usuarios, cerrar }: PropsInvitar) {
  const [datos, setDatos] = useState(VACIO)
  // A falla belongs to one field and comes from the check here; a rechazo comes from the
  // controller, names no field and stands below the form.
  const [falla, setFalla] = useState<Falla>()
  const [rechazo, setRechazo] = useState('')
  // Hands a text field its value, its change handler and its error in one spread. The role stays
  // out, since its selector has no error to show and gives back one of ROLES.
  const de = (campo: Exclude<keyof EmpleadoNuevo, 'rol'>) => ({
    valor: datos[campo],
    alCambiar: (valor: string) => setDatos({ ...datos, [campo]: valor }),
    error: falla?.campo === campo ? falla.mensaje : undefined,
  })
  const crear = async () => {
    const nueva = revisarEmpleado(datos)
    // Sets the new fault or clears the old one, and the last refusal goes with it, so no outdated
    // message stands there while the request runs. Typing alone clears neither.
    setFalla(nueva)
    setRechazo('')
    if (nueva) return
    const motivo = await usuarios.crear(datos)
    if (motivo === undefined) cerrar()
    else setRechazo(motivo)
  }
  return (
    <MarcoDialogo
      titulo="Nuevo empleado nube"
      icono="person_add_alt"
      cerrar={cerrar}
      sinInterrumpir
      principal={{ etiqueta: 'Crear usuario', alPresionar: crear }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        <div>
          El empleado entra con su correo y pertenece solo a tu negocio hasta que lo des de baja para
          liberarlo.
        </div>
        <CampoTexto etiqueta="Nombre completo" requerido mayusculas="palabras" autoFocus {...de('nombre')} />
        <CampoTexto
          etiqueta="Correo electrónico"
          requerido
          tipo="correo"
          pista="empleado@correo.mx"
          {...de('correo')}
        />
        <SelectorSegmentos
          etiqueta="Rol"
          opciones={ROLES}
          valor={datos.rol}
          alCambiar={rol => setDatos({ ...datos, rol })}
        />
        <CampoPin etiqueta="PIN de caja (4 a 6 dígitos)" {...de('pin')} />
        <CampoTexto
          etiqueta="Contraseña (opcional, mín. 10 caracteres)"
          ayuda="Si la dejas vacía, se enviará un código a su correo."
          tipo="secreto"
          autocompletar="new-password"
          {...de('contrasena')}
        />
        {rechazo && (
          <div role="alert">
            <CajaAviso tono="error">{rechazo}</CajaAviso>
          </div>
        )}
      </div>
    </MarcoDialogo>
  )
}

function DialogoPinEmpleado({ usuarios, empleado, cerrar }: PropsInvitar & { empleado: UsuarioNube }) {
  const [pin, setPin] = useState('')
  const [falla, setFalla] = useState('')
  const guardar = async () => {
    // A PIN that esPin refuses doesn't reach the controller; both kinds of refusal end up at the
    // same field.
    const motivo = esPin(pin) ? await usuarios.cambiarPin(empleado, pin) : PIN
    if (motivo === undefined) cerrar()
    else setFalla(motivo)
  }
  return (
    <MarcoDialogo
      titulo={`Cambiar PIN de ${empleado.nombre}`}
      icono="password"
      cerrar={cerrar}
      sinInterrumpir
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
    >
      <CampoPin
        etiqueta="Nuevo PIN de caja"
        ayuda="4 a 6 dígitos"
        valor={pin}
        alCambiar={setPin}
        error={falla}
        autoFocus
      />
    </MarcoDialogo>
  )
}

/**
 * Wrapped so that the dialog closes without a result, whatever its frame passes to the handler.
 */
export const invitarEmpleado = (usuarios: ControladorUsuarios) =>
  abrirDialogo(cerrar => <DialogoInvitarEmpleado usuarios={usuarios} cerrar={() => cerrar()} />)

export const abrirPinEmpleado = (usuarios: ControladorUsuarios, empleado: UsuarioNube) =>
  abrirDialogo(cerrar => (
    <DialogoPinEmpleado usuarios={usuarios} empleado={empleado} cerrar={() => cerrar()} />
  ))
