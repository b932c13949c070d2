import { buscarPagina } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { esRutaShell } from '#nav/routes/rutas'
import { buscarOpcional } from '#registry'

const DE_PESTANA = {
  inicio: '/',
  venta: '/historial-ventas',
  productos: '/listar-articulos',
  crearVenta: '/crear-venta',
}

function rutaALaVista(): string {
  const { nombre = '' } = navegador.pagina ?? {}
  return esRutaShell(nombre)
    ? DE_PESTANA[buscarOpcional('EstadoPestanasVentas')?.pestanaActual ?? 'inicio']
    : nombre
}

/**
 * The module that somebody works with, by the key that the maker knows it by: the tabs of the shell are on one page, and yet as much
 * as any other. Pages that every shop has belong to none.
 */
export const piezaAbierta = (): string | undefined => buscarPagina(rutaALaVista())?.modulo
