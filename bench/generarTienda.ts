/*
 * Makes up a shop from a seed and a day. Articles and customers are drawn at once, from one
 * `Azar`, and kept as arrays; sales come from a generator that draws from them one at a time. Each
 * draw moves the `Azar` on, so adding, removing or reordering a draw changes everything drawn
 * after it. The finished records pass through the business's own readers, which give them their
 * final form.
 */
import { v7 } from 'uuid'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { type Cliente, leerCliente } from '#business/customer/Cliente'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { asignarNumero } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { Azar } from './Azar'
import { apellidos, calles, negocios, nombresPila, ramos } from './surtido'

export interface MedidasTienda {
  articulos: number
  clientes: number
  ventas: number
  /** The same seed and day give the same shop. */
  semilla: number
  /**
   * The day the sales lead up to; none is dated later.
   */
  hoy: Date
}

export interface TiendaGenerada {
  readonly medidas: MedidasTienda
  articulos: readonly Articulo[]
  clientes: readonly Cliente[]
  /** One after the other, oldest first: together they would fill the memory. */
  ventas(): Generator<DetalleVenta>
}

const dia = 86_400_000
const dias = 3 * 365
/**
 * Repeating an entry gives it weight: cash is 5 in 8, the others 1 in 8 each.
 */
const formas = ['CONTADO', 'CONTADO', 'CONTADO', 'CONTADO', 'CONTADO', 'TARJETA', 'TRANSFERENCIA', 'CREDITO']

/** A shop of groceries, hardware and auto parts with three years of sales behind it. */
export function generarTienda(medidas: Partial<MedidasTienda> = {}): TiendaGenerada {
  // What the caller gives wins over these defaults, even a key that is present but undefined.
  const completas = {
    articulos: 50_000,
    clientes: 20_000,
    ventas: 100_000,
    semilla: 7,
    hoy: new Date(),
    ...medidas,
  }
  const azar = new Azar(completas.semilla)
  // Midnight, local time, 1095 days before `hoy`, so the hour at which it is called doesn't move
  // the start.
  const inicio = new Date(completas.hoy).setHours(0, 0, 0, 0) - dias * dia
  const articulos = generarArticulos(azar, completas.articulos, inicio)
  const clientes = Array.from({ length: completas.clientes }, (_, i) => generarCliente(azar, i, inicio))
  // A new `Azar` for each call, so the sales can be walked through several times and come out the
  // same. Its own seed keeps them apart from the draws for articles and customers.
  const ventas = () => generarVentas(new Azar(completas.semilla + 1), completas, inicio, articulos, clientes)
  return { medidas: completas, articulos, clientes, ventas }
}

/**
 * Time and random bytes are both given, so the id depends on nothing but the seed and the day, and
 * ids sort by their time.
 */
const uuid = (azar: Azar, msecs: number) => v7({ msecs, random: azar.bytes(16) })

function generarArticulos(azar: Azar, cuantos: number, inicio: number): Articulo[] {
  // Flattens each line of business to a list of products: "a|b|c" under category X becomes [X, a,
  // b, c], that is category, product, price and code.
  const surtido = ramos.map(ramo => ({
    ...ramo,
    productos: Object.entries(ramo.productos).flatMap(([categoria, lista]) =>
      lista.map(producto => [categoria, ...producto.split('|')] as [string, string, string, string]),
    ),
    presentaciones: Object.entries(ramo.presentaciones),
  }))
  const vistos = new Set<string>()
  return Array.from({ length: cuantos }, (_, i) => {
    // Draws again while the name is taken, at most 50 times; the 51st draw is kept even if it
    // repeats one. So the loop ends even when more articles are asked for than there are names.
    for (let intento = 0; ; intento++) {
      const { departamento, unidad, marcas, productos, presentaciones } = azar.uno(surtido)
      const [categoria, producto, precio, claveProdServ] = azar.uno(productos)
      const [presentacion, parte] = azar.uno(presentaciones)
      const marca = azar.uno(marcas)
      const nombre = `${producto} ${marca} ${presentacion}`
      // Every large catalogue has a few products twice.
      if (vistos.has(nombre) && intento < 50) continue
      vistos.add(nombre)
      // The list price times the share of the presentation, varied by a factor from 0.85 to just
      // under 1.25, rounded to halves and at least 0.50. For 20 × 1 × 1.03 = 20.6, doubling gives
      // 41.2, rounding 41, halving 20.5.
      const precioVenta = Math.max(
        0.5,
        Math.round(Number(precio) * parte * (0.85 + azar.siguiente() * 0.4) * 2) / 2,
      )
      // One millisecond more per article, so that order by id is order of creation.
      const idUuid = uuid(azar, inicio + i)
      // Buying costs 60 to 80 % of the selling price, and about 3 in 10 articles have a wholesale
      // price 8 % lower. The number in the `sku` starts at 1: the sixteenth article ends in 00016.
      return leerArticuloJson({
        idUuid,
        idArticulo: asignarNumero('articulo', idUuid),
        nombre,
        descripcion: `${producto} marca ${marca}, presentación ${presentacion}. ${departamento}, ${categoria.toLowerCase()}.`,
        sku: `${departamento.slice(0, 3).toUpperCase()}-${String(i + 1).padStart(5, '0')}`,
        codigoBarras: `750${azar.digitos(10)}`,
        claveProdServ,
        claveUnidad: 'H87',
        precioVenta,
        precioCompra: redondear2(precioVenta * (0.6 + azar.siguiente() * 0.2)),
        precioMayoreo: azar.siguiente() < 0.3 ? redondear2(precioVenta * 0.92) : undefined,
        cantidadMinMayoreo: 12,
        stock: azar.entero(0, 60),
        stockMinimo: azar.entero(0, 8),
        unidadMedida: unidad,
        ubicacion: `Pasillo ${azar.entero(1, 9)}, anaquel ${azar.entero(1, 30)}`,
        categoria: departamento,
        nombreDepartamento: departamento,
        nombreCategoriaArticulo: categoria,
        fechaCreacion: new Date(inicio + azar.entero(0, dias) * dia).toISOString(),
        tasaIva: categoria === 'Despensa' ? '0' : '16',
      })
    }
  })
}

function generarCliente(azar: Azar, i: number, inicio: number): Cliente {
  const persona = `${azar.uno(nombresPila)} ${azar.uno(apellidos)} ${azar.uno(apellidos)}`
  // About one customer in five has a business, and only those get a billing name and an RFC.
  const negocio = azar.siguiente() < 0.2 ? `${azar.uno(negocios)} ${azar.uno(apellidos)}` : ''
  const idUuid = uuid(azar, inicio + i)
  // For the RFC, NFD splits the accent from its letter, so that the filter drops the accent alone:
  // "Ángel" gives ANGE. About 3 in 10 customers have credit, from 500 to 10,000 in steps of 500.
  return leerCliente({
    idUuid,
    idCliente: asignarNumero('cliente', idUuid),
    nombreCliente: persona,
    aliasCliente: negocio,
    nombreFacturacion: negocio ? persona.toUpperCase() : '',
    direccionCliente: `${azar.uno(calles)} ${azar.entero(1, 980)}, Col. Centro`,
    telefonoCliente: azar.uno(['33', '55', '81', '442']) + azar.digitos(8),
    creditoCliente: azar.siguiente() < 0.3 ? azar.entero(1, 20) * 500 : 0,
    rfcCliente: negocio
      ? `${persona
          .normalize('NFD')
          .replace(/[^A-Za-z]/g, '')
          .slice(0, 4)
          .toUpperCase()}${azar.digitos(6)}AB1`
      : '',
    codigoPostalFiscal: azar.digitos(5),
    lastUpdate: new Date(inicio).toISOString(),
  })
}

function* generarVentas(
  azar: Azar,
  { ventas: cuantas, hoy }: MedidasTienda,
  inicio: number,
  articulos: readonly Articulo[],
  clientes: readonly Cliente[],
): Generator<DetalleVenta> {
  for (let i = 0; i < cuantas; i++) {
    // Spreads the sales evenly over 1096 days, today included: `i / cuantas` stays below 1, so the
    // day is at most 1095. Of 200 sales, the last falls on day 1090.
    const fecha = new Date(inicio + Math.floor((i / cuantas) * (dias + 1)) * dia)
    // From 8:00 to 20:59. The hour is drawn freely, so the sales are in order from day to day but
    // not within a day.
    fecha.setHours(azar.entero(8, 20), azar.entero(0, 59), azar.entero(0, 59))
    // A sale that is still to come would look like a clock that is wrong.
    if (fecha > hoy) fecha.setTime(hoy.getTime())
    const idUuid = uuid(azar, fecha.getTime())
    const formaPago = azar.uno(formas)
    // A sale on credit needs somebody who owes it. Of the others, about 15 % name their customer.
    const conocido = formaPago === 'CREDITO' || azar.siguiente() < 0.15
    const cliente = conocido ? azar.popular(clientes) : undefined
    // Squaring favours short tickets of 1 to 9 lines: a draw of 0.5 gives 0.25 × 9 = 2.25, hence 3
    // lines. `|| 1` is for a draw of exactly 0. The quantity below does the same with a cube, from
    // 1 to 10.
    const items = Array.from({ length: Math.ceil(azar.siguiente() ** 2 * 9) || 1 }, () => {
      const { idArticulo, nombre, sku, claveProdServ, ...articulo } = azar.popular(articulos)
      return {
        idArticulo,
        nombreArticulo: nombre,
        sku,
        claveProdServ,
        cantidad: Math.ceil(azar.siguiente() ** 3 * 10) || 1,
        precioUnitario: articulo.precioVenta,
        costoUnitario: articulo.precioCompra,
      }
    })
    // Rounded once, after adding up, so the small errors of floating point don't reach the
    // document.
    const total = redondear2(items.reduce((suma, linea) => suma + linea.precioUnitario * linea.cantidad, 0))
    yield leerDocumentoVenta({
      idUuid,
      idVenta: asignarNumero('venta', idUuid),
      folio: `V-${String(i + 1).padStart(6, '0')}`,
      tipoDocumento: 'VENTA',
      estadoDocumento: azar.siguiente() < 0.01 ? 'CANCELADA' : 'CERRADA',
      formaPago,
      idCliente: cliente?.idCliente,
      nombreCliente: cliente?.nombreCliente ?? 'Público en general',
      subtotal: total,
      total,
      fechaDocumento: fecha.toISOString(),
      usuarioCreador: azar.uno(['mostrador', 'caja2']),
      items,
    })
  }
}
