import { computed, runInAction } from 'mobx'
import { createContext, useCallback, useContext, useEffect, useState } from 'react'
import type { NombreServicio, Servicios } from '#registry'
import { type Consulta, type DatosPendiente, Entrada } from './Entrada'
import { navegador } from './navegador'

/** The entry of the stack that a view belongs to; the root view sets it. */
export const ContextoEntrada = createContext<Entrada | undefined>(undefined)

/** The entry that a view belongs to. Outside the navigator (a view drawn alone, as in tests) a view gets an entry of its own, for as long as it lives. */
export function useEntrada(): Entrada {
  const delNavegador = useContext(ContextoEntrada)
  const [propia] = useState(() => delNavegador ?? new Entrada({ tipo: 'pagina', nombre: '' }))
  useEffect(() => (delNavegador ? undefined : () => propia.liberar()), [delNavegador, propia])
  return delNavegador ?? propia
}

interface RutaDePagina {
  nombre: string
  consulta: Consulta
  argumentos: unknown
  /** Closes this very page or dialog, also when something else was opened above it meanwhile. */
  cerrar: (resultado?: unknown) => void
}

/** Where this page was opened and with what. Inside an `observer` it follows changes of query and arguments. */
export function useRuta(): RutaDePagina {
  const entrada = useEntrada()
  return {
    nombre: entrada.nombre,
    consulta: entrada.consulta,
    argumentos: entrada.argumentos,
    cerrar: resultado => navegador.cerrarEntrada(entrada, resultado),
  }
}

/** A name that a service answers to is only for that service: anything else would take its place for everybody. */
type NombreLibre<N extends string, T> = N extends NombreServicio ? (T extends Servicios[N] ? N : never) : N

/**
 * The controller of this page or dialog: made once, found by others under its name while the page lives, and gone
 * with it; its `alCerrar()` runs then.
 */
export function useControlador<T extends object, N extends string = string>(
  nombre: NombreLibre<N, T>,
  hacer: () => T,
): T {
  return useEntrada().controlador(nombre, hacer)
}

/** Whether this page or dialog is the one on top. Reactive inside an `observer`. */
export function useEstaArriba(): boolean {
  const entrada = useContext(ContextoEntrada)
  // A page far below draws itself anew for no dialog that opens or closes.
  return computed(() => !entrada || navegador.tope === entrada).get()
}

/** Whether this page is in sight, also behind a dialog. Reactive inside an `observer`. */
export function useEstaALaVista(): boolean {
  const entrada = useContext(ContextoEntrada)
  return computed(() => !entrada?.esPagina || navegador.pagina === entrada).get()
}

/** Takes part in the user's step back (browser, Escape, back arrow); true from `manejador` keeps the page open. */
export function useAlRegresar(manejador: (() => boolean) | undefined): void {
  const entrada = useEntrada()
  useEffect(() => {
    if (!manejador) return
    entrada.fijarAlRegresar(manejador)
    return () => entrada.fijarAlRegresar(undefined)
  }, [entrada, manejador])
}

/** Keeps the user at this page or dialog for as long as `mientras` answers so. */
export function useRetener(mientras: (() => boolean) | undefined): void {
  const entrada = useEntrada()
  useAlRegresar(mientras)
  useEffect(() => {
    const fijar = (retiene: typeof mientras) =>
      runInAction(() => {
        entrada.retiene = retiene
      })
    fijar(mientras)
    return () => fijar(undefined)
  }, [entrada, mientras])
}

/**
 * For screens with a draft of their own: `dejar` saves it and describes the screen, which then can be left in the
 * background and also resumed after a restart (arguments `restaurarPendiente` and `idTareaPendiente`).
 */
export function useDejarPendiente(dejar: (() => DatosPendiente) | undefined): void {
  const entrada = useEntrada()
  useEffect(() => {
    entrada.alDejarPendiente = dejar
    return () => {
      entrada.alDejarPendiente = undefined
    }
  }, [entrada, dejar])
}

/** The same for what keeps no draft: it waits as it is, as long as the program runs. */
export function useEsperarAMedias(aMedias: boolean, titulo: string): void {
  const { id } = useEntrada()
  const dejar = useCallback(
    () => ({ titulo, subtitulo: 'Sin guardar', ruta: '', claveRecurso: id }),
    [titulo, id],
  )
  useDejarPendiente(aMedias ? dejar : undefined)
}
