/*
 * Queues the same generated sales as pending operations and times one forced synchronisation,
 * first against a cloud of one temple and then of the other. The figure is processor time of this
 * process, not time on the clock, so waiting does not count in it. Each run fills the registry
 * with its own services and empties it at the end.
 */
import { receptores } from '#app/receptores'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { registrarOperacion } from '#data/sync/operaciones'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { filasDeVenta } from '#features/sales/filasVenta'
import { ListaVentas } from '#features/sales/ListaVentas'
import { registrar, vaciarRegistro } from '#registry'
import { generarTienda } from '../generarTienda'
import type { Medida } from '../Medida'

const VENTAS = 10_000

/** The internet is back after weeks: all that was sold goes up, to a cloud that keeps every column and to one that drops some. */
export default (async () => {
  const tienda = generarTienda({ ventas: VENTAS, articulos: 2000, clientes: 1000 })
  const subirA = async (temple: 'guarda' | 'tira') => {
    const servidor = new ServidorNube({ temple })
    await servidor.escuchar()
    try {
      crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana' })
      const { base } = await entrarDePrueba(servidor.url)
      registrar('ListaArticulos', new ListaArticulos())
      registrar('ListaClientes', new ListaClientes())
      registrar('ListaVentas', new ListaVentas())
      // Each operation is awaited before the next one, so they are queued in the order of the
      // sales, and all of them before the clock starts.
      for (const venta of tienda.ventas())
        await registrarOperacion({
          tipo: 'venta.crear',
          descripcion: venta.folio,
          filas: filasDeVenta(venta),
        })
      const servicio = registrar('ServicioSincronizacion', new ServicioSincronizacion(receptores))
      const inicio = process.cpuUsage()
      await servicio.sincronizar({ forzar: true })
      // Given the earlier reading, `cpuUsage` returns the difference in microseconds: 2,500,000 of
      // user and 300,000 of system time become "2.8 s".
      const { user, system } = process.cpuUsage(inicio)
      servicio.alCerrar()
      // An operation in any state but 'hecho' has not gone up, and the time for a part of the work
      // must not pass for the whole.
      const [quedan] = await base.consultar("SELECT count(*) n FROM outbox WHERE estado <> 'hecho'")
      if (quedan!.n) throw new Error(`${quedan!.n} sin subir`)
      return `${((user + system) / 1e6).toFixed(1)} s`
    } finally {
      vaciarRegistro()
      await servidor.cerrar()
    }
  }
  // One after the other: at the same time they would share the registry and count each other's
  // processor time.
  const [guarda, tira] = [await subirA('guarda'), await subirA('tira')]
  return [
    {
      nombre: `Subir ${VENTAS.toLocaleString('es-MX')} ventas, tiempo de procesador con la nube de prueba`,
      cifra: guarda,
      alternativa: `${tira} a una que quita columnas`,
    },
  ]
}) satisfies Medida
