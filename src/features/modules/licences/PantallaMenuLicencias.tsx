import { observer } from 'mobx-react-lite'
import { MenuCuadricula } from '#ui/pages/MenuCuadricula'

/** What can be done with licences. */
export default observer(() => (
  <MenuCuadricula
    titulo="Licencias"
    introduccion="Administra licencias de Windows, Office y otras: a quién se asignaron, en qué equipo y cuándo vencen."
    secciones={[
      {
        opciones: [
          {
            titulo: 'Ver licencias',
            descripcion: 'Listado con filtros, estado de uso y vencimientos.',
            icono: 'vpn_key_outlined',
            color: '#00897b',
            ruta: '/listar-licencias',
          },
          {
            titulo: 'Agregar licencia',
            descripcion: 'Registrar una key nueva (simple o compartida).',
            icono: 'add_circle_outline',
            color: '#43a047',
            ruta: '/agregar-licencia',
            claves: 'acc.licencias.crear',
          },
        ],
      },
    ]}
  />
))
