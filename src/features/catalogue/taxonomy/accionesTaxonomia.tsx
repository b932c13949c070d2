/*
 * Carries out what a user asks of the catalogue tree, from the dialog or question to the notice at
 * the end. Creating and editing are left to a dialog that hands back the record; hiding, showing,
 * moving and deleting call the taxonomy service through `hacer`, which turns a failure into a
 * warning and `undefined`. A success notice therefore depends on a result being there. Moves and
 * conversions share `ponerEn`, which works out the effect from the current tree and offers a way
 * back. The menus at the end narrow down level and record, then pass on to the same actions.
 */
import { avisarHecho, avisoError, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirDialogo, confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { compararNatural } from './ArbolTaxonomia'
import type { DatosNuevo } from './DialogoNodo'
import { type Efecto, efectoDe, lugaresPara, nombreRuta, TODOS_LOS_DEPARTAMENTOS } from './destinos'
import { obtenerListaTaxonomia } from './ListaTaxonomia'
import { NIVELES, type NivelArbol, type NodoTaxonomia } from './NodoTaxonomia'
import {
  articulosEn,
  CON_SUBGRUPOS,
  ErrorTaxonomia,
  obtenerServicioTaxonomia,
  seVaCon,
} from './ServicioTaxonomia'
import { DENTRO_DE, participio, TEXTOS } from './textosTaxonomia'

/**
 * The import runs inside a function, so the dialog's module isn't loaded along with this one.
 */
const DialogoNodo = vistaPerezosa(async () => (await import('./DialogoNodo')).DialogoNodo)

/** What the user can't do is told in its own words, any other failure in those of the act. */
async function hacer<R>(tarea: () => Promise<R>, falla: string): Promise<R | undefined> {
  try {
    // The `await` matters: with a bare `return tarea()` a rejected promise would get past the
    // `catch`, and the user would see no warning.
    return await tarea()
  } catch (error) {
    await avisoError(error instanceof ErrorTaxonomia ? error.message : falla, { error })
    return undefined
  }
}

/** Asks for a new record and makes it; nothing when the user goes back. */
export async function crearNodo(
  nivel: NivelArbol,
  datos: DatosNuevo = {},
): Promise<NodoTaxonomia | undefined> {
  const nuevo = await abrirDialogo<NodoTaxonomia>(cerrar => (
    <DialogoNodo nivel={nivel} nuevo={datos} cerrar={cerrar} />
  ))
  // `participio` gets a stem without its ending, because the ending has to agree with the noun of
  // the level.
  if (nuevo) avisarHecho(`${TEXTOS[nivel].etiqueta} «${nuevo.nombre}» ${participio(nivel, 'cread')}`)
  return nuevo
}

/** `aLaVista`: from now on it shows, also where it was hidden. */
export async function editarNodo(nodo: NodoTaxonomia, aLaVista = false): Promise<void> {
  const { nivel } = nodo
  const cambiado = await abrirDialogo<NodoTaxonomia>(cerrar => (
    <DialogoNodo nivel={nivel} nodo={nodo} aLaVista={aLaVista} cerrar={cerrar} />
  ))
  if (cambiado) avisarHecho(`${TEXTOS[nivel].etiqueta} ${participio(nivel, 'actualizad')}`)
}

/** A tag for a whole department, category or subcategory. */
export const crearEtiquetaGlobal = (lugar: NodoTaxonomia): Promise<NodoTaxonomia | undefined> =>
  crearNodo('etiqueta', { padre: obtenerListaTaxonomia().arbol.globales(lugar) ?? lugar })

const entreComillas = ({ nombre }: NodoTaxonomia) => `"${nombre}"`

/**
 * Each text starts with a space because it is joined straight to the question mark. A level
 * without an entry adds nothing.
 */
const CONSECUENCIA_OCULTAR: Partial<Record<NivelArbol, string>> = {
  etiqueta: ' Dejará de aparecer en filtros.',
  grupo: ' Dejará de aparecer en filtros.',
  subgrupo: ' Sus etiquetas subirán al grupo padre.',
  subcategoria: ' Sus grupos subirán a la categoría padre.',
}

/** What has become of the rest by that; a hidden tag stays on its products. */
const REASIGNADO: Partial<Record<NivelArbol, string>> = {
  subgrupo: ' y etiquetas reasignadas',
  subcategoria: ' y grupos reasignados',
}
/**
 * Deleting moves children up just as hiding does, so those endings are reused. Only the tag
 * differs: hidden it stays on its products, deleted it is taken off them.
 */
const AL_ELIMINAR = { ...REASIGNADO, etiqueta: ' y quitada de los artículos asociados' }

export async function ocultarNodo(nodo: NodoTaxonomia): Promise<void> {
  const { etiqueta } = TEXTOS[nodo.nivel]
  const mensaje = `¿Ocultar ${entreComillas(nodo)}?${CONSECUENCIA_OCULTAR[nodo.nivel] ?? ''}`
  if (!(await confirmar(`Ocultar ${etiqueta.toLowerCase()}`, mensaje, { confirmar: 'Ocultar' }))) return
  // The notice needs only the level, so the record as it was before hiding will do.
  if (await ocultar(nodo)) avisarHecho(textoOculto(nodo))
}

/** Without a question, where one press brings it back. */
export async function ocultarDeUnaVez(nodo: NodoTaxonomia): Promise<void> {
  // "Deshacer" works on the record that the service gave back, not on the one passed in, which
  // still describes the state before hiding.
  const oculto = await ocultar(nodo)
  // No notice is needed here, since `hacer` has already told of the failure.
  if (!oculto) return
  mostrarBannerAviso({
    titulo: 'Listo',
    mensaje: textoOculto(nodo),
    tono: 'exito',
    segundos: 6,
    accion: { etiqueta: 'Deshacer', alPresionar: () => mostrarNodo(oculto) },
  })
}

/**
 * Shared by the way with a question and the one without, so both fail with the same words.
 */
const ocultar = (nodo: NodoTaxonomia) =>
  hacer(
    () => obtenerServicioTaxonomia().ocultar(nodo),
    `No se pudo ocultar ${TEXTOS[nodo.nivel].conArticulo}`,
  )

const textoOculto = ({ nivel }: NodoTaxonomia) =>
  `${TEXTOS[nivel].etiqueta} ${participio(nivel, 'ocultad')}${REASIGNADO[nivel] ?? ''}`

export async function mostrarNodo(nodo: NodoTaxonomia): Promise<void> {
  const { etiqueta, conArticulo } = TEXTOS[nodo.nivel]
  const visible = await hacer(
    () => obtenerServicioTaxonomia().actualizar(nodo, { oculto: false }),
    `No se pudo mostrar ${conArticulo}`,
  )
  if (visible) avisarHecho(`${etiqueta} visible otra vez`)
}

/** How many products would be left without their department or category. */
function consecuenciaEliminar(nodo: NodoTaxonomia): string {
  // With 1 product in a department this gives " Un artículo se queda sin departamento.", with 3 "
  // 3 artículos se quedan sin departamento.", and with none an empty text, so the question can
  // append it unchecked.
  const enUso = articulosEn(nodo).length
  if (!enUso) return ''
  return ` ${enUso === 1 ? 'Un artículo se queda' : `${enUso} artículos se quedan`} sin ${TEXTOS[nodo.nivel].etiqueta.toLowerCase()}.`
}

/**
 * Builds the question from the tree and the products as they are now, so it has to be called
 * before deleting. Tags, subgroups and subcategories return early with their own consequence; the
 * other levels go on to the counts of tags and products.
 */
export function preguntaEliminar(nodo: NodoTaxonomia): string {
  const pregunta = `¿Eliminar permanentemente ${entreComillas(nodo)}`
  const etiquetas = obtenerListaTaxonomia().arbol.etiquetas(nodo).length
  if (nodo.nivel === 'etiqueta')
    return `${pregunta}? Se quitará de todos los artículos que la tengan asignada.`
  if (nodo.nivel === 'subgrupo') return `${pregunta}? Sus etiquetas se reasignarán al grupo padre.`
  if (nodo.nivel === 'subcategoria') return `${pregunta}? Sus grupos se reasignarán a la categoría padre.`
  const enUso = consecuenciaEliminar(nodo)
  // Without tags the sentence about taking them off products is left out. A department "A" with 2
  // tags and 1 product reads: ¿Eliminar permanentemente "A" y sus 2 etiqueta(s)?, then the tags,
  // the product and the warning that it can't be undone.
  if (etiquetas === 0) return `${pregunta}?${enUso} Esta acción no se puede deshacer.`
  return `${pregunta} y sus ${etiquetas} etiqueta(s)? También se quitarán de los artículos donde estén asignadas.${enUso} Esta acción no se puede deshacer.`
}

export async function eliminarNodo(nodo: NodoTaxonomia): Promise<void> {
  const { etiqueta, conArticulo } = TEXTOS[nodo.nivel]
  // Tags are left out of the details because the question already gives their number; the rest is
  // listed by level and name.
  const conEl = seVaCon(nodo).filter(otro => otro.nivel !== 'etiqueta')
  const acepta = await confirmar(`Eliminar ${etiqueta.toLowerCase()}`, preguntaEliminar(nodo), {
    confirmar: 'Eliminar',
    destructiva: true,
    tituloDetalle: conEl.length ? 'También se elimina' : undefined,
    detalles: conEl.map(otro => `${TEXTOS[otro.nivel].etiqueta} ${otro.nombre}`),
  })
  if (!acepta) return
  // `hacer` reports failure as `undefined`, so the task answers `true` to make a finished deletion
  // recognizable whatever the service returns.
  const hecho = await hacer(async () => {
    await obtenerServicioTaxonomia().eliminar(nodo)
    return true
  }, `No se pudo eliminar ${conArticulo}`)
  if (hecho) avisarHecho(`${etiqueta} ${participio(nodo.nivel, 'eliminad')}${AL_ELIMINAR[nodo.nivel] ?? ''}`)
}

/** What dropping a record on another one does; the same for "Mover a…". Answers it as it is there. */
export async function ponerEn(
  nodo: NodoTaxonomia,
  destino: NodoTaxonomia | undefined,
): Promise<NodoTaxonomia | undefined> {
  const { arbol } = obtenerListaTaxonomia()
  // Without an effect for this pair of record and destination, nothing is changed and nothing is
  // shown.
  const efecto = efectoDe(nodo, destino, arbol)
  if (!efecto) return undefined
  // The old parent has to be read before the change, because undoing needs it and afterwards the
  // tree gives the new one.
  const antes = arbol.padre(nodo)
  const conEl = nodo.nivel === 'categoria' ? articulosEn(nodo).length : 0
  const servicio = obtenerServicioTaxonomia()
  // The entries are functions, so building the table changes nothing; only the one for the chosen
  // effect is run. An undefined destination means all departments and is sent as an explicit
  // `null` parent.
  const tareas: Record<Efecto, () => Promise<NodoTaxonomia>> = {
    mover: () => servicio.actualizar(nodo, { padre: destino ?? null }),
    aSubgrupo: () => servicio.convertirEnSubgrupo(nodo, destino!),
    aGrupo: () => servicio.convertirEnGrupo(nodo),
  }
  const falla = `No se pudo mover ${TEXTOS[nodo.nivel].conArticulo}`
  const movido = await hacer(tareas[efecto], falla)
  if (!movido) return undefined

  // The opposite of each effect: a move goes back to the old parent, a new subgroup becomes a
  // group again with its former parent and `permiteMultiples`, and a new group returns to the
  // group that it was part of.
  const vueltas: Record<Efecto, (ahora: NodoTaxonomia) => Promise<NodoTaxonomia>> = {
    mover: ahora => servicio.actualizar(ahora, { padre: antes ?? null }),
    // At once: beside the group that it is part of there may be one of its name.
    aSubgrupo: ahora =>
      servicio.convertirEnGrupo(ahora, { padre: antes, permiteMultiples: nodo.permiteMultiples }),
    aGrupo: ahora => servicio.convertirEnSubgrupo(ahora, antes!),
  }
  // The button may be pressed seconds later, so the record is looked up again by its id and the
  // undo starts from its current state. If it is gone by then, nothing happens.
  const deshacer = async () => {
    const ahora = obtenerListaTaxonomia().porUuid(movido.idUuid)
    if (ahora && (await hacer(() => vueltas[efecto](ahora), falla)))
      avisarHecho(`«${nodo.nombre}» está otra vez donde estaba`)
  }
  mostrarBannerAviso({
    titulo: 'Listo',
    mensaje: textoMovido(efecto, nodo, destino, conEl),
    tono: 'exito',
    segundos: 8,
    accion: { etiqueta: 'Deshacer', alPresionar: deshacer },
  })
  return movido
}

function textoMovido(
  efecto: Efecto,
  nodo: NodoTaxonomia,
  destino: NodoTaxonomia | undefined,
  articulos: number,
): string {
  if (efecto === 'aSubgrupo') return 'Grupo convertido en subgrupo'
  if (efecto === 'aGrupo') return 'Subgrupo convertido en grupo'
  // Only moves get here. A category "Clavos" with 3 products moved to "JARDÍN" gives «Clavos»
  // movida a JARDÍN (con sus grupos, etiquetas y 3 artículos).
  const lugar = `«${nodo.nombre}» ${participio(nodo.nivel, 'movid')} a ${destino?.nombre ?? TODOS_LOS_DEPARTAMENTOS}`
  if (nodo.nivel !== 'categoria') return lugar
  if (!articulos) return `${lugar} (con sus grupos y etiquetas)`
  return `${lugar} (con sus grupos, etiquetas y ${contar(articulos, ['artículo', 'artículos'])})`
}

/** Every place where a drop would have that effect, as a list. */
function lugaresCon(efecto: Efecto, nodo: NodoTaxonomia) {
  const { arbol } = obtenerListaTaxonomia()
  const todos = [...arbol.departamentos, ...arbol.gruposDeTodos].flatMap(raiz => [raiz, ...arbol.bajo(raiz)])
  // The leading `undefined` stands for all departments and is tested like any other destination.
  // Hidden records are no destinations.
  return [undefined, ...todos.filter(arbol.seVe)].flatMap(destino => {
    // The same test as in `ponerEn`, on the same kind of tree, so a place offered here leads to
    // the effect that the list was made for.
    if (efectoDe(nodo, destino, arbol) !== efecto) return []
    const etiqueta = destino ? nombreRuta(destino, arbol) : TODOS_LOS_DEPARTAMENTOS
    const icono = destino ? TEXTOS[destino.nivel].icono : 'public'
    // The destination is wrapped in an object because it may itself be `undefined`; otherwise
    // choosing all departments would look the same as choosing nothing.
    return [{ valor: { destino }, etiqueta, icono }]
  })
}

async function elegirLugar(
  nodo: NodoTaxonomia,
  titulo: string,
  lugares: ReturnType<typeof lugaresCon>,
  siNoHay: string,
): Promise<NodoTaxonomia | undefined> {
  if (!lugares.length) {
    mostrarAviso('Catálogo', siNoHay)
    return undefined
  }
  const elegido = await elegirOpcion(titulo, lugares)
  // Tests the wrapper, not the destination: going back ends here, while all departments goes on to
  // `ponerEn`.
  return elegido && ponerEn(nodo, elegido.destino)
}

export const moverNodo = (nodo: NodoTaxonomia): Promise<NodoTaxonomia | undefined> =>
  elegirLugar(
    nodo,
    `Mover «${nodo.nombre}» a…`,
    lugaresCon('mover', nodo),
    'No hay otro lugar a donde moverlo',
  )

export function convertirEnSubgrupo(grupo: NodoTaxonomia): Promise<NodoTaxonomia | undefined> {
  // Decides only which explanation is shown when no place is found; whether the group can be
  // converted is up to `efectoDe`.
  const conSubgrupos = obtenerListaTaxonomia().arbol.de(grupo, 'subgrupo').length > 0
  return elegirLugar(
    grupo,
    `Convertir «${grupo.nombre}» en subgrupo de…`,
    lugaresCon('aSubgrupo', grupo),
    conSubgrupos ? CON_SUBGRUPOS : 'No hay otro grupo en el que pueda estar',
  )
}

/** It stands beside the group that it was part of. */
export const convertirEnGrupo = (subgrupo: NodoTaxonomia): Promise<NodoTaxonomia | undefined> =>
  ponerEn(subgrupo, obtenerListaTaxonomia().arbol.padre(subgrupo))

/**
 * Levels that can't be made without a parent. Departments and groups have no entry, so an empty
 * list of places doesn't stop them.
 */
const FALTA: Partial<Record<NivelArbol, string>> = {
  categoria: 'Primero crea un departamento',
  subcategoria: 'Primero crea una categoría',
  subgrupo: 'Primero crea un grupo de etiquetas',
  etiqueta: 'Primero crea un grupo de etiquetas',
}

const elegirNivel = (titulo: string, mensaje: string) =>
  elegirOpcion(
    titulo,
    NIVELES.map(valor => ({ valor, ...TEXTOS[valor], detalle: DENTRO_DE[valor] })),
    undefined,
    { mensaje },
  )

/** Asks where it goes, unless there is but one place for it. */
export async function crearDondeQuepa(nivel: NivelArbol): Promise<NodoTaxonomia | undefined> {
  const lugares = lugaresPara(nivel, obtenerListaTaxonomia().arbol)
  if (FALTA[nivel] && lugares.length === 0) {
    mostrarAviso('Catálogo', FALTA[nivel])
    return undefined
  }
  // With exactly one category, a new subcategory gets it as parent; with two, the parent stays
  // open for the dialog. A group is left open even with one place, as it can also belong to all
  // departments.
  return crearNodo(nivel, { padre: lugares.length === 1 && nivel !== 'grupo' ? lugares[0] : undefined })
}

/** "Crear": anything, anywhere. */
export async function crearEnCatalogo(): Promise<NodoTaxonomia | undefined> {
  const nivel = await elegirNivel(
    'Crear en el catálogo',
    'Departamento → Categoría → Subcategoría? → Grupo → Subgrupo? → Etiqueta',
  )
  return nivel && crearDondeQuepa(nivel)
}

/**
 * The value of the option is the action itself, so what the user picks can be called directly on
 * the record.
 */
const OCULTAR = {
  valor: ocultarNodo,
  icono: 'visibility_off_outlined',
  etiqueta: 'Ocultar',
  detalle: 'Deja de verse; se puede mostrar después',
}
const ELIMINAR = {
  valor: eliminarNodo,
  icono: 'delete_outline',
  etiqueta: 'Eliminar permanente',
  detalle: 'No se puede deshacer',
  destructiva: true,
}

/** "Quitar": anything, hidden or for good, without looking for it in the tree. */
export async function quitarDelCatalogo(): Promise<void> {
  const nivel = await elegirNivel('Quitar del catálogo', 'Ocultar o eliminar de forma permanente')
  if (!nivel) return
  // Takes the full list, not just what shows, so that records already hidden can still be deleted.
  const { todos, arbol } = obtenerListaTaxonomia()
  const { plural } = TEXTOS[nivel]
  const candidatos = todos
    .filter(nodo => nodo.nivel === nivel)
    .map(valor => ({
      valor,
      icono: TEXTOS[nivel].icono,
      etiqueta: nombreRuta(valor, arbol),
      detalle: valor.oculto ? `Ya está ${participio(nivel, 'ocult')}` : undefined,
    }))
    .sort((a, b) => compararNatural(a.etiqueta, b.etiqueta))
  if (!candidatos.length) return mostrarAviso('Catálogo', `No hay ${plural} para quitar`)
  const titulo = `¿Qué ${TEXTOS[nivel].etiqueta.toLowerCase()} quitar?`
  // A single candidate is taken without asking. Nothing is lost by that, since hiding and deleting
  // both ask for confirmation with its name.
  const nodo = candidatos.length === 1 ? candidatos[0]!.valor : await elegirOpcion(titulo, candidatos)
  if (!nodo) return
  // For a hidden record only deletion is left, so the choice is skipped.
  const quitar = nodo.oculto
    ? eliminarNodo
    : await elegirOpcion(`Quitar «${nodo.nombre}»`, [OCULTAR, ELIMINAR], undefined, {
        mensaje: 'Ocultar lo saca del catálogo. Eliminar lo borra para siempre.',
      })
  // Going back from the choice leaves no action, and the optional call then does nothing.
  await quitar?.(nodo)
}
