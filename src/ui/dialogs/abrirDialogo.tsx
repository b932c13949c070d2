import type { ReactNode } from 'react'
import { abrirEmergente } from '#nav/routes/navegador'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import type { Acciones } from '../pages/accionesEncabezado'
import { vistaPerezosa } from '../vistaPerezosa'
import type { Cerrar } from './preguntas'
import type { QUEDARSE } from './quedarse'

type Dibujar<R> = (cerrar: Cerrar<R>) => ReactNode

type Salida<R> = R | undefined | typeof QUEDARSE

export interface OpcionesModal<R> {
  icono?: string
  /** What the way out is called, where "Cerrar" would leave open what becomes of one's work. */
  salida?: string
  acciones?: (cerrar: Cerrar<R>) => Acciones
  /** Asked when the user leaves without a result; what it answers becomes the result, and `QUEDARSE` keeps the page. */
  alCerrar?: () => Salida<R> | Promise<Salida<R>>
  /** At the lower edge; the body above them then scrolls. */
  botones?: (cerrar: Cerrar<R>) => ReactNode
}

const ModalCompleto = vistaPerezosa(
  async () => (await import('./ModalPantallaCompleta')).ModalPantallaCompleta,
)

const abrir = <R,>(tipo: 'dialogo' | 'modal', nombre: string | undefined, dibujar: Dibujar<R>) =>
  abrirEmergente<R>(dibujar, { tipo, nombre })

/** A dialog of your own: draw a `MarcoDialogo`. */
export const abrirDialogo = <R,>(dibujar: Dibujar<R>, nombre?: string): Promise<R | undefined> =>
  abrir('dialogo', nombre, dibujar)

/** The same over the whole window. */
export const abrirModal = <R,>(dibujar: Dibujar<R>) => abrir('modal', MODAL_COMPLETO, dibujar)

/** The name of a record may change while it is open: then a function tells it. */
export type TituloModal = string | (() => string)

/** A page over everything else, closed by its own content or by the user. */
export const mostrarModalPantallaCompleta = <R,>(
  titulo: TituloModal,
  cuerpo: (cerrar: Cerrar<R>) => ReactNode,
  { acciones, botones, ...opciones }: OpcionesModal<R> = {},
): Promise<R | undefined> =>
  abrirModal<R>(cerrar => (
    <ModalCompleto
      {...opciones}
      titulo={typeof titulo === 'string' ? titulo : titulo()}
      acciones={acciones?.(cerrar)}
      barra={botones?.(cerrar)}
      cerrar={cerrar as Cerrar<unknown>}
    >
      {cuerpo(cerrar)}
    </ModalCompleto>
  ))
