/** Asks the user for what a part of the program needs of the device, and says why first. */
import { createElement } from 'react'
import { esperarCalma } from '#nav/enCalma'
import type { Permiso } from '#platform/PermisosDispositivo'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { explicacionPermisos, permisosDeModulo } from '../permisosModulo'
import type { PreguntaPermiso } from './DialogoPermiso'

const CLAVE_BATERIA = 'orvan_battery_opt_asked_v1'
const ESPERA_REGRESO_MS = 300_000

const DialogoPermiso = vistaPerezosa(async () => (await import('./DialogoPermiso')).DialogoPermiso)

const preguntar = async (pregunta: PreguntaPermiso): Promise<boolean> =>
  (await abrirDialogo<boolean>(
    cerrar => createElement(DialogoPermiso, { ...pregunta, cerrar }),
    'permiso',
  )) === true

/** A device that can't tell hasn't granted anything. */
const concedido = async (permiso: Permiso): Promise<boolean> =>
  (await plataforma()
    .permisos.estado(permiso)
    .catch(() => 'negado')) === 'concedido'

/** Answers whether the user has left for the settings. */
async function abrirAjustes(): Promise<boolean> {
  if (await plataforma().permisos.abrirAjustes()) return true
  mostrarAviso(
    'Permiso bloqueado',
    'El navegador ya no lo pregunta. Permítelo en el icono que está junto a la dirección de esta página.',
  )
  return false
}

/** Ends when the user is back from the device's settings, or after a while. */
function esperarRegreso(): Promise<void> {
  const { vida } = plataforma()
  return new Promise(cumplir => {
    const reloj = setTimeout(terminar, ESPERA_REGRESO_MS)
    const soltar = vida.alCambiar(estado => estado === 'resumed' && terminar())
    function terminar() {
      clearTimeout(reloj)
      soltar()
      cumplir()
    }
  })
}

/** One permission, without an explanation: whoever asks has just pressed what needs it. */
export async function asegurarPermiso(permiso: Permiso): Promise<boolean> {
  if (await concedido(permiso)) return true
  if (permiso === 'ubicacionSiempre') {
    return pedirUbicacionEnDosPasos()
  }
  if (permiso === 'bluetooth') {
    // Looking for devices tells where one is.
    return (await pedir('bluetooth')) && ((await concedido('ubicacion')) || pedir('ubicacion'))
  }
  return pedir(permiso)
}

async function pedir(permiso: Permiso): Promise<boolean> {
  const respuesta = await plataforma().permisos.pedir(permiso)
  if (respuesta === 'bloqueado') void abrirAjustes()
  return respuesta === 'concedido'
}

/** All that a module needs; true when all of it is granted. */
export async function asegurarPermisosModulo(modulo: string, titulo: string): Promise<boolean> {
  const faltan: Permiso[] = []
  for (const permiso of permisosDeModulo(modulo)) if (!(await concedido(permiso))) faltan.push(permiso)
  if (faltan.length === 0) return true
  const texto = explicacionPermisos(modulo)
  if (!(await preguntar({ titulo: `Permiso para ${titulo}`, texto, si: 'Permitir' }))) return false
  let todos = true
  for (const permiso of faltan) {
    const dado =
      permiso === 'ubicacionSiempre' ? await pedirUbicacionEnDosPasos() : await asegurarPermiso(permiso)
    if (dado && permiso === 'ubicacionSiempre') await pedirSinOptimizacionBateria()
    todos &&= dado
  }
  return todos
}

/** Devices grant the location of a closed program only to one that already has it while in use. */
async function pedirUbicacionEnDosPasos({ conAjustes = true } = {}): Promise<boolean> {
  const { permisos } = plataforma()
  if (!(await concedido('ubicacion'))) {
    const seguir = await preguntar({
      titulo: 'Ubicación — paso 1 de 2',
      texto: `Android no permite pedir “todo el tiempo” de golpe.

En el siguiente aviso elige:
• Ubicación Precisa (no Aproximada)
• Al usar la app

Si solo das Aproximada, el mapa puede marcar lejos del lugar real.
Después te pediremos “Permitir todo el tiempo”.`,
      si: 'Continuar',
    })
    if (!seguir) return false
    const respuesta = await permisos.pedir('ubicacion')
    if (respuesta !== 'concedido') {
      if (conAjustes && respuesta === 'bloqueado') await irAAjustes()
      return concedido('ubicacionSiempre')
    }
  }
  if (await concedido('ubicacionSiempre')) return true
  const seguir = await preguntar({
    titulo: 'Ubicación — paso 2 de 2',
    texto: `Para compartir la ubicación mientras trabajas elige “Permitir todo el tiempo”.

Si Android abre Ajustes → Permisos → Ubicación, selecciona esa opción ahí.`,
    si: 'Pedir permiso',
  })
  if (!seguir) return false
  if ((await permisos.pedir('ubicacionSiempre')) === 'concedido') return true
  if (!conAjustes) return false
  const abrir = await preguntar({
    titulo: 'Activar en Ajustes',
    texto: 'Abre Ajustes de Tiendora → Permisos → Ubicación → “Permitir todo el tiempo”.',
    si: 'Abrir ajustes',
  })
  if (!abrir) return false
  await irAAjustes()
  return concedido('ubicacionSiempre')
}

async function irAAjustes() {
  if (await abrirAjustes()) await esperarRegreso()
}

let pregunta: Promise<boolean> | undefined
let urge = false
/** Who has been asked since the program started, and whether he agreed. */
const preguntados = new Map<string, boolean>()

/**
 * Asks whoever works here for his location, once a session. He may refuse and go on selling: then it is false, and the
 * device isn't to ask him once more. `ya`: at once, not as soon as nobody is busy.
 */
export function pedirUbicacionMonitoreo({ ya = false } = {}): Promise<boolean> {
  urge ||= ya
  pregunta ??= preguntarUnaVez().finally(() => {
    pregunta = undefined
    urge = false
  })
  return pregunta
}

/** Who has refused has thought better of it: he is asked once more. */
export const olvidarNegativaUbicacion = () => preguntados.clear()

async function preguntarUnaVez(): Promise<boolean> {
  if (await concedido('ubicacionSiempre')) return true
  await esperarCalma(() => urge)
  if (await concedido('ubicacionSiempre')) return true
  const quien = buscarOpcional('EstadoSesion')?.usuarioActual.usuario ?? ''
  const antes = preguntados.get(quien)
  if (antes !== undefined) return antes
  const si = await preguntar({
    titulo: 'Compartir tu ubicación',
    texto: `Tu negocio usa el monitoreo: mientras Tiendora esté abierta en este equipo, quien lo administra ve dónde andas.

Si aceptas, elige «Permitir» en el siguiente aviso. Si no, puedes seguir trabajando igual.`,
    si: 'Continuar',
  })
  preguntados.set(quien, si)
  if (si && (await plataforma().permisos.pedir('ubicacion')) === 'concedido')
    await pedirSinOptimizacionBateria()
  return si
}

/** Asked once for each installation, whatever the answer. */
async function pedirSinOptimizacionBateria(): Promise<void> {
  const { preferencias, permisos } = plataforma()
  if (preferencias.leer(CLAVE_BATERIA) || (await concedido('bateriaSinLimite'))) return
  const si = await preguntar({
    titulo: 'Batería sin restricciones',
    texto: `Para que el GPS siga activo mientras trabajas, permite que Tiendora ignore la optimización de batería.

Si el teléfono la limita, la ubicación deja de enviarse.`,
    si: 'Permitir',
  })
  await preferencias.guardar(CLAVE_BATERIA, true)
  if (si) await permisos.pedir('bateriaSinLimite')
}
