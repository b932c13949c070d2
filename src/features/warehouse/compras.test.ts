import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import type { Articulo } from '#business/article/Articulo'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { redondear2 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { pedirPedido } from '#features/suppliers/orders/permisoPedido'
import { ingresoDePedido } from '#features/suppliers/orders/puertas'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { receptores } from '../../app/receptores'
import { ControladorIngreso } from './receipts/ControladorIngreso'
import type { Ingreso } from './receipts/Ingreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { registrarAjusteStock } from './registrarAjusteStock'
import { ControladorNuevaDevolucion } from './returns/ControladorNuevaDevolucion'
import type { Devolucion } from './returns/Devolucion'
import { obtenerDevoluciones } from './returns/ServicioDevoluciones'
import { ControladorTraspaso } from './transfers/ControladorTraspaso'
import { corregirLlegada, leerTraspasos } from './transfers/traspasosHechos'

/** `PASOS=2000 SEMILLA=7` tries months. */
const PASOS = Number(process.env.PASOS ?? 40)
const SEMILLA = Number(process.env.SEMILLA ?? 1)
const permiso = {} as never

let servidor: ServidorNube
beforeAll(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
})
afterAll(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

const sincronizar = async () => {
  const servicio = buscar('ServicioSincronizacion')
  await servicio.sincronizar({ forzar: true })
  expect(servicio.ultimoError).toBeUndefined()
}

/** Another till of the business: it knows what the others have sent. */
async function caja() {
  navegador.retirar([...navegador.pila])
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  await registrar('ServicioModulos', new ServicioModulos()).guardar({ variantes: true, lotes: true })
  registrar('ListaClientes', new ListaClientes())
  registrar('ListaVentas', new ListaVentas())
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  registrar('ServicioCaja', new ServicioCaja())
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaSucursales', new ListaSucursales())
  registrar('ServicioSincronizacion', new ServicioSincronizacion(receptores))
  await sincronizar()
  const { pedidos, lineas } = buscar('ServicioPedidosProveedor')
  const { ingresos, lineas: recibidas } = obtenerIngresos()
  const listas = [
    ...[buscar('ListaArticulos'), buscar('ListaSucursales'), buscar('ListaProveedores')],
    ...[pedidos, lineas, ingresos, recibidas, obtenerDevoluciones().lineas],
    ...[obtenerListaVariantes(), obtenerLotes(), obtenerSeries()],
  ]
  await Promise.all(listas.map(({ carga }) => carga))
}

/** What a careful shopkeeper writes into his notebook. */
class Cuaderno {
  /** By branch, and product or size. */
  readonly hay = new Map<string, number>()
  /** Where each number lies. */
  readonly series = new Map<string, string>()
  readonly deben = new Map<string, number>()

  mover(sucursal: string, que: string, piezas: number) {
    const clave = `${sucursal} ${que}`
    this.hay.set(clave, (this.hay.get(clave) ?? 0) + piezas)
  }
  en(sucursal: string, que: string): number {
    return this.hay.get(`${sucursal} ${que}`) ?? 0
  }
  deber(proveedor: string, monto: number) {
    this.deben.set(proveedor, redondear2((this.deben.get(proveedor) ?? 0) + monto))
  }
}

interface Pieza {
  articulo: string
  talla?: string
  piezas: number
  costo: number
  series?: string[]
}
interface Recibido {
  id: string
  sucursal: string
  proveedor: string
  debe: number
  lineas: readonly Pieza[]
  pedido?: string
}

test('weeks of buying come to what the notebook says', async () => {
  const azar = new Azar(SEMILLA)
  const cuaderno = new Cuaderno()
  const diario: string[] = []
  await caja()
  const servicio = obtenerServicioArticulos()
  const CLASES = [
    { nombre: 'CLAVO' },
    { nombre: 'ARROZ', tasaIva: '0' as const },
    { nombre: 'PLAYERA', codigoBarras: '750000000001' },
    { nombre: 'CREMA', perecedero: true, tasaIva: '0' as const },
    { nombre: 'TALADRO', controlaSerie: true },
  ]
  const uuids = new Map<string, string>()
  for (const clase of CLASES) {
    const { idUuid } = await servicio.crearArticuloLocal({ precioCompra: 10, ...clase })
    uuids.set(clase.nombre, idUuid)
  }
  const variantes = obtenerListaVariantes()
  const TALLAS = ['M', 'G']
  for (const talla of TALLAS) {
    const nueva = variantes.nuevo({
      idProducto: uuids.get('PLAYERA')!,
      talla,
      codigoBarras: `75000000000${talla}`,
    })
    uuids.set(talla, (await variantes.guardar(nueva)).idUuid)
  }
  const proveedores: string[] = []
  for (const nombre of ['NORTE', 'SUR']) {
    const lista = buscar('ListaProveedores')
    proveedores.push((await lista.guardar(lista.nuevo({ nombre }))).idUuid)
  }
  const otra = buscar('ListaSucursales')
  const sucursales = [
    MATRIZ,
    (await otra.guardar(otra.nuevo({ nombre: 'Norte', activa: true }))).idUuid,
  ] as const
  let aqui: string = MATRIZ
  let numero = 0
  const articulo = (nombre: string): Articulo => buscar('ListaArticulos').porUuid(uuids.get(nombre)!)!
  const recibidos: Recibido[] = []
  const devueltos: {
    id: string
    sucursal: string
    lineas: readonly Pieza[]
    debe: number
    proveedor: string
  }[] = []
  const pedidos = new Map<string, Map<string, number>>()

  const anotar = (sucursal: string, lineas: readonly Pieza[], signo: 1 | -1) => {
    for (const { articulo: nombre, talla, piezas, series = [] } of lineas) {
      cuaderno.mover(sucursal, nombre, signo * piezas)
      if (talla) cuaderno.mover(sucursal, talla, signo * piezas)
      for (const serie of series)
        if (signo > 0) cuaderno.series.set(serie, sucursal)
        else cuaderno.series.delete(serie)
    }
  }
  /** Some pieces of what lies in a branch. */
  const tomar = (sucursal: string): Pieza[] =>
    CLASES.flatMap(({ nombre, controlaSerie }) => {
      const talla = nombre === 'PLAYERA' ? azar.uno(TALLAS) : undefined
      const hay = Math.min(cuaderno.en(sucursal, nombre), cuaderno.en(sucursal, talla ?? nombre))
      if (hay <= 0 || azar.siguiente() < 0.5) return []
      const suyas = [...cuaderno.series].flatMap(([serie, lugar]) => (lugar === sucursal ? serie : []))
      const piezas = azar.entero(1, controlaSerie ? Math.min(hay, suyas.length) : hay)
      if (piezas < 1 || (controlaSerie && !suyas.length)) return []
      return {
        articulo: nombre,
        talla,
        piezas,
        costo: azar.entero(1, 9),
        series: controlaSerie ? suyas.slice(0, piezas) : undefined,
      }
    })
  const llegan = (): Pieza[] => {
    const lineas = CLASES.flatMap(({ nombre, controlaSerie }) => {
      if (azar.siguiente() < 0.5) return []
      const piezas = azar.entero(1, 6)
      return {
        articulo: nombre,
        talla: nombre === 'PLAYERA' ? azar.uno(TALLAS) : undefined,
        piezas,
        costo: azar.entero(1, 9),
        series: controlaSerie ? Array.from({ length: piezas }, () => `S-${++numero}`) : undefined,
      }
    })
    return lineas.length ? lineas : llegan()
  }
  const iva = (nombre: string) => (articulo(nombre).tasaIva === '0' ? 0 : 0.16)

  const guardarIngreso = async (c: ControladorIngreso, lineas: readonly Pieza[]) => {
    const { conIva } = c
    const guardado = await c.f.guardar()
    expect(c.f.falla, diario.join('\n')).toBeUndefined()
    const total = redondear2(
      lineas.reduce(
        (suma, linea) => suma + linea.piezas * linea.costo * (conIva ? 1 : 1 + iva(linea.articulo)),
        0,
      ),
    )
    const { proveedor, aCredito, vinculo } = c.f.datos
    const debe = aCredito ? total : 0
    recibidos.push({
      id: guardado!.idUuid,
      sucursal: aqui,
      proveedor,
      debe,
      lineas,
      pedido: vinculo?.idPedido,
    })
    cuaderno.deber(proveedor, debe)
    anotar(aqui, lineas, 1)
  }
  const escribir = (c: ControladorIngreso, lineas: readonly Pieza[]) => {
    for (const { articulo: nombre, talla, piezas, costo, series } of lineas) {
      const variante = talla ? obtenerListaVariantes().porUuid(uuids.get(talla)!) : undefined
      c.renglones.agregar(articulo(nombre), piezas, { precio: String(costo), variante })
      const linea = c.renglones.todos.at(-1)!
      if (series) c.renglones.cambiar(linea, { series })
    }
  }
  const cancelado = ({ sucursal, proveedor, debe, lineas, pedido }: Recibido) => {
    anotar(sucursal, lineas, -1)
    cuaderno.deber(proveedor, -debe)
    const faltan = pedido && pedidos.get(pedido)
    if (faltan)
      for (const { articulo: nombre, piezas } of lineas) faltan.set(nombre, faltan.get(nombre)! + piezas)
  }
  /** Those whose numbers are all where they came to. */
  const cancelables = () =>
    recibidos.filter(({ lineas, sucursal }) =>
      lineas.every(({ series = [] }) => series.every(serie => cuaderno.series.get(serie) === sucursal)),
    )

  const acciones = {
    async recibir() {
      const c = new ControladorIngreso()
      c.elegirProveedor(azar.uno(proveedores))
      c.f.cambiar('aCredito', azar.siguiente() < 0.7)
      c.cambiarConIva(azar.siguiente() < 0.5)
      const lineas = llegan()
      escribir(c, lineas)
      await guardarIngreso(c, lineas)
    },
    async cancelarIngreso() {
      const recibido = azar.uno(cancelables())
      if (!recibido) return
      recibidos.splice(recibidos.indexOf(recibido), 1)
      const ingreso = obtenerIngresos().ingresos.porUuid(recibido.id) as Ingreso
      // Pressed twice, it is still one.
      for (let vez = 0; vez < 2; vez++) await obtenerIngresos().cancelarIngreso(ingreso, permiso)
      cancelado(recibido)
    },
    /** One line was typed wrong. */
    async capturarDeNuevo() {
      const recibido = azar.uno(cancelables().filter(({ pedido }) => !pedido))
      if (!recibido) return
      recibidos.splice(recibidos.indexOf(recibido), 1)
      await obtenerIngresos().cancelarIngreso(obtenerIngresos().ingresos.porUuid(recibido.id)!, permiso)
      cancelado(recibido)
      const c = new ControladorIngreso()
      await c.repetir(recibido.id)
      const lineas = recibido.lineas.map((linea, i) => {
        const renglon = c.renglones.todos[i]!
        if (linea.series) c.renglones.cambiar(renglon, { series: linea.series })
        if (i || linea.series) return linea
        c.renglones.cambiar(renglon, { cantidad: linea.piezas + 1 })
        return { ...linea, piezas: linea.piezas + 1 }
      })
      await guardarIngreso(c, lineas)
    },
    async devolver() {
      const lineas = tomar(aqui)
      if (!lineas.length) return
      const c = new ControladorNuevaDevolucion()
      const proveedor = azar.uno(proveedores)
      c.f.cambiar('proveedor', proveedor)
      c.recibir('descontarDeuda', true)
      for (const { articulo: nombre, talla, piezas, costo, series = [] } of lineas) {
        const variante = talla ? obtenerListaVariantes().porUuid(uuids.get(talla)!) : undefined
        c.renglones.agregar(articulo(nombre), piezas, { variante })
        const lote = obtenerLotes().quedan(articulo(nombre))[0]?.idUuid
        c.renglones.cambiar(c.renglones.todos.at(-1)!, { series, lote, acreditado: costo })
      }
      const guardada = await c.f.guardar()
      expect(c.f.falla, diario.join('\n')).toBeUndefined()
      const debe = lineas.reduce((suma, { piezas, costo }) => suma + piezas * costo, 0)
      devueltos.push({ id: guardada!.idUuid, sucursal: aqui, lineas, debe, proveedor })
      cuaderno.deber(proveedor, -debe)
      anotar(aqui, lineas, -1)
    },
    async cancelarDevolucion() {
      const devuelta = azar.uno(devueltos)
      if (!devuelta) return
      devueltos.splice(devueltos.indexOf(devuelta), 1)
      await obtenerDevoluciones().cancelar({ idUuid: devuelta.id } as Devolucion, permiso)
      cuaderno.deber(devuelta.proveedor, devuelta.debe)
      anotar(devuelta.sucursal, devuelta.lineas, 1)
    },
    async traspasar() {
      const [origen, destino] = azar.siguiente() < 0.5 ? sucursales : sucursales.toReversed()
      const lineas = tomar(origen!)
      if (!lineas.length) return
      const c = new ControladorTraspaso()
      await c.empezar({ origen: origen!, destino: destino! })
      c.f.cambiar(
        'lineas',
        lineas.map(({ articulo: nombre, talla, piezas, series }) => ({
          clave: nuevoUuid(),
          articulo: uuids.get(nombre),
          variante: talla && uuids.get(talla),
          cantidad: piezas,
          series,
        })),
      )
      await c.f.guardar()
      expect(c.f.falla, diario.join('\n')).toBeUndefined()
      c.alCerrar()
      anotar(origen!, lineas, -1)
      anotar(destino!, lineas, 1)
      if (azar.siguiente() < 0.6) return
      // One of them never arrived.
      const [hecho] = await leerTraspasos()
      const linea = hecho!.lineas[0]!
      const {
        articulo: nombre,
        talla,
        series,
      } = lineas.find(
        uno =>
          uuids.get(uno.articulo) === linea.articulo &&
          (uno.talla && uuids.get(uno.talla)) === linea.variante,
      )!
      const perdidas = azar.siguiente() < 0.5 ? permiso : undefined
      await corregirLlegada(hecho!, linea, linea.cantidad - 1, { perdidas, series: series?.slice(0, 1) })
      const falta = [{ articulo: nombre, talla, piezas: 1, costo: 0, series: series?.slice(0, 1) }]
      anotar(destino!, falta, -1)
      if (!perdidas) anotar(origen!, falta, 1)
    },
    async merma() {
      const lineas = tomar(aqui)
      await registrarAjusteStock(
        lineas.map(({ articulo: nombre, talla, piezas, series }) => ({
          articulo: articulo(nombre),
          variante: talla && uuids.get(talla),
          delta: -piezas,
          series,
        })),
        'MERMA',
      )
      anotar(aqui, lineas, -1)
    },
    async pedir() {
      const dePedido = azar.siguiente() < 0.5 ? 'PLAYERA' : 'CLAVO'
      const cantidad = azar.entero(2, 9)
      const { idUuid } = await buscar('ServicioPedidosProveedor').crear(
        '',
        [{ articulo: articulo(dePedido), cantidad }],
        (await pedirPedido(''))!,
      )
      pedidos.set(idUuid, new Map([[dePedido, cantidad]]))
    },
    /** Counted with the scanner: some of it, in whatever sizes. */
    async llegaPedido() {
      const abiertos = [...pedidos].filter(([, faltan]) => [...faltan.values()].some(n => n > 0))
      const [id, faltan] = azar.uno(abiertos) ?? []
      if (!id || !faltan) return
      const c = new ControladorIngreso()
      c.aplicar((await ingresoDePedido(id))!)
      c.elegirProveedor(azar.uno(proveedores))
      c.f.cambiar('aCredito', true)
      const [[nombre, quedan]] = [...faltan] as [[string, number]]
      expect(c.renglones.piezas, diario.join('\n')).toBe(quedan)
      const llegadas = azar.entero(1, quedan)
      const lineas = new Map<string, Pieza>()
      for (let i = 0; i < llegadas; i++) {
        const talla = nombre === 'PLAYERA' ? azar.uno(TALLAS) : undefined
        const variante = talla ? obtenerListaVariantes().porUuid(uuids.get(talla)!) : undefined
        if (variante) await c.renglones.escanear(variante.codigoBarras)
        else c.renglones.agregar(articulo(nombre), 1)
        const suya = lineas.get(talla ?? nombre) ?? { articulo: nombre, talla, piezas: 0, costo: 3 }
        lineas.set(talla ?? nombre, { ...suya, piezas: suya.piezas + 1 })
      }
      for (const linea of c.renglones.todos) c.renglones.cambiar(linea, { precio: '3' })
      await guardarIngreso(c, [...lineas.values()])
      faltan.set(nombre, quedan - llegadas)
    },
    async mudarse() {
      aqui = azar.uno(sucursales)
      await buscar('PreferenciasApp').cambiar({ sucursalOperativa: aqui })
    },
    async otraCaja() {
      await sincronizar()
      await caja()
      aqui = MATRIZ
    },
  }

  async function cifras() {
    const ids = [...CLASES.map(({ nombre }) => nombre), ...TALLAS]
    const deArticulo = await existenciasPorSucursal([...uuids.values()])
    const deTalla = await existenciasPorSucursal([...uuids.values()], 'variante')
    const quedan = await Promise.all(
      sucursales.map(async sucursal => {
        const lotes = await obtenerLotes().quedanEn([uuids.get('CREMA')!], sucursal)
        return [
          sucursal,
          lotes(uuids.get('CREMA')!).reduce((suma, { existencia }) => suma + existencia, 0),
        ] as const
      }),
    )
    return {
      hay: Object.fromEntries(
        sucursales.flatMap((sucursal, i) =>
          ids.map(id => [
            `${i} ${id}`,
            (TALLAS.includes(id) ? deTalla : deArticulo)(uuids.get(id)!, sucursal),
          ]),
        ),
      ),
      lotes: quedan.map(([, piezas]) => piezas),
      aqui: CLASES.map(({ nombre }) => articulo(nombre).stock),
      series: obtenerSeries()
        .enAlmacen(articulo('TALADRO'))
        .map(({ serie, idSucursal }) => `${serie} ${sucursales.indexOf(idSucursal || MATRIZ)}`)
        .sort(),
      deben: proveedores.map(uuid => buscar('ListaProveedores').porUuid(uuid)?.deuda),
      faltan: [...pedidos.keys()].map(id =>
        buscar('ServicioPedidosProveedor')
          .lineasDe({ idUuid: id })
          .reduce((suma, { cantidad, recibida }) => suma + cantidad - recibida, 0),
      ),
    }
  }
  const escritas = () => ({
    hay: Object.fromEntries(
      sucursales.flatMap((sucursal, i) =>
        [...CLASES.map(({ nombre }) => nombre), ...TALLAS].map(id => [
          `${i} ${id}`,
          cuaderno.en(sucursal, id),
        ]),
      ),
    ),
    lotes: sucursales.map(sucursal => Math.max(0, cuaderno.en(sucursal, 'CREMA'))),
    aqui: CLASES.map(({ nombre }) => cuaderno.en(aqui, nombre)),
    series: [...cuaderno.series]
      .map(([serie, sucursal]) => `${serie} ${sucursales.indexOf(sucursal)}`)
      .sort(),
    deben: proveedores.map(uuid => cuaderno.deben.get(uuid) ?? 0),
    faltan: [...pedidos.values()].map(faltan => [...faltan.values()].reduce((suma, n) => suma + n, 0)),
  })

  const nombres = Object.keys(acciones) as (keyof typeof acciones)[]
  const usuales = [...nombres.filter(uno => uno !== 'otraCaja'), 'recibir', 'recibir'] as typeof nombres
  for (let paso = 0; paso < PASOS; paso++) {
    const cual = paso % 20 === 19 ? 'otraCaja' : azar.uno(usuales)
    diario.push(`${paso} ${cual}`)
    await acciones[cual]()
    await vi.waitFor(async () => expect(await cifras(), diario.slice(-12).join('\n')).toEqual(escritas()), {
      timeout: 4000,
      interval: 20,
    })
  }
  expect(await revisarLibro()).toEqual([])
}, 600_000)
