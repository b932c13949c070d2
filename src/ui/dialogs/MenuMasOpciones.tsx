/*
 * Puts a button on the page that opens a menu of further actions under itself. The menu's code is
 * loaded apart, through `vistaPerezosa`.
 */
import { useRef, useState } from 'react'
import { BotonIcono } from '../fields/BotonIcono'
import { type Acciones, accionesDe } from '../pages/accionesEncabezado'
import { vistaPerezosa } from '../vistaPerezosa'

export const MenuFlotante = vistaPerezosa(async () => (await import('./MenuFlotante')).MenuFlotante)

interface PropsMenu {
  opciones: Acciones
  etiqueta?: string
  icono?: string
}

/** What doesn't fit as buttons. Without entries there is no menu. */
export function MenuMasOpciones({
  opciones: todas,
  etiqueta = 'Más opciones',
  icono = 'more_vert',
}: PropsMenu) {
  // Serves as both the open state and the place: undefined means closed.
  const [ancla, setAncla] = useState<HTMLElement>()
  const boton = useRef<HTMLButtonElement>(null)
  const opciones = accionesDe(todas)
  // Stays below the hooks, since React needs them called in the same order even when nothing is
  // drawn.
  if (opciones.length === 0) return null
  return (
    <>
      <BotonIcono
        icono={icono}
        etiqueta={etiqueta}
        abre="menu"
        ref={boton}
        alPresionar={() => setAncla(boton.current ?? undefined)}
      />
      {ancla && <MenuFlotante lugar={ancla} opciones={opciones} cerrar={() => setAncla(undefined)} />}
    </>
  )
}
