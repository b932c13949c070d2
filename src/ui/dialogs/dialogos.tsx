import type { ReactNode } from 'react'
import { navegador } from '#nav/routes/navegador'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { vistaPerezosa } from '../vistaPerezosa'
import {
  abrirDialogo,
  mostrarModalPantallaCompleta,
  type OpcionesModal,
  type TituloModal,
} from './abrirDialogo'
import { Progreso } from './Progreso'
import type {
  Cerrar,
  OpcionesCantidad,
  OpcionesConfirmar,
  OpcionesFecha,
  OpcionesHora,
  OpcionesPeriodo,
  OpcionesTexto,
  OpcionLista,
  Periodo,
  PeriodoSucursales,
  SucursalPeriodo,
} from './preguntas'

export { abrirDialogo, mostrarModalPantallaCompleta }

const PaginaConfirmacion = vistaPerezosa(
  async () => (await import('../pages/PaginaConfirmacion')).PaginaConfirmacion,
)
const MarcoDialogo = vistaPerezosa(async () => (await import('./MarcoDialogo')).MarcoDialogo)
const DialogoOpciones = vistaPerezosa(
  async () => (await import('./questions/DialogoOpciones')).DialogoOpciones<unknown>,
)
const DialogoCantidad = vistaPerezosa(
  async () => (await import('./questions/DialogoCantidad')).DialogoCantidad,
)
const DialogoTextoValor = vistaPerezosa(
  async () => (await import('./questions/DialogoTextoValor')).DialogoTextoValor,
)
const DialogoFecha = vistaPerezosa(async () => (await import('./questions/DialogoFecha')).DialogoFecha)
const DialogoHora = vistaPerezosa(async () => (await import('./questions/DialogoHora')).DialogoHora)
const DialogoPeriodo = vistaPerezosa(async () => (await import('./questions/DialogoPeriodo')).DialogoPeriodo)
const DialogoPeriodoSucursales = vistaPerezosa(
  async () => (await import('./questions/DialogoPeriodoSucursales')).DialogoPeriodoSucursales,
)
const DialogoProgreso = vistaPerezosa(
  async () => (await import('./questions/DialogoProgreso')).DialogoProgreso,
)

/** Asks before something happens. Only a clear yes answers true. */
export async function confirmar(
  titulo: string,
  mensaje: string,
  opciones?: OpcionesConfirmar,
): Promise<boolean> {
  const si = await abrirDialogo(
    cerrar => <PaginaConfirmacion {...opciones} titulo={titulo} mensaje={mensaje} cerrar={cerrar} />,
    MODAL_COMPLETO,
  )
  return si === true
}

/**
 * The short question, answered by "Sí" or "No", or in words of its own. `inesperada` comes by itself after something else:
 * what is typed just then was meant for that, and is no yes.
 */
export async function confirmarSiNo(
  titulo: string,
  mensaje: string,
  { si: acepta = 'Sí', no = 'No', inesperada = false } = {},
): Promise<boolean> {
  const si = await abrirDialogo<boolean>(cerrar => (
    <MarcoDialogo
      titulo={titulo}
      cerrar={() => cerrar(false)}
      cancelar={no}
      principal={{ etiqueta: acepta, alPresionar: () => cerrar(true) }}
      porLeer={inesperada ? 'siempre' : 'trasEnter'}
    >
      {mensaje}
    </MarcoDialogo>
  ))
  return si === true
}

/** The same with buttons at the lower edge. */
export const mostrarModalConAcciones = <R,>(
  titulo: TituloModal,
  cuerpo: (cerrar: Cerrar<R>) => ReactNode,
  botones: (cerrar: Cerrar<R>) => ReactNode,
  opciones?: OpcionesModal<R>,
): Promise<R | undefined> => mostrarModalPantallaCompleta(titulo, cuerpo, { ...opciones, botones })

/** One thing out of a short list; `actual` is marked. `inesperada` as for `confirmarSiNo`: that chooses nothing. */
export function elegirOpcion<V>(
  titulo: string,
  opciones: readonly OpcionLista<V>[],
  actual?: V,
  { inesperada = false, mensaje }: { inesperada?: boolean; mensaje?: string } = {},
): Promise<V | undefined> {
  return abrirDialogo<V>(cerrar => (
    <DialogoOpciones
      titulo={titulo}
      mensaje={mensaje}
      opciones={opciones}
      actual={actual}
      porLeer={inesperada ? 'siempre' : undefined}
      cerrar={cerrar as Cerrar<unknown>}
    />
  ))
}

/** A quantity above 0, or 0 where that is wanted. */
export const ingresarCantidad = (opciones: OpcionesCantidad = {}): Promise<number | undefined> =>
  abrirDialogo<number>(cerrar => <DialogoCantidad {...opciones} cerrar={cerrar} />)

export const ingresarTexto = (opciones: OpcionesTexto): Promise<string | undefined> =>
  abrirDialogo<string>(cerrar => <DialogoTextoValor {...opciones} cerrar={cerrar} />)

/** A day, without a time. */
export const elegirFecha = (opciones: OpcionesFecha = {}): Promise<Date | undefined> =>
  abrirDialogo<Date>(cerrar => <DialogoFecha {...opciones} cerrar={cerrar} />)

/** A time on the day of `inicial`, or today. */
export const elegirHora = (opciones: OpcionesHora = {}): Promise<Date | undefined> =>
  abrirDialogo<Date>(cerrar => <DialogoHora {...opciones} cerrar={cerrar} />)

export const elegirPeriodo = (titulo: string, opciones?: OpcionesPeriodo): Promise<Periodo | undefined> =>
  abrirDialogo<Periodo>(cerrar => <DialogoPeriodo {...opciones} titulo={titulo} cerrar={cerrar} />)

/** A period, and which branches or delivery places of a customer belong to it. */
export const elegirPeriodoSucursales = (
  titulo: string,
  sucursales: readonly SucursalPeriodo[],
  inicial?: Periodo,
): Promise<PeriodoSucursales | undefined> =>
  abrirDialogo<PeriodoSucursales>(cerrar => (
    <DialogoPeriodoSucursales titulo={titulo} sucursales={sucursales} inicial={inicial} cerrar={cerrar} />
  ))

let enCurso: Progreso | undefined
let cuantos = 0

interface OpcionesProgreso {
  cancelable?: boolean
  /** Whoever has been in another app meanwhile finds no dialog in his way; the task goes on. */
  soloALaVista?: boolean
}

/**
 * Runs a task while the user sees that it is under way. One inside another only changes the words for its time.
 * A failure reaches the caller after the dialog has gone.
 */
export async function ejecutarConProgreso<R>(
  mensaje: string,
  tarea: (progreso: Progreso) => Promise<R>,
  { cancelable = false, soloALaVista = false }: OpcionesProgreso = {},
): Promise<R> {
  if (enCurso) {
    const progreso = enCurso
    const anterior = progreso.mensaje
    progreso.decir(mensaje)
    try {
      return await tarea(progreso)
    } finally {
      progreso.decir(anterior)
    }
  }
  const progreso = new Progreso(mensaje, cancelable)
  const nombre = `progreso-${++cuantos}`
  enCurso = progreso
  void abrirDialogo(cerrar => <DialogoProgreso progreso={progreso} cerrar={cerrar} />, nombre)
  const soltar = () => {
    if (enCurso === progreso) enCurso = undefined
    const entrada = navegador.pila.find(otra => otra.nombre === nombre)
    if (entrada) navegador.cerrarEntrada(entrada)
  }
  const alOcultarse = () => document.hidden && soltar()
  if (soloALaVista) document.addEventListener('visibilitychange', alOcultarse)
  try {
    return await tarea(progreso)
  } finally {
    if (soloALaVista) document.removeEventListener('visibilitychange', alOcultarse)
    soltar()
  }
}
