/*
 * Asks for the name and place of a taxonomy record and creates or updates it. The dialog works out
 * the possible places once, builds a Formulario on them and shows only the fields that the level
 * needs; the others keep their first value and are saved with the rest. Checking and saving lie in
 * nuevoFormularioNodo, which calls the taxonomy service and turns its refusals into a message at
 * the name.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { leerDinero } from '#ui/text/formato'
import { GLOBALES } from './ArbolTaxonomia'
import { lugaresPara, nombreRuta, TODOS_LOS_DEPARTAMENTOS } from './destinos'
import { obtenerListaTaxonomia } from './ListaTaxonomia'
import { LUGARES, type NivelArbol, type NodoTaxonomia } from './NodoTaxonomia'
import { ErrorTaxonomia, obtenerServicioTaxonomia } from './ServicioTaxonomia'
import { delNivel, EJEMPLOS, TEXTOS } from './textosTaxonomia'

export interface DatosNuevo {
  padre?: NodoTaxonomia
  nombre?: string
}

interface PropsDialogo {
  nivel: NivelArbol
  /**
   * With a record the dialog edits it and goes by its values, not by those of nuevo.
   */
  nodo?: NodoTaxonomia
  /** Saving shows it again where it was hidden. */
  aLaVista?: boolean
  nuevo?: DatosNuevo
  cerrar: (guardado?: NodoTaxonomia) => void
}

interface DatosNodo {
  nombre: string
  /** UUID of the record in which it hangs. */
  lugar: string
  orden: string
  permiteMultiples: boolean
}

/** Where a record of that level hangs, as its field asks for it: most can hang in one kind of place only. */
const LUGAR: Partial<Record<NivelArbol, { etiqueta: string; falta: string }>> = {
  categoria: { etiqueta: 'Departamento', falta: 'Selecciona un departamento' },
  subcategoria: { etiqueta: 'Categoría', falta: 'Selecciona una categoría' },
  subgrupo: { etiqueta: 'Grupo', falta: 'Selecciona un grupo' },
  etiqueta: { etiqueta: 'Grupo', falta: 'Selecciona un grupo' },
}

/** In which it hangs, or is to. */
const lugarDe = ({ nodo, nuevo }: PropsDialogo) =>
  nodo ? obtenerListaTaxonomia().arbol.padre(nodo) : nuevo?.padre

/** A tag for a whole place: the group for those is made together with the first one. */
const paraTodo = (nivel: NivelArbol, lugar: NodoTaxonomia) =>
  nivel === 'etiqueta' && !LUGARES.etiqueta.some(otro => otro === lugar.nivel)

/** As departments are written by themselves, but not beside "Abarrotes", which a list or the starter catalogue has brought. */
const enMayusculas = (departamentos: readonly NodoTaxonomia[]) =>
  departamentos.every(({ nombre }) => nombre === nombre.toUpperCase())

function nuevoFormularioNodo(props: PropsDialogo, lugares: readonly NodoTaxonomia[]) {
  const { nivel, nodo, aLaVista, nuevo = {} } = props
  const { arbol } = obtenerListaTaxonomia()
  const padre = lugarDe(props)
  const de = new Formulario<DatosNodo, NodoTaxonomia>(
    {
      nombre: nodo?.nombre ?? nuevo.nombre ?? '',
      lugar: padre?.idUuid ?? '',
      orden: String(nodo?.orden ?? 0),
      permiteMultiples: nodo?.permiteMultiples ?? true,
    },
    {
      campos: {
        nombre: {
          etiqueta: `Nombre ${delNivel(nivel)}`,
          obligatorio: `Escribe el nombre ${delNivel(nivel)}`,
          pista: EJEMPLOS[nivel],
          mayusculas: nivel === 'departamento' && enMayusculas(arbol.departamentos) ? 'todas' : undefined,
          maximo: 80,
          autoFocus: true,
        },
        orden: {
          etiqueta: nivel === 'grupo' ? 'Orden en filtros' : 'Orden',
          ayuda: 'Menor número = aparece primero',
          tipo: 'entero',
        },
      },
      // A place is demanded only where there are some to choose from. A group may do without, and
      // it has no entry in LUGAR for the message, so it has to be let through before that is read.
      revisar: ({ lugar }) =>
        lugares.length > 0 && !lugar && nivel !== 'grupo'
          ? { campo: 'lugar', mensaje: LUGAR[nivel]!.falta }
          : undefined,
      async guardar({ nombre, lugar, orden, permiteMultiples }) {
        const elegido = arbol.nodo(lugar)
        // A text without a number falls back to the order that the record had, then to 0; a
        // fraction is cut, so 3.7 becomes 3. Levels that don't show the field pass their order on
        // as it was.
        const datos = { nombre, permiteMultiples, orden: Math.trunc(leerDinero(orden) ?? nodo?.orden ?? 0) }
        const servicio = obtenerServicioTaxonomia()
        try {
          if (!nodo) {
            // A tag that is put on a whole place needs a group in between, so that group has to be
            // there before the tag is created in it.
            const enTodo = elegido && paraTodo(nivel, elegido)
            const padre = enTodo ? await servicio.globalesDe(elegido) : elegido
            return await servicio.crear(nivel, { ...datos, padre })
          }
          // Both sides are records from the tree, so the same place is the same object.
          const movido = elegido !== padre
          // The parent is undefined when the place wasn't changed and null when there is none any
          // more, such as for a group moved from one department to all. A hidden record stays
          // hidden unless aLaVista is set.
          return await servicio.actualizar(nodo, {
            ...datos,
            oculto: nodo.oculto && !aLaVista,
            padre: movido ? (elegido ?? null) : undefined,
          })
        } catch (error) {
          // What the service refuses is shown at the name, and undefined says that nothing was
          // saved; any other error is passed on.
          if (!(error instanceof ErrorTaxonomia)) throw error
          de.marcar({ campo: 'nombre', mensaje: error.message })
          return undefined
        }
      },
      alFallar: `No se pudo guardar ${TEXTOS[nivel].conArticulo}`,
    },
  )
  return de
}

/** Whoever adds several to one group sees which it is. */
function tituloNuevo(nivel: NivelArbol, lugar: NodoTaxonomia | undefined): string {
  const { etiqueta, femenino } = TEXTOS[nivel]
  const titulo = `${femenino ? 'Nueva' : 'Nuevo'} ${etiqueta.toLowerCase()}`
  if (nivel === 'grupo') return `${titulo} de etiquetas`
  // The place is named for tags and subgroups alone, and only while one is chosen.
  return lugar && (nivel === 'etiqueta' || nivel === 'subgrupo') ? `${titulo} en ${lugar.nombre}` : titulo
}

/** Names a record and says where it hangs. It stays open until that could be saved. */
export const DialogoNodo = observer((props: PropsDialogo) => {
  const { nivel, nodo, cerrar } = props
  const { arbol } = obtenerListaTaxonomia()
  // Worked out once when the dialog opens, so the choices don't shift while the list changes. The
  // form takes the same places, so its check and its field agree on whether one can be asked for.
  const [lugares] = useState(() => lugaresPara(nivel, arbol, lugarDe(props)))
  const [de] = useState(() => nuevoFormularioNodo(props, lugares))
  const { icono } = TEXTOS[nivel]
  // A group is the level that may belong to no place: its field starts with a choice for all
  // departments, and it shows even when there is nothing else to choose.
  const enTodos = nivel === 'grupo'
  return (
    <DialogoFormulario
      de={de}
      titulo={
        nodo
          ? `Editar ${TEXTOS[nivel].etiqueta.toLowerCase()}`
          : tituloNuevo(nivel, arbol.nodo(de.datos.lugar))
      }
      icono={icono}
      etiqueta={nodo ? 'Actualizar' : 'Guardar'}
      cerrar={cerrar}
    >
      <Campos de={de} nombres={['nombre']} />
      {(lugares.length > 0 || enTodos) && (
        <MarcoDeCampo de={de} campo="lugar">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta={LUGAR[nivel]?.etiqueta ?? 'Dónde va'}
              requerido={!enTodos}
              opciones={[
                ...(enTodos ? [{ valor: '', etiqueta: TODOS_LOS_DEPARTAMENTOS, icono: 'public' }] : []),
                ...lugares.map(uno => ({
                  valor: uno.idUuid,
                  etiqueta: nombreRuta(uno, arbol) + (paraTodo(nivel, uno) ? ` › ${GLOBALES}` : ''),
                  icono: TEXTOS[uno.nivel].icono,
                })),
              ]}
            />
          )}
        </MarcoDeCampo>
      )}
      {nivel !== 'departamento' && nivel !== 'etiqueta' && <Campos de={de} nombres={['orden']} />}
      {enTodos && (
        <MarcoDeCampo de={de} campo="permiteMultiples">
          {campo => (
            <Interruptor
              {...campo}
              etiqueta="¿Se pueden seleccionar varias?"
              detalle="Apagado: solo una por grupo o subgrupo (ej. una marca). Encendido: varias a la vez en el mismo grupo."
            />
          )}
        </MarcoDeCampo>
      )}
    </DialogoFormulario>
  )
})
