import { createRoot } from 'react-dom/client'
import { moduloApagado } from '#nav/access/moduloEnUso'
import { moduloDelCatalogo } from '#nav/access/modulos'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'
import { recordarRutaPendiente } from '#nav/routes/guardias'
import { buscarPagina } from '#nav/routes/lugares'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import './lugares'
import { instalarGanchosTeclado } from '#shell/atajosShell'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { mantenerCampoALaVista } from '#ui/fields/mantenerCampoALaVista'
import { seguirPresionLarga } from '#ui/seguirPresionLarga'
import { sostenerPulsacion } from '#ui/sostenerPulsacion'
import { ControladorArranque } from './ControladorArranque'
import { darPasos } from './darPasos'
import { leerEnlaceProfundo } from './enlaceProfundo'
import { conectarHistorial } from './historial'
import { pasosArranque } from './pasosArranque'
import { trasPrimeraPagina } from './trasPrimeraPagina'
import { CapaTeclado, VistaRaiz } from './VistaRaiz'

/** Starts the program in this window. The platform has been installed. `alCaer`: a failure has left the window empty. */
export async function iniciarApp(argumentos: readonly string[], alCaer: () => void): Promise<void> {
  // Whoever types or scans before there is a page means the first one.
  const soltarTeclas = retenerTeclas()
  await darPasos(pasosArranque)
  recordarRutaPendiente(leerEnlaceProfundo(argumentos) ?? location.hash)
  navegador.alNegar = ruta => {
    const { modulo = '', titulo, enRedLocal } = buscarPagina(ruta) ?? {}
    if (enRedLocal && plataforma().sinRedLocal)
      mostrarAviso('Solo en una computadora', `${titulo}: ábrela en una computadora con Tiendora.`)
    else if (moduloApagado(modulo))
      mostrarAviso(
        'Módulo apagado',
        `${moduloDelCatalogo(modulo)?.titulo ?? titulo} está apagado. Se enciende en Módulos.`,
      )
    else mostrarAviso('Permiso requerido', 'No tienes permiso para abrir esta pantalla.')
  }
  instalarGanchosTeclado()
  mantenerCampoALaVista()
  seguirPresionLarga()
  sostenerPulsacion()
  void limpiarYAbrirRuta('/arranque')
  conectarHistorial()
  // Until then the empty page itself says that the program is starting.
  await registrar('ControladorArranque', new ControladorArranque()).entrar()
  // Its code comes with that of the first page: no key is lost on the way. The wizard does without it.
  if (navegador.pagina?.nombre !== '/asistente-inicial') await CapaTeclado.traer().catch(() => {})

  const alMostrar = () => {
    soltarTeclas()
    void darPasos([
      { nombre: 'primera página', hacer: trasPrimeraPagina, esperar: true },
      { nombre: 'fondo', hacer: async () => darPasos((await import('./pasosFondo')).pasosFondo) },
    ])
  }
  const { errorDeVista } = buscar('ConsolaSistema')
  createRoot(document.getElementById('raiz')!, {
    onUncaughtError: (error, info) => {
      errorDeVista(error, info)
      alCaer()
    },
    onCaughtError: () => {},
  }).render(<VistaRaiz alMostrar={alMostrar} />)
}
