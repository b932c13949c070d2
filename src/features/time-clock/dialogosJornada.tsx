import { esPin } from '#data/secure/pin'
import { buscar } from '#registry'
import { avisarHecho, mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { CampoPin, pedirPinEquipo } from '#ui/dialogs/questions/DialogoPin'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { formatearHora } from '#ui/text/formato'
import type { EmpleadoJornada } from './EmpleadoJornada'
import { fallaDePin, guardarPinEmpleado } from './pinJornada'
import { ErrorJornada } from './RelojChecador'
import { AVISO_LIMITE, estadoLimiteLegal, horasTrabajadas, turnosDeSemana } from './turnos'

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
      revisar: ({ pin }) => (esPin(pin) ? undefined : { campo: 'pin', mensaje: PIN_INVALIDO }),
      async guardar({ pin }) {
        try {
          await hacer(pin)
          return true
        } catch (error) {
          if (!(error instanceof ErrorJornada)) throw error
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
      cerrar={cerrar}
    >
      <MarcoDeCampo de={formulario} campo="pin">
        {campo => <CampoPin {...campo} etiqueta="Tu PIN" autoFocus />}
      </MarcoDeCampo>
    </DialogoFormulario>
  ))
}

export const checar = (empleado: EmpleadoJornada) =>
  conPin(empleado, {
    titulo: 'Registrar entrada o salida',
    etiqueta: 'Registrar',
    async hacer(pin) {
      const { tipo, horaEquipo } = await buscar('RelojChecador').registrar(empleado, pin)
      const que = tipo === 'salida' ? 'Salida' : 'Entrada'
      avisarHecho(`${que} ${formatearHora(horaEquipo)}`, empleado.nombre)
    },
  })

/** Only he himself reads how long he has worked. */
export async function verMisHoras(empleado: EmpleadoJornada) {
  const bien = await conPin(empleado, {
    titulo: 'Mis horas de la semana',
    etiqueta: 'Ver mis horas',
    async hacer(pin) {
      const falla = await fallaDePin(empleado.idUuid, pin)
      if (falla) throw new ErrorJornada(falla)
    },
  })
  if (!bien) return
  const ahora = new Date()
  const turnos = turnosDeSemana(buscar('RelojChecador').turnosDe(empleado), ahora)
  const horas = horasTrabajadas(turnos)
  const olvidadas = turnos.filter(({ olvidada }) => olvidada).length
  await mostrarDialogoAviso(
    'Mis horas de la semana',
    [
      `${horas.toFixed(2)} h trabajadas`,
      AVISO_LIMITE[estadoLimiteLegal(ahora.getFullYear(), horas)],
      olvidadas > 0 && `${olvidadas} entrada(s) sin salida: no cuentan horas. Avísale al dueño.`,
    ]
      .filter(Boolean)
      .join('\n'),
  )
}

interface DatosAlta extends DatosPin {
  nombre: string
}

export function agregarEmpleado() {
  const formulario = new Formulario<DatosAlta, EmpleadoJornada>(
    { nombre: '', pin: '' },
    {
      revisar({ nombre, pin }) {
        const letras = nombre.trim().length
        if (letras < 1 || letras > 80)
          return { campo: 'nombre', mensaje: 'El nombre debe tener de 1 a 80 letras' }
        return esPin(pin) ? undefined : { campo: 'pin', mensaje: PIN_INVALIDO }
      },
      guardar: ({ nombre, pin }) => buscar('RelojChecador').agregarEmpleado(nombre, pin),
    },
  )
  return abrirDialogo<EmpleadoJornada>(cerrar => (
    <DialogoFormulario de={formulario} titulo="Alta de empleado" etiqueta="Guardar empleado" cerrar={cerrar}>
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

export async function cambiarPin({ idUuid, nombre }: EmpleadoJornada) {
  const pin = await pedirPinEquipo({
    titulo: `Nuevo PIN de ${nombre}`,
    mensaje: 'Vale en este equipo, para registrar su entrada y salida.',
    cancelar: 'Cancelar',
  })
  if (!pin) return
  await guardarPinEmpleado(idUuid, pin)
  avisarHecho(`PIN de ${nombre} guardado en este equipo`)
}
