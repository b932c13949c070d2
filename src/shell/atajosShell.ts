import { teclado } from '#nav/keyboard/ControladorTeclado'
import { navegador } from '#nav/routes/navegador'
import { pestanasVentas } from '#nav/routes/pestanasVentas'
import { esRutaDeSistema } from '#nav/routes/rutas'
import { buscar, buscarOpcional, estaRegistrado } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { avisarFalla } from '#ui/dialogs/intentar'
import { vibrarAlEscanear } from '#ui/scanner/vibrarAlEscanear'
import { pestanaPermitida } from './EstadoPestanasVentas'

/** Whether the keys and the bar of the sales shell work now: somebody is in, and past the start. */
export const atajosShellDisponibles = (): boolean =>
  // The page comes first: views follow it, and not what is registered.
  !esRutaDeSistema(navegador.rutaActual) &&
  navegador.pagina?.nombre !== '/asistente-inicial' &&
  Boolean(buscarOpcional('EstadoSesion')?.tieneSesion) &&
  estaRegistrado('EstadoPestanasVentas')

/** What the keyboard does with the shell's keys. */
export function instalarGanchosTeclado(): void {
  const shell = () => buscar('EstadoPestanasVentas')
  teclado.ganchos.hayShell = atajosShellDisponibles
  // A tab that isn't the user's: his keys do nothing, while a link would lead to the first one.
  teclado.ganchos.irAPestana = indice => {
    const tab = pestanasVentas[indice]
    if (tab && pestanaPermitida(tab) === tab) shell().cambiarSeccionShell(indice)
  }
  teclado.ganchos.volverAlShell = () => shell().volverAlShell()
  teclado.ganchos.codigoSuelto = codigo =>
    mostrarBannerAviso({
      titulo: 'No se tomó el código',
      // So short a number may be a PIN, typed in haste before its field was there.
      mensaje: `Termina aquí y vuelve a escanear${/^\d{4,6}$/.test(codigo) ? '' : ` ${codigo}`}.`,
      tono: 'aviso',
      segundos: 6,
    })
  teclado.ganchos.codigoTomado = vibrarAlEscanear
  teclado.ganchos.alFallar = avisarFalla
  teclado.ganchos.abrirPendientes = async () => (await import('./pendientes')).abrirPantallasSegundoPlano()
}
