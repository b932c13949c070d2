/*
 * Shows the form with which an appointment is added or changed, in a modal over the open page. The
 * form object holds all values; the sections for contact and time read from it and write back,
 * through helpers where one choice affects more than its own field. Without an appointment in the
 * options it is a new one, which changes the title, the focus, the proposed destination and the
 * closing message. After saving, hecho picks the message, and the promise of abrirFormularioCita
 * hands the result to the caller.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { CampoPersona } from '#business/person/CampoPersona'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { esperaInternet } from '#data/sync/operaciones'
import { CampoCliente } from '#features/customers/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { abrirEmergente } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { CampoHora } from '#ui/fields/CampoHora'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { conDedo } from '#ui/pantalla'
import { avisarPorSubir } from '../avisarPorSubir'
import type { Cita } from '../ListaCitas'
import { SeccionDestino } from '../SeccionDestino'
import {
  cambiarContacto,
  elegirProveedor,
  type FormularioDeCita,
  nuevoFormularioCita,
  type OpcionesCita,
  OTRO_AVISO,
  proponerDestino,
  puedeCitarProveedor,
} from './nuevoFormularioCita'

/**
 * Values are minutes before the start, except OTRO_AVISO: it brings up a field in which the
 * minutes are typed.
 */
const RECORDATORIOS = [
  { valor: 0, etiqueta: 'No avisar' },
  { valor: 15, etiqueta: '15 minutos antes' },
  { valor: 30, etiqueta: '30 minutos antes' },
  { valor: 60, etiqueta: '1 hora antes' },
  { valor: 120, etiqueta: '2 horas antes' },
  { valor: OTRO_AVISO, etiqueta: 'Otro (minutos personalizados)' },
]

const CONTACTOS = [
  { valor: 'ninguno', etiqueta: 'Ninguno' },
  { valor: 'cliente', etiqueta: 'Cliente' },
  { valor: 'proveedor', etiqueta: 'Proveedor' },
] as const

const SIN_CONEXION = 'Cita guardada sin conexión (con ubicación si la marcaste). Se subirá al tener internet.'

/** The chosen day at the hour that it had. */
function enElDia(dia: Date, hora: Date) {
  // Works on a copy, since setHours would change the date that the field handed over. 5 March and
  // an old start at 10:30 give 5 March, 10:30, with seconds at zero.
  const fecha = new Date(dia)
  fecha.setHours(hora.getHours(), hora.getMinutes(), 0, 0)
  return fecha
}

/**
 * With fijo the customer is settled from outside: the choice of contact disappears, and the
 * customer field is locked and no longer optional.
 */
const Contacto = observer(({ f, fijo }: { f: FormularioDeCita; fijo?: boolean }) => {
  const { contacto } = f.datos
  // Suppliers are offered only to those who may make appointments with them. This limits the
  // choice alone: where the contact already is a supplier, the field for it is still shown below.
  const opciones = CONTACTOS.filter(({ valor }) => valor !== 'proveedor' || puedeCitarProveedor())
  return (
    <>
      {!fijo && (
        <div>
          <SelectorSegmentos
            etiqueta="Contacto"
            conRotulo
            valor={contacto}
            opciones={opciones}
            alCambiar={valor => cambiarContacto(f, valor)}
          />
          {contacto !== 'proveedor' && (
            <small>
              {puedeCitarProveedor()
                ? 'En citas a proveedor no uses cliente: elige Proveedor.'
                : 'Contacto opcional: ninguno o cliente.'}
            </small>
          )}
        </div>
      )}
      {contacto === 'cliente' && (
        <MarcoDeCampo de={f} campo="cliente">
          {campo => (
            <CampoCliente
              {...campo}
              deshabilitado={fijo}
              opcional={!fijo}
              ayuda={fijo ? undefined : 'Opcional si aún no sabes con quién es'}
            />
          )}
        </MarcoDeCampo>
      )}
      {contacto === 'proveedor' && (
        <MarcoDeCampo de={f} campo="proveedor">
          {campo => (
            <SelectorProveedor
              {...campo}
              alCambiar={proveedor => elegirProveedor(f, proveedor)}
              ayuda="No crees un cliente: elige uno del catálogo de proveedores"
            />
          )}
        </MarcoDeCampo>
      )}
    </>
  )
})

/**
 * Date and hour are two views of the single value inicio. A new date keeps the hour through
 * enElDia, and a cleared date is ignored, so the start isn't emptied from there. The field for
 * minutes exists only while OTRO_AVISO is chosen.
 */
const Cuando = observer(({ f }: { f: FormularioDeCita }) => {
  const { inicio, recordar, avisarUnDiaAntes } = f.datos
  return (
    <>
      <Par>
        <CampoFecha
          etiqueta="Fecha"
          valor={inicio}
          alCambiar={dia => dia && f.cambiar('inicio', enElDia(dia, inicio))}
        />
        <CampoHora
          etiqueta="Hora de la cita"
          valor={inicio}
          alCambiar={nuevo => f.cambiar('inicio', nuevo)}
        />
      </Par>
      <Campo de={f} campo="duracion" etiqueta="Duración (minutos)" tipo="entero" />
      <MarcoDeCampo de={f} campo="recordar">
        {campo => (
          <Desplegable
            {...campo}
            etiqueta="Avisar antes de la cita"
            ayuda="Ej. 1 hora antes = te avisa 60 min previos"
            opciones={RECORDATORIOS}
          />
        )}
      </MarcoDeCampo>
      {recordar === OTRO_AVISO && (
        <Campo
          de={f}
          campo="minutos"
          etiqueta="Minutos antes de la cita"
          tipo="entero"
          pista="Ej. 90"
          ayuda="Cuántos minutos antes de la hora programada"
        />
      )}
      <Interruptor
        etiqueta="También avisar 1 día antes"
        detalle="Notificación aparte, 24 horas antes de la cita"
        valor={avisarUnDiaAntes}
        alCambiar={valor => f.cambiar('avisarUnDiaAntes', valor)}
      />
    </>
  )
})

interface Props extends OpcionesCita {
  /**
   * The appointment is optional because the form may also be closed without one; the caller then
   * gets undefined.
   */
  cerrar: (cita?: Cita) => void
}

const FormularioCita = observer(({ cerrar, ...opciones }: Props) => {
  // The form is built from the options by this callback, so these describe how it starts out.
  const f = useControlador('FormularioCita', () => nuevoFormularioCita(opciones))
  const { cita } = opciones
  const esNueva = !cita
  // Only a new appointment gets a destination proposed; one that is being changed keeps the place
  // it has. Nobody waits for the proposal, so the form can be used meanwhile.
  useEffect(() => {
    if (esNueva) void proponerDestino(f)
  }, [f, esNueva])
  // Gets the appointment as saved, while cita is the one that the form was opened with, or
  // undefined for a new one.
  const hecho = ({ inicio, persona }: Cita) => {
    // This comes first and ends the matter: while the change waits for a connection, none of the
    // messages below appears.
    if (esperaInternet()) return avisarPorSubir('Agenda', SIN_CONEXION)
    const usuarios = obtenerListaUsuarios()
    // A colleague's appointment names him. One's own, or one without a person, is told in short,
    // worded by whether the customer was given from outside.
    if (!cita)
      return avisarHecho(
        persona && !usuarios.esMio(persona)
          ? `Cita creada para ${usuarios.nombreDe(persona)}`
          : opciones.conCliente
            ? 'Cita agendada'
            : 'Cita creada',
      )
    // Two Date objects are never equal by ===, so their times are compared as numbers. Moving from
    // 10:00 to 10:30 says "reagendada"; changing only the notes says "actualizada".
    avisarHecho(Number(inicio) === Number(cita.inicio) ? 'Cita actualizada' : 'Cita reagendada')
  }
  // The title takes the focus only in a new appointment and only where conDedo() is false. The
  // option conCliente is what fixes the contact.
  return (
    <PaginaFormulario
      de={f}
      titulo={cita ? 'Editar / reagendar' : 'Nueva cita'}
      icono="event_outlined"
      etiqueta="Guardar"
      alGuardar={hecho}
      cerrar={cerrar}
      columna1={
        <>
          <Seccion titulo="Cita" icono="event_note_outlined">
            {/* What is proposed is typed over. */}
            <Campo
              de={f}
              campo="titulo"
              etiqueta="Título"
              maximo={120}
              deNuevo={!cita}
              autoFocus={!cita && !conDedo()}
            />
            <Contacto f={f} fijo={opciones.conCliente} />
            <MarcoDeCampo de={f} campo="persona">
              {campo => <CampoPersona {...campo} etiqueta="Asignar a" todos="Todos" />}
            </MarcoDeCampo>
            <Campo
              de={f}
              campo="notas"
              etiqueta="Anotaciones"
              pista="Notas de la cita, acuerdos, etc."
              lineas={3}
            />
          </Seccion>
          <Seccion titulo="Fecha y recordatorios" icono="notifications_outlined">
            <Cuando f={f} />
          </Seccion>
        </>
      }
      columna2={<SeccionDestino de={f} campo="destino" titulo="Ubicación destino" />}
    />
  )
})

/** Adds or changes an appointment over whatever page is open. */
export const abrirFormularioCita = (opciones: OpcionesCita = {}): Promise<Cita | undefined> =>
  abrirEmergente<Cita>(cerrar => <FormularioCita {...opciones} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-cita',
  })
