import { createRoot } from 'react-dom/client'
import { moduloApagado } from '#nav/access/moduloEnUso'
import { moduloDelCatalogo } from '#nav/access/modulos'
import { recordarRutaPendiente } from '#nav/routes/guardias'
import { buscarPagina } from '#nav/routes/lugares'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import './lugares'
import { instalarGanchosTeclado } from '#shell/atajosShell'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { darPasos } from './darPasos'
import { leerEnlaceProfundo } from './enlaceProfundo'
import { conectarHistorial } from './historial'
import { pasosArranque } from './pasosArranque'
import { VistaRaiz } from './VistaRaiz'

/** Starts the program in this window. The platform has been installed. */
export async function iniciarApp(argumentos: readonly string[] = []): Promise<void> {
  await darPasos(pasosArranque)
  const enlace = leerEnlaceProfundo(argumentos)
  recordarRutaPendiente(enlace ? enlace.replace(/^crm-agenda:.*/, '/crm-agenda') : location.hash)
  navegador.alNegar = ruta => {
    const { modulo = '', titulo } = buscarPagina(ruta) ?? {}
    if (moduloApagado(modulo))
      mostrarAviso(
        'Módulo apagado',
        `${moduloDelCatalogo(modulo)?.titulo ?? titulo} está apagado. Se enciende en Módulos.`,
      )
    else mostrarAviso('Permiso requerido', 'No tienes permiso para abrir esta pantalla.')
  }
  instalarGanchosTeclado()
  void limpiarYAbrirRuta('/arranque')
  conectarHistorial()

  const { errorDeVista } = buscar('ConsolaSistema')
  createRoot(document.getElementById('raiz')!, {
    onUncaughtError: (error, { componentStack }) => errorDeVista(error, componentStack),
    onCaughtError: () => {},
  }).render(<VistaRaiz />)
}
