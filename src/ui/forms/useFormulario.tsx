import { when } from 'mobx'
import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef } from 'react'
import { type AtajoTeclado, useAtajos } from '#nav/keyboard/useAtajos'
import { navegador, regresar } from '#nav/routes/navegador'
import { useAlRegresar, useDejarPendiente, useEntrada } from '#nav/routes/pagina'
import { leerRuta } from '#nav/routes/rutas'
import { buscarOpcional } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '../dialogs/avisos'
import { preguntarSalida } from '../dialogs/preguntarSalida'
import { asentarCampos } from '../fields/asentarCampos'
import { cifrasLegibles } from '../fields/cifrasLegibles'
import { enfocarFaltante, enfocarPrimero, enfocarSiguiente } from '../fields/enfocarSiguiente'
import { useOtraVez } from '../fields/useOtraVez'
import { claveBorrador } from './borradores'
import type { Formulario } from './Formulario'
import { guardarLoListo, guardarSolo, type SeGuarda } from './guardarSolo'
import { mostrarCampoInvalido } from './mostrarCampoInvalido'

interface OpcionesUso<D, R> {
  /** What follows: mostly the page closes with it. */
  alGuardar?: (guardado: R) => unknown
  /** How a dialog or modal closes; a page goes back by itself. */
  cerrar?: () => void
  /** It fills a modal by itself: the way back out of that is its own. */
  llenaModal?: boolean
  /** What F2 does, in words. */
  etiqueta?: string
  /** Of its keys in the guide. */
  titulo?: string
  /** False: what is typed is gone with the program, as secrets should be, and with its dialog. Only pages keep it. */
  recordar?: boolean
  /** Of a dialog: the address at which the same form is a page. There it is again after a restart. */
  pagina?: string
  /** A document that grows by lines has no last field: Enter never saves it. */
  sinFin?: boolean
  /** Of a dialog as long as a page: Enter leads from field to field in it, too. */
  porPasos?: boolean
  /** It saves by itself what this tells, and nobody is asked on leaving once all is saved. */
  guardaSolo?: () => SeGuarda<D>
  /** Enters what stands typed beside it and is in no field yet: whoever saves or leaves means that, too. Answers why it can't be. */
  asentar?: () => Promise<string | undefined>
}

/** Saves by itself what is ready, while somebody works on it; answers what that is now. */
function useGuardarSolo<D extends object, R>(formulario: Formulario<D, R>, guardaSolo?: () => SeGuarda<D>) {
  const puedeSolo = useRef(guardaSolo)
  useLayoutEffect(() => {
    puedeSolo.current = guardaSolo
  })
  const seGuarda = guardaSolo !== undefined
  useEffect(
    () => (seGuarda ? guardarSolo(formulario, () => puedeSolo.current?.() ?? false) : undefined),
    [formulario, seGuarda],
  )
  return puedeSolo
}

interface OpcionesBorrador<D> {
  /** Where the half-filled form is found again; nothing of what isn't kept. */
  direccion: string | undefined
  titulo: string | undefined
  recordar: boolean
  puedeSolo: RefObject<(() => SeGuarda<D>) | undefined>
}

/** What was typed and not saved outlives a restart, and waits among the things to finish. */
function useBorrador<D extends object, R>(
  formulario: Formulario<D, R>,
  { direccion, titulo, recordar, puedeSolo }: OpcionesBorrador<D>,
) {
  const entrada = useEntrada()
  // Before the first drawing: what was typed is there from the start.
  useLayoutEffect(() => {
    if (!direccion) return
    return formulario.recordar(claveBorrador(direccion), () =>
      buscarOpcional('ServicioPendientes')?.terminarFormulario(direccion),
    )
  }, [formulario, direccion])
  const alDejar = useCallback(() => {
    const { nombre = '', consulta } = direccion ? leerRuta(direccion) : {}
    return {
      tipo: 'formulario',
      titulo,
      subtitulo: formulario.nombre,
      claveRecurso: direccion ?? entrada.id,
      ruta: nombre,
      args: consulta && { consulta },
    }
  }, [direccion, entrada, formulario, titulo])
  useDejarPendiente(recordar && formulario.tocado ? alDejar : undefined)
  useEffect(() => {
    const avisar = async () => {
      await formulario.revision
      // What can be saved is saved at once, and nobody needs to hear of it.
      if (!formulario.recuperado || puedeSolo.current?.() === true) return
      mostrarBannerAviso({
        titulo: 'Sigues donde te quedaste',
        mensaje: 'Esto aún no se había guardado.',
        tono: 'info',
        segundos: 5,
        accion: {
          etiqueta: 'Empezar de nuevo',
          alPresionar: () => formulario.reiniciar(),
          // On another page it would empty this form unseen.
          mientras: () => [navegador.pagina, navegador.tope].includes(entrada),
        },
      })
    }
    void avisar()
  }, [formulario, puedeSolo, entrada])
}

/** In a dialog one hand is at the counter: Enter finishes as soon as nothing is missing. */
const PRIORIDAD = { pagina: 10, modal: 21, dialogo: 26, hoja: 26 }

/**
 * The keys of a form (F2 and Ctrl+S save, Enter leads to the next field), the way to its fault, and the question when
 * somebody leaves with something typed. `marco` goes around the fields.
 */
export function useFormulario<D extends object, R>(
  formulario: Formulario<D, R>,
  {
    alGuardar,
    cerrar,
    llenaModal,
    etiqueta = 'Guardar',
    titulo,
    recordar = true,
    pagina,
    sinFin,
    porPasos,
    guardaSolo,
    asentar,
  }: OpcionesUso<D, R> = {},
) {
  const marco = useRef<HTMLDivElement>(null)
  const entrada = useEntrada()
  const enDialogo = PRIORIDAD[entrada.tipo] === PRIORIDAD.dialogo
  const deUnaVez = enDialogo && !porPasos

  const otraVez = useOtraVez()
  /** What stands in its fields is being looked up, to be saved then. */
  const asentando = useRef(false)
  const asentarTodo = async (): Promise<boolean> => {
    if (!cifrasLegibles(marco.current) || !(await asentarCampos(marco.current))) return false
    const falta = await asentar?.()
    if (falta) mostrarAviso(titulo ?? etiqueta, falta)
    return !falta
  }
  const guardar = async (): Promise<void> => {
    if (asentando.current || (otraVez.esLaMisma && !formulario.tocado)) return
    asentando.current = true
    const listo = await asentarTodo().finally(() => {
      asentando.current = false
    })
    if (!listo) return
    if (guardaSolo) await when(() => !formulario.guardando)
    const guardado = await formulario.guardar()
    if (guardado !== undefined) {
      otraVez.anotar()
      await alGuardar?.(guardado)
    } else if (formulario.falla) {
      const parte = marco.current?.closest('[role=dialog]') ?? undefined
      mostrarCampoInvalido(formulario.falla.campo, { mensaje: formulario.porDecir, parte })
    }
  }
  const cerrarlo = cerrar ?? (() => regresar(undefined, { rutaAlterna: '/' }))
  /** The way out by "Cancelar", Escape or the arrow back. */
  const salir = async (): Promise<void> => {
    if (guardaSolo) {
      await asentar?.()
      await when(() => !formulario.guardando)
      await guardarLoListo(formulario, guardaSolo())
      if (!formulario.tocado && !formulario.conMas) return cerrarlo()
    }
    if (formulario.guardando || asentando.current) return
    const esSecreto = enDialogo && !recordar
    const respuesta =
      formulario.tocado && !esSecreto
        ? await preguntarSalida()
        : formulario.conMas
          ? await preguntarSalida('lo que agregaste')
          : 'salir'
    if (respuesta === 'guardar') {
      await guardar()
      // Some pages stay open once they are saved, and he was on his way out.
      if (!formulario.tocado && !formulario.conMas && navegador.tope === entrada) cerrarlo()
      return
    }
    if (respuesta !== 'salir') return
    formulario.reiniciar()
    cerrarlo()
  }
  useEffect(() => {
    if (!deUnaVez) marco.current?.setAttribute('data-pasos', '')
  })
  const siguiente = () => {
    const sigue = deUnaVez ? enfocarFaltante(marco.current) : enfocarSiguiente(marco.current)
    return sigue || (sinFin ? enfocarPrimero(marco.current) : guardar())
  }

  const puedeSolo = useGuardarSolo(formulario, guardaSolo)

  const oculto = { alEscribir: true, enBarra: false }
  const atajos: AtajoTeclado[] = [
    { tecla: 's', ctrl: true, accion: guardar, etiqueta, ...oculto },
    { tecla: 'Enter', accion: siguiente, etiqueta: 'Siguiente campo', ...oculto },
  ]
  if (!enDialogo) atajos.unshift({ tecla: 'F2', accion: guardar, etiqueta })
  useAtajos(PRIORIDAD[entrada.tipo], atajos, { titulo, activo: formulario.puedeEditar })

  const salirAhora = useRef(salir)
  useLayoutEffect(() => {
    salirAhora.current = salir
  })
  const alRegresar = useCallback(() => {
    void salirAhora.current()
    return true
  }, [])
  // A dialog that closes without a question does so by the step back, too.
  const esPropia = llenaModal || (enDialogo && cerrar !== undefined)
  useAlRegresar(
    esPropia || (entrada.esPagina && (formulario.tocado || formulario.conMas)) ? alRegresar : undefined,
  )

  const suya = pagina ?? (entrada.esPagina && entrada.nombre ? entrada.ruta : undefined)
  const direccion = recordar ? suya : undefined
  useBorrador(formulario, { direccion, titulo, recordar, puedeSolo })

  return { marco, guardar, salir }
}
