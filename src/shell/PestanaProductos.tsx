import { observer } from 'mobx-react-lite'
import { accionCambiarEmpresa } from '#features/access/cambiarNegocio'
import { VistaListaArticulos } from '#features/catalogue/list/VistaListaArticulos'
import { SinConexion } from '#features/sync-status/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'

const ACCIONES = [
  {
    icono: 'category_outlined',
    etiqueta: 'Departamentos',
    ruta: '/departamentos-articulos',
    clave: 'pag.articulos.departamentos',
  },
  {
    icono: 'tune_rounded',
    etiqueta: 'Más opciones',
    ruta: '/menu-principal-articulos',
    clave: 'pag.articulos.menu',
  },
]

/** The catalogue as a tab of the shell. */
export const PestanaProductos = observer(() => (
  <>
    <EncabezadoPagina
      titulo="Buscar productos"
      icono="inventory_2_rounded"
      aviso={<SinConexion />}
      acciones={[
        ...ACCIONES.filter(({ ruta, clave }) => paginaLista(ruta) && tienePermiso(clave)).map(
          ({ icono, etiqueta, ruta }) => ({ icono, etiqueta, alPresionar: () => void abrirRuta(ruta) }),
        ),
        accionCambiarEmpresa(),
      ]}
    />
    <VistaListaArticulos embebida />
  </>
))
