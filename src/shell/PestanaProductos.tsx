/*
 * Puts the product list under a header that flashes green when the cart grows. The header watches
 * the cart's unit count through a MobX reaction, so the list needn't report anything to it. Its
 * actions combine the permitted pages, the exports of the list and the change of company.
 */
import { reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { accionCambiarEmpresa } from '#features/access/cambiarNegocio'
import { obtenerCarritoLocal } from '#features/catalogue/CarritoLocal'
import { obtenerListaArticulos } from '#features/catalogue/list/ControladorListaArticulos'
import { exportarArticulos } from '#features/catalogue/list/exportarArticulos'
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

const AGREGADO = '#43a047'
const MS_AGREGADO = 1000

/** True for a moment after each piece that goes into the cart. */
function useRecienAgregado(): boolean {
  const [reciente, setReciente] = useState(false)
  useEffect(() => {
    let reloj: ReturnType<typeof setTimeout> | undefined
    const soltar = reaction(
      () => obtenerCarritoLocal().unidades,
      (ahora, antes) => {
        // Only growth counts: going from 2 units to 3 lights the bar, going from 3 to 2 leaves it
        // as it is.
        if (ahora <= antes) return
        setReciente(true)
        // Each addition restarts the second. With pieces added at 0 and 600 ms, the bar stays
        // green until 1600 ms instead of going out at 1000.
        clearTimeout(reloj)
        reloj = setTimeout(() => setReciente(false), MS_AGREGADO)
      },
    )
    return () => {
      soltar()
      clearTimeout(reloj)
      // The shell hides this tab with Activity, which runs this cleanup but keeps the state. With
      // the timer gone, a flag left true would show the bar green on return until another piece
      // was added.
      setReciente(false)
    }
  }, [])
  return reciente
}

/** Its bar turns green with each product that is taken along: the cart may be out of sight. */
const Encabezado = observer(() => {
  const agregado = useRecienAgregado()
  return (
    <EncabezadoPagina
      fondo={agregado ? AGREGADO : undefined}
      titulo="Buscar productos"
      icono="inventory_2_rounded"
      aviso={<SinConexion />}
      acciones={[
        ...ACCIONES.filter(({ ruta, clave }) => paginaLista(ruta) && tienePermiso(clave)).map(
          ({ icono, etiqueta, ruta }) => ({ icono, etiqueta, alPresionar: () => void abrirRuta(ruta) }),
        ),
        ...exportarArticulos(obtenerListaArticulos()),
        accionCambiarEmpresa(),
      ]}
    />
  )
})

/** The catalogue as a tab of the shell. */
export const PestanaProductos = () => (
  <>
    <Encabezado />
    <VistaListaArticulos embebida />
  </>
)
