import { navegador } from '#nav/routes/navegador'
import { esRutaShell } from '#nav/routes/rutas'
import { buscarOpcional } from '#registry'

const DE_PESTANA = {
  inicio: '/',
  venta: '/historial-ventas',
  productos: '/listar-articulos',
  crearVenta: '/crear-venta',
}

/** What somebody works with: the tabs of the shell are on one page, and yet as much as any other. */
export function piezaAbierta(): string | undefined {
  const nombre = navegador.pagina?.nombre
  return nombre !== undefined && esRutaShell(nombre)
    ? DE_PESTANA[buscarOpcional('EstadoPestanasVentas')?.pestanaActual ?? 'inicio']
    : nombre
}
