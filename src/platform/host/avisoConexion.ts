import { recargar } from '../recargar'
import type { EstadoConexion } from './ConexionAnfitrion'

interface Aviso {
  titulo: string
  detalle: string
  boton?: string
}

/** Set while the page loads again because the user wants to work in it. */
export const CLAVE_RELEVAR = 'relevar'

const avisos: Partial<Record<EstadoConexion, Aviso>> = {
  conectando: {
    titulo: 'Reconectando…',
    detalle: 'Lo que estabas haciendo sigue en cuanto vuelva la conexión.',
  },
  detenida: {
    titulo: 'Tiendora se detuvo en este equipo',
    detalle: 'Vuelve a abrirla. Todo lo que ya se había guardado sigue guardado.',
    boton: 'Volver a intentar',
  },
  ocupada: {
    titulo: 'Tiendora está abierta en otra ventana',
    detalle: 'Solo una ventana trabaja a la vez.',
    boton: 'Usar esta ventana',
  },
  rechazada: {
    titulo: 'Abre Tiendora de nuevo',
    detalle: 'Esta ventana es de una sesión anterior. Abre el programa desde su acceso en este equipo.',
  },
}

const estilo = {
  cuadro:
    'position:fixed;inset:0;width:100%;height:100%;max-width:none;max-height:none;box-sizing:border-box;border:0;' +
    'display:grid;place-content:center;justify-items:center;gap:12px;padding:24px;text-align:center;font:16px/1.5 Roboto,system-ui,sans-serif;background:Canvas;color:CanvasText',
  titulo: 'margin:0;font-size:22px;font-weight:600',
  detalle: 'margin:0;max-width:420px',
  boton:
    'margin-top:8px;padding:12px 24px;border:0;border-radius:10px;font:inherit;font-weight:600;cursor:pointer;' +
    'background:#1565c0;color:#fff',
}

let cuadro: HTMLDialogElement | undefined
let espera: ReturnType<typeof setTimeout> | undefined

/** What covers the whole window has only its own button: nothing under it takes a key. */
export const ventanaTapada = (): boolean => cuadro?.open === true

/** Covers the window while its line to the host is down, and says what to do. */
export function avisarConexion(estado: EstadoConexion): void {
  clearTimeout(espera)
  const aviso = avisos[estado]
  if (estado === 'conectando') espera = setTimeout(() => mostrar(aviso), 1500)
  else mostrar(aviso)
}

/** A start that failed for another reason than its connection, which has told its own. */
export function avisarFalla(error: unknown): void {
  const detalle = error instanceof Error ? error.message : String(error)
  if (!cuadro) mostrar({ titulo: 'Tiendora no pudo abrir', detalle, boton: 'Volver a intentar' })
}

/** A failure has left the window without its program. */
export function avisarCaida(): void {
  if (!cuadro)
    mostrar({
      titulo: 'Tiendora tuvo un problema',
      detalle: 'Vuelve a cargarla para seguir. Todo lo que ya se había guardado sigue guardado.',
      boton: 'Volver a cargar',
    })
}

export function volverACargar(): void {
  sessionStorage.setItem(CLAVE_RELEVAR, '')
  recargar()
}

function mostrar(aviso?: Aviso) {
  // Where somebody was typing, the cursor is back.
  cuadro?.close()
  cuadro?.remove()
  cuadro = undefined
  if (!aviso) return
  cuadro = crear('dialog', estilo.cuadro)
  cuadro.setAttribute('role', 'alertdialog')
  cuadro.append(crear('h1', estilo.titulo, aviso.titulo), crear('p', estilo.detalle, aviso.detalle))
  if (aviso.boton) {
    const boton = crear('button', estilo.boton, aviso.boton)
    boton.addEventListener('click', volverACargar)
    cuadro.append(boton)
  }
  // Esc and a phone's gesture back would close it, and the window under it is still without its program …
  cuadro.addEventListener('cancel', evento => evento.preventDefault())
  // … and a second gesture closes it without asking.
  cuadro.addEventListener('close', ({ target }) => target === cuadro && cuadro?.showModal())
  document.body.append(cuadro)
  cuadro.showModal()
}

function crear<E extends keyof HTMLElementTagNameMap>(etiqueta: E, css: string, texto = '') {
  const elemento = document.createElement(etiqueta)
  elemento.style.cssText = css
  elemento.textContent = texto
  return elemento
}
