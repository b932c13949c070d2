/*
 * Builds the menu of a row in the taxonomy tree and carries out the adding, moving and converting
 * that start there. Options that do not apply stand in the list as false. An action that makes or
 * moves a record may end without one; when a record does come back, it is handed to the
 * controller's mostrar, which brings it into sight. What can be added in a place follows from a
 * table of levels, with exceptions for the top of the tree and for the tags of a whole department.
 */
import { elegirOpcion } from '#ui/dialogs/dialogos'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { esGlobales } from '../ArbolTaxonomia'
import {
  convertirEnGrupo,
  convertirEnSubgrupo,
  crearEtiquetaGlobal,
  crearNodo,
  editarNodo,
  eliminarNodo,
  mostrarNodo,
  moverNodo,
  ocultarNodo,
} from '../accionesTaxonomia'
import { TODOS_LOS_DEPARTAMENTOS } from '../destinos'
import type { NivelArbol, NodoTaxonomia } from '../NodoTaxonomia'
import { TEXTOS } from '../textosTaxonomia'
import type { ControladorJerarquiaEtiquetas } from './ControladorJerarquiaEtiquetas'

/** What was moved stays in sight, also in a place that was closed. */
export async function moverEn(
  jerarquia: ControladorJerarquiaEtiquetas,
  nodo: NodoTaxonomia,
  mover = moverNodo,
) {
  // The conversions pass their own function as mover, while a plain move uses the default. Without
  // a result the tree is left as it was.
  const movido = await mover(nodo)
  if (movido) jerarquia.mostrar(movido)
}

/** A group can become part of another one, and a subgroup a group of its own. */
function conversionDe(nodo: NodoTaxonomia, jerarquia: ControladorJerarquiaEtiquetas) {
  // Something hidden, or inside a hidden parent, has to be shown before it can be converted. The
  // holder of tags for a whole place is no ordinary group and is not converted either.
  if (nodo.oculto || jerarquia.arbol.padre(nodo)?.oculto || esGlobales(nodo)) return false
  if (nodo.nivel === 'grupo')
    return {
      icono: TEXTOS.subgrupo.icono,
      etiqueta: 'Convertir en subgrupo…',
      alPresionar: () => moverEn(jerarquia, nodo, convertirEnSubgrupo),
    }
  // For levels other than group and subgroup the comparison itself is the result, so the menu gets
  // false.
  return (
    nodo.nivel === 'subgrupo' && {
      icono: TEXTOS.grupo.icono,
      etiqueta: 'Convertir en grupo',
      alPresionar: () => moverEn(jerarquia, nodo, convertirEnGrupo),
    }
  )
}

/** What a record's menu offers; keys of the page do the same. */
export const opcionesDe = (nodo: NodoTaxonomia, jerarquia: ControladorJerarquiaEtiquetas): Acciones => [
  { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => editarNodo(nodo) },
  nodo.nivel !== 'departamento' && {
    icono: 'drive_file_move_outlined',
    etiqueta: 'Mover a…',
    alPresionar: () => moverEn(jerarquia, nodo),
  },
  conversionDe(nodo, jerarquia),
  nodo.oculto
    ? { icono: 'visibility', etiqueta: 'Mostrar', alPresionar: () => mostrarNodo(nodo) }
    : { icono: 'visibility_off_outlined', etiqueta: 'Ocultar', alPresionar: () => ocultarNodo(nodo) },
  {
    icono: 'delete_outline',
    etiqueta: 'Eliminar permanente',
    separadorAntes: true,
    alPresionar: () => eliminarNodo(nodo),
  },
]

/**
 * Which levels fit directly into each one, in the order in which the choice offers them. A level
 * with a single entry is not asked about: adding in a subgroup goes straight to a tag.
 */
const CABEN: Record<NivelArbol, readonly NivelArbol[]> = {
  departamento: ['categoria', 'grupo', 'etiqueta'],
  categoria: ['subcategoria', 'grupo', 'etiqueta'],
  subcategoria: ['grupo', 'etiqueta'],
  grupo: ['etiqueta', 'subgrupo'],
  subgrupo: ['etiqueta'],
  etiqueta: [],
}

/** Asks what, where several kinds fit, and shows the new one in its place. */
export async function agregarEn(jerarquia: ControladorJerarquiaEtiquetas, lugar: NodoTaxonomia | undefined) {
  const niveles: readonly NivelArbol[] = !lugar
    ? ['departamento', 'grupo']
    : esGlobales(lugar)
      ? ['etiqueta']
      : CABEN[lugar.nivel]
  const enGrupo = lugar?.nivel === 'grupo' || lugar?.nivel === 'subgrupo'
  const detalleDe = (nivel: NivelArbol) => {
    if (!lugar) return nivel === 'grupo' ? 'Para todos los departamentos' : undefined
    return nivel === 'etiqueta' && !enGrupo ? `Para todo ${lugar.nombre}, sin grupo` : undefined
  }
  const nivel =
    niveles.length === 1
      ? niveles[0]
      : await elegirOpcion(
          `Agregar en ${lugar?.nombre ?? TODOS_LOS_DEPARTAMENTOS}`,
          niveles.map(valor => ({
            valor,
            icono: TEXTOS[valor].icono,
            etiqueta: TEXTOS[valor].etiqueta,
            color: TEXTOS[valor].color,
            detalle: detalleDe(valor),
          })),
        )
  if (!nivel) return
  // A tag placed directly in a department, category or subcategory goes through
  // crearEtiquetaGlobal, which gets the place itself. Inside a group or subgroup it is an ordinary
  // child, and with no place at all the parent is undefined.
  const nuevo =
    nivel === 'etiqueta' && lugar && !enGrupo
      ? await crearEtiquetaGlobal(lugar)
      : await crearNodo(nivel, { padre: lugar })
  if (nuevo) jerarquia.mostrar(nuevo)
}
