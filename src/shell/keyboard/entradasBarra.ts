import { type AmbitoTeclado, type AtajoTeclado, teclado } from '#nav/keyboard/ControladorTeclado'
import { textoTecla } from '#nav/keyboard/textoTecla'
import { navegador } from '#nav/routes/navegador'
import { alternarLetras } from './alternarLetras'

export interface EntradaBarra {
  tecla: string
  descripcion: string
  accion: () => unknown
}

const enBarra = ({ atajos }: AmbitoTeclado) => atajos.filter(atajo => atajo.enBarra !== false)

function volverDesdeBarra() {
  if (!navegador.retroceder() && teclado.ganchos.hayShell?.()) teclado.ganchos.volverAlShell?.()
}

/** What the command bar shows: the keys of the screen in front, then those that always work. Empty hides it. */
export function entradasBarra({ ambitosVigentes, hayEmergente, ganchos } = teclado): EntradaBarra[] {
  const cima = ambitosVigentes[0]?.prioridad
  if (ambitosVigentes.some(({ prioridad, ocultaBarra }) => ocultaBarra && prioridad === cima)) return []

  // A search field with a key or two for itself doesn't take those of its page away.
  const conTeclas = ambitosVigentes.filter(ambito => enBarra(ambito).length > 0)
  const propios = conTeclas.filter(({ prioridad }) => prioridad === conTeclas[0]!.prioridad).flatMap(enBarra)
  const entrada = ({ etiqueta, enBarra: corta, accion, ...teclas }: AtajoTeclado): EntradaBarra => ({
    tecla: textoTecla(teclas),
    descripcion: typeof corta === 'string' ? corta : etiqueta,
    accion,
  })
  const delShell = ganchos.hayShell?.() && !hayEmergente
  const { tope, puedeRegresar, retenido } = navegador
  // At the entrance nothing lies behind it, and nobody leaves a charge by a stray key.
  const hayVuelta = !retenido && (puedeRegresar || tope?.alRegresar || ganchos.hayShell?.())
  const todas: EntradaBarra[] = [
    ...propios.map(entrada),
    { tecla: 'F1', descripcion: 'Ayuda', accion: () => ganchos.abrirGuia?.() },
    { tecla: 'F8', descripcion: 'Teclas', accion: alternarLetras },
    ...(delShell
      ? [
          { tecla: 'F9', descripcion: 'Ir a…', accion: () => ganchos.abrirIrA?.() },
          { tecla: 'F12', descripcion: 'Pendientes', accion: () => ganchos.abrirPendientes?.() },
        ]
      : []),
    ...(hayVuelta ? [{ tecla: 'Esc', descripcion: 'Volver', accion: volverDesdeBarra }] : []),
  ]
  return todas.filter(({ tecla }, lugar) => todas.findIndex(otra => otra.tecla === tecla) === lugar)
}
