/*
 * Builds the sections of the keyboard guide: first the shortcuts of the scopes handed in, grouped
 * by title, then two fixed sections. Whether the program runs in a browser tab affects both parts,
 * so that Ctrl+N isn't promised where the browser takes it.
 */
import type { AmbitoTeclado } from '#nav/keyboard/ControladorTeclado'
import { textoTecla } from '#nav/keyboard/textoTecla'

export interface SeccionGuiaAtajos {
  titulo: string
  entradas: readonly (readonly [descripcion: string, teclas: string])[]
}

/** What a browser keeps for itself in a tab; a window of the program's own passes it on. */
const DEL_NAVEGADOR = ['Ctrl+N', 'Ctrl+T', 'Ctrl+W']

/**
 * A function and not a constant, because the entry for "Nuevo / Agregar" depends on the tab.
 */
const fijas = (enPestana: boolean): SeccionGuiaAtajos[] => [
  {
    titulo: 'Navegación global',
    entradas: [
      ['Ir a cualquier pantalla', 'Ctrl+K / F9'],
      ['Mostrar letras sobre botones/campos', 'F8'],
      ['Inicio / Historial / Productos / Crear (sale de pantallas abiertas)', 'Ctrl+1..4'],
      ['Pantallas en segundo plano', 'F12'],
      ['Volver o cerrar diálogo', 'Esc / Alt+←'],
      ['Bloquear o cerrar sesión', 'Ctrl+Shift+L'],
      ['Abrir esta guía', 'F1 / Shift+F1'],
    ],
  },
  {
    titulo: 'Acciones rápidas en listas y formularios',
    entradas: [
      ['Enfocar buscador', 'F3 / Ctrl+F'],
      ['Nuevo / Agregar', enPestana ? 'F4' : 'F4 / Ctrl+N'],
      ['Refrescar lista', 'F5'],
      ['Guardar / Confirmar', 'Ctrl+S / F2'],
      ['Mover foco entre controles', 'Tab / Shift+Tab'],
      ['Activar control enfocado', 'Enter / Espacio'],
      ['Cambiar de lugar una tarjeta de Inicio', 'Shift + flechas'],
    ],
  },
]

/** The keys of the screen in front, then those that work everywhere. */
export function seccionesGuia(ambitos: readonly AmbitoTeclado[], enPestana: boolean): SeccionGuiaAtajos[] {
  // A Map keeps the order in which titles first appear, so the scopes' order decides that of the
  // sections.
  const propias = new Map<string, (readonly [string, string])[]>()
  for (const { titulo, atajos } of ambitos) {
    const nombre = titulo || 'Esta pantalla'
    // The filter compares the written form, so `DEL_NAVEGADOR` has to spell keys just as
    // `textoTecla` does.
    const nuevas = atajos
      .map(atajo => [atajo.etiqueta, textoTecla(atajo)] as const)
      .filter(([, teclas]) => !enPestana || !DEL_NAVEGADOR.includes(teclas))
    // Scopes with the same title share a section: two called "Caja" with 2 and 1 keys give one of
    // 3. A scope left without keys adds no heading.
    if (nuevas.length > 0) propias.set(nombre, [...(propias.get(nombre) ?? []), ...nuevas])
  }
  return [...[...propias].map(([titulo, entradas]) => ({ titulo, entradas })), ...fijas(enPestana)]
}
