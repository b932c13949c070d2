/*
 * Asks in dialogs for what the clock needs from employees and owner, and shows the hours of this
 * week and the last. conPin is the shared PIN form: checar uses it to register a press,
 * verMisHoras to let somebody read his own hours. What the clock refuses with an ErrorJornada is
 * marked on a field of the form, so that he can try again; other errors pass through. verHoras
 * itself asks for no PIN, and agregarEmpleado has a form of its own, with the name added.
 */
import { esPin } from '#data/secure/pin'
import { perfilActual } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisarHecho, mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { CampoPin } from '#ui/dialogs/questions/DialogoPin'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import type { Checada } from './Checada'
import type { EmpleadoJornada } from './EmpleadoJornada'
import { fallaDePin } from './pinJornada'
import { ErrorJornada } from './RelojChecador'
import { AVISO_LIMITE, estadoLimiteLegal, horasTrabajadas, type Turno, turnosPorPagar } from './turnos'

const PIN_INVALIDO = 'El PIN debe tener de 4 a 6 dígitos'

interface DatosPin {
  pin: string
}

/** Asks for somebody's PIN, and does with it what he came for. */
function conPin(
  empleado: EmpleadoJornada,
  { titulo, etiqueta, hacer }: { titulo: string; etiqueta: string; hacer: (pin: string) => Promise<unknown> },
) {
  const formulario: Formulario<DatosPin, true> = new Formulario<DatosPin, true>(
    { pin: '' },
    {
      // Looks at the shape of the PIN only; whether it is his, hacer finds out.
      revisar: ({ pin }) => (esPin(pin) ? undefined : { campo: 'pin', mensaje: PIN_INVALIDO }),
      async guardar({ pin }) {
        try {
          await hacer(pin)
          // What hacer gave is dropped: true is the sign verMisHoras waits for.
          return true
        } catch (error) {
          if (!(error instanceof ErrorJornada)) throw error
          // A refused PIN is wiped, so he types it anew instead of mending it.
          formulario.cambiar('pin', '')
          formulario.marcar({ campo: 'pin', mensaje: error.message })
          return undefined
        }
      },
    },
  )
  return abrirDialogo<true>(cerrar => (
    <DialogoFormulario
      de={formulario}
      titulo={titulo}
      subtitulo={empleado.nombre}
      etiqueta={etiqueta}
      secreto
      cerrar={cerrar}
    >
      <MarcoDeCampo de={formulario} campo="pin">
        {campo => <CampoPin {...campo} etiqueta="PIN del empleado" autoFocus />}
      </MarcoDeCampo>
    </DialogoFormulario>
  ))
}

/** He punched yesterday, and nothing says that he went. */
const llegaOSale = ({ entrada: { horaEquipo } }: Turno) =>
  elegirOpcion<Checada['tipo']>('¿Llegas o te vas?', [
    {
      valor: 'entrada',
      etiqueta: 'Llego',
      detalle: `Ayer falta una hora: lo último fue una entrada a las ${formatearHora(horaEquipo)}`,
      icono: 'login',
    },
    { valor: 'salida', etiqueta: 'Me voy', detalle: 'Trabajé toda la noche', icono: 'logout' },
  ])

export const checar = (empleado: EmpleadoJornada) =>
  conPin(empleado, {
    titulo: 'Registrar entrada o salida',
    etiqueta: 'Registrar',
    async hacer(pin) {
      // llegaOSale is asked only if the open shift began on another day. Until he answers, other
      // presses wait in the clock's queue; without an answer the clock throws, and its words
      // appear at the PIN.
      const { tipo, horaEquipo } = await buscar('RelojChecador').registrar(empleado, pin, llegaOSale)
      // After a double press this is the record of the first, with its hour.
      const que = tipo === 'salida' ? 'Salida' : 'Entrada'
      avisarHecho(`${que} ${formatearHora(horaEquipo)}`, empleado.nombre)
    },
  })

/** Besides whoever runs the shop, only he himself reads how long he has worked. */
export async function verMisHoras(empleado: EmpleadoJornada) {
  const bien = await conPin(empleado, {
    titulo: 'Mis horas de la semana',
    etiqueta: 'Ver mis horas',
    async hacer(pin) {
      // Checks the PIN without going through registrar, so looking at hours leaves no press
      // behind.
      const falla = await fallaDePin(empleado, pin)
      if (falla) throw new ErrorJornada(falla)
    },
  })
  if (bien) await verHoras(empleado)
}

/** This week's, and those that are paid on Monday. */
export function verHoras(empleado: EmpleadoJornada): Promise<void> {
  const ahora = new Date()
  const { estaSemana, laPasada } = turnosPorPagar(buscar('RelojChecador').turnosDe(empleado), ahora)
  const horas = horasTrabajadas(estaSemana)
  // A shift without an exit adds nothing to the sums, so its day is named; one that is still
  // running isn't olvidada and stays out.
  const sinSalida = [...estaSemana, ...laPasada].filter(({ olvidada }) => olvidada)
  const comoAnotar = perfilActual().administraUsuarios
    ? 'Anótala en «Horas trabajadas».'
    : 'El dueño puede anotarla.'
  // Without forgotten shifts the last line is false, and filter(Boolean) drops it before the rest
  // are joined.
  return mostrarDialogoAviso(
    `Horas de ${empleado.nombre}`,
    [
      `Esta semana: ${horas.toFixed(2)} h trabajadas`,
      AVISO_LIMITE[estadoLimiteLegal(ahora.getFullYear(), horas)],
      `La semana pasada: ${horasTrabajadas(laPasada).toFixed(2)} h`,
      sinSalida.length > 0 &&
        `Sin salida, no cuentan horas: ${sinSalida.map(({ entrada }) => fechaCorta(entrada.horaEquipo)).join(', ')}. ${comoAnotar}`,
    ]
      .filter(Boolean)
      .join('\n'),
  )
}

interface DatosAlta extends DatosPin {
  nombre: string
}

export function agregarEmpleado() {
  const formulario: Formulario<DatosAlta, EmpleadoJornada> = new Formulario<DatosAlta, EmpleadoJornada>(
    { nombre: '', pin: '' },
    {
      revisar({ nombre, pin }) {
        // Counted without outer blanks, as agregarEmpleado saves it: three blanks are 0 letters
        // and are refused.
        const letras = nombre.trim().length
        if (letras < 1 || letras > 80)
          return { campo: 'nombre', mensaje: 'El nombre debe tener de 1 a 80 letras' }
        return esPin(pin) ? undefined : { campo: 'pin', mensaje: PIN_INVALIDO }
      },
      async guardar({ nombre, pin }) {
        try {
          return await buscar('RelojChecador').agregarEmpleado(nombre, pin)
        } catch (error) {
          if (!(error instanceof ErrorJornada)) throw error
          // Refusals of the clock go under the name, even one about who may add employees; unlike
          // in conPin, the PIN stays as typed.
          formulario.marcar({ campo: 'nombre', mensaje: error.message })
          return undefined
        }
      },
    },
  )
  return abrirDialogo<EmpleadoJornada>(cerrar => (
    <DialogoFormulario
      de={formulario}
      titulo="Alta de empleado"
      etiqueta="Guardar empleado"
      secreto
      cerrar={cerrar}
    >
      <Campo de={formulario} campo="nombre" etiqueta="Nombre" maximo={80} autoFocus />
      <MarcoDeCampo de={formulario} campo="pin">
        {campo => (
          <CampoPin
            {...campo}
            etiqueta="PIN (4 a 6 dígitos)"
            ayuda="Vale en este equipo. Que lo elija él mismo."
          />
        )}
      </MarcoDeCampo>
    </DialogoFormulario>
  ))
}
