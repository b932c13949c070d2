/*
 * Fills a cloud server with a generated shop, lets a page on an empty host fetch all of it, and
 * turns what the page reports into four figures. The rows must be stored before the page starts,
 * since it times one whole download. The counts that come back are checked before any time is
 * shown, and the server is closed even when something fails.
 */
import { subir } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import type { CambioFila } from '#data/sync/filasPendientes'
import { articuloAFila } from '#features/catalogue/filaArticulo'
import { clienteAFila } from '#features/customers/filaCliente'
import { filasDeVenta } from '#features/sales/filasVenta'
import { enPagina } from '../enPagina'
import type { TiendaGenerada } from '../generarTienda'
import { type Medida, ms } from '../Medida'

interface Resultado {
  filas: number
  tiempo: number
  pausa: number
  espera: number
  nada: number
  articulos: number
  diferencias: number
}

function* filasDe({ articulos, clientes, ventas }: TiendaGenerada): Generator<CambioFila> {
  for (const a of articulos) yield { tabla: 'productos', id: a.idUuid, campos: articuloAFila(a) }
  for (const c of clientes) yield { tabla: 'clientes', id: c.idUuid, campos: clienteAFila(c) }
  for (const venta of ventas()) yield* filasDeVenta(venta)
}

/** A new till gets all that the shop's other ones did in three years. */
export default (async ({ datos, host, navegador }) => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  try {
    const { cuenta, negocio } = crearCuenta(servidor.nube, {
      correo: 'medida@ejemplo.mx',
      contrasena: 'medida123',
      negocio: 'Medida',
    })
    const lote: CambioFila[] = []
    // `splice(0)` empties the array and hands its former content on, so the same `lote` can be
    // filled again at once.
    const guardar = () => subir(servidor.nube.almacen, negocio, 'dueno', lote.splice(0))
    // `push` returns the new length, so the 5000th row sets off a write. Of 12,000 rows two
    // batches go out here and the last 2,000 with the call after the loop; a batch may end in the
    // middle of a sale's rows.
    for (const fila of filasDe(datos)) if (lote.push(fila) === 5000) guardar()
    guardar()
    const { acceso } = servidor.nube.abrirSesion(cuenta, negocio, 'medida', '')
    const pagina = await enPagina(navegador, await host({ vacio: true }), 'sincronizar')
    const r = await pagina.medir<Resultado>({ url: servidor.url, token: acceso })
    // A fast download that lost products would be no result, so it fails the measurement. The
    // message is one line of JSON because `medir` prints only the first line of it.
    if (r.articulos !== datos.articulos.length || r.diferencias) throw new Error(JSON.stringify(r))
    return [
      {
        nombre: `Traer a una caja nueva ${r.filas.toLocaleString('es-MX')} registros`,
        cifra: ms(r.tiempo),
        alternativa: 'límite: minutos',
      },
      { nombre: 'Traer cuando no hay nada nuevo', cifra: ms(r.nada), alternativa: 'límite 1000 ms' },
      {
        nombre: 'Guardar algo mientras tanto (95 de 100 veces)',
        cifra: ms(r.espera),
        alternativa: 'límite 50 ms',
      },
      {
        nombre: 'La pausa más larga de la página mientras tanto',
        cifra: ms(r.pausa),
        alternativa: '50 ms se notan',
      },
    ]
  } finally {
    await servidor.cerrar()
  }
}) satisfies Medida
