/*
 * Naming, deleting and counting for compatibility groups. Both saving a name and the Depurador ask
 * for consent through consentir, which shows the group's name. Links refer to groups by id, so a
 * rename leaves them untouched.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import {
  type GrupoCompatibilidad,
  obtenerGruposCompatibilidad,
  obtenerListaRelaciones,
} from '#features/autoparts/ListaRelaciones'
import { avisarHecho } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { Depurador } from '#ui/lists/Depurador'
import { contar } from '#ui/lists/NombreRegistros'

/** How many links stand under it, on either side. */
export const vinculosDe = ({ idUuid }: GrupoCompatibilidad): number =>
  obtenerListaRelaciones().todos.filter(({ idGrupo, idGrupoInverso }) =>
    [idGrupo, idGrupoInverso].includes(idUuid),
  ).length

/**
 * Takes just a name, so that it also serves a group not yet made.
 */
const consentir = ({ nombre }: Pick<GrupoCompatibilidad, 'nombre'>) =>
  pedirPermiso('acc.articulos.mutar', { titulo: 'Compatibilidad', lineas: [nombre] })

export const depuradorGrupos = new Depurador<GrupoCompatibilidad>({
  uno: 'grupo de compatibilidad',
  lista: obtenerGruposCompatibilidad,
  nombre: ({ nombre }) => nombre,
  // Gives false for a group without links, so there is a warning only where links would lose their
  // heading.
  advertencia: grupo => {
    const cuantos = vinculosDe(grupo)
    return (
      cuantos > 0 &&
      `${contar(cuantos, ['vínculo quedará', 'vínculos quedarán'])} en «Sin relación»; ninguno se pierde.`
    )
  },
  consentir,
})

/** Makes a group, or gives it another name; nothing where the user leaves. */
export async function nombrarGrupo(visto?: GrupoCompatibilidad): Promise<GrupoCompatibilidad | undefined> {
  const lista = obtenerGruposCompatibilidad()
  await lista.carga
  const nombre = await ingresarTexto({
    titulo: visto ? 'Editar grupo de compatibilidad' : 'Nuevo grupo de compatibilidad',
    etiqueta: 'Nombre',
    pista: 'Ej. ALMACENAMIENTO',
    inicial: visto?.nombre,
    guardar: visto ? 'Actualizar' : 'Guardar',
    maximo: 60,
    validar: texto => {
      // Compared in the form in which it is saved: " focos " becomes "FOCOS" and clashes with an
      // existing "FOCOS".
      const buscado = texto.trim().toUpperCase()
      if (!buscado) return 'Escribe el nombre'
      // The group being edited is skipped, or saving it under its own name would be refused.
      // Hidden groups count as taken, with a message of their own.
      const otro = lista.todos.find(uno => uno.nombre === buscado && uno.idUuid !== visto?.idUuid)
      return (
        otro && (otro.oculto ? 'Ya hay un grupo oculto con ese nombre' : 'Ya hay un grupo con ese nombre')
      )
    },
  })
  // Consent comes last because it shows the new name; refusing it ends like leaving the dialog,
  // with nothing saved.
  if (nombre === undefined || !(await consentir({ nombre }))) return undefined
  // A copy is saved and the group as seen goes along with it, so visto itself is not changed here.
  const grupo = { ...(visto ?? lista.nuevo()), nombre: nombre.trim().toUpperCase() }
  const guardado = await lista.guardar(grupo, visto)
  avisarHecho(`Grupo de compatibilidad ${visto ? 'actualizado' : 'creado'}`)
  return guardado
}
