/*
 * Shows the compatibility groups as a searchable list with their link counts, and lets the user
 * add, rename or clean them up. Rows come from the store that obtenerGruposCompatibilidad returns.
 * The add button, a tap on a row and the edit entry of its menu all end in nombrarGrupo, the first
 * without a group, which makes a new one.
 */
import { observer } from 'mobx-react-lite'
import { type GrupoCompatibilidad, obtenerGruposCompatibilidad } from '#features/autoparts/ListaRelaciones'
import { useControlador } from '#nav/routes/pagina'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { depuradorGrupos, nombrarGrupo, vinculosDe } from './gruposCompatibilidad'

const nuevaLista = () =>
  new ListaFiltrada<GrupoCompatibilidad>({
    fuente: obtenerGruposCompatibilidad,
    texto: ({ nombre }) => [nombre],
    // Hidden groups are told apart here, and Fila gives them another icon and the word "Oculto".
    oculto: ({ oculto }) => oculto,
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })

/**
 * The link count comes from vinculosDe, which goes through all stored links for each row drawn.
 */
const Fila = observer(({ grupo }: { grupo: GrupoCompatibilidad }) => (
  <FilaLista
    icono={grupo.oculto ? 'visibility_off_outlined' : 'hub_outlined'}
    titulo={grupo.nombre}
    datos={[grupo.oculto && 'Oculto']}
    estado={contar(vinculosDe(grupo), ['vínculo', 'vínculos'])}
    menu={[
      { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => nombrarGrupo(grupo) },
      ...depuradorGrupos.menu(grupo),
    ]}
  />
))

/** The headings under which products that go together are linked. */
export default observer(function PantallaGruposCompatibilidad() {
  // The factory itself is handed over, not a list, so the hook decides when one is built.
  const lista = useControlador('ControladorGruposCompatibilidad', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Compatibilidad"
      icono="hub_outlined"
      registros={['grupo', 'grupos']}
      pista="Buscar grupo"
      alta={{ etiqueta: 'Nuevo grupo', alPresionar: () => nombrarGrupo() }}
      nombre={({ nombre }) => nombre}
      dibujar={grupo => <Fila grupo={grupo} />}
      alAbrir={grupo => void nombrarGrupo(grupo)}
      vacio={{
        titulo: 'No hay grupos de compatibilidad',
        mensaje: 'Crea tantos nombres como necesites para organizar la compatibilidad de tus productos.',
      }}
    />
  )
})
