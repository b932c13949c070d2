import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { seVeCosto } from '#business/article/visibilidad'
import { leerFechaFlexible, redondear2 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { textoExistencias } from '#features/catalogue/etiquetasArticulo'
import { buscarEscrito } from '#features/catalogue/puertas'
import {
  deQuien,
  enExistencia,
  leerEstadoResultados,
  losMasVendidos,
  porCobrar,
  porPagar,
} from '#features/reports/puertas'
import { obtenerLineasVendidas, type SumaVendida, utilidadDe } from '#features/sales/LineasVendidas'
import { tienePermiso, veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaConDia, fechaDiaMes, formatearCantidad, formatearDinero, formatearHora } from '#ui/text/formato'
import { entenderPregunta, type PreguntaEntendida, type TemaPregunta } from './entenderPregunta'
import { leerVendidas } from './leerVendidas'
import { proyectarReorden } from './proyectarReorden'

/** What can be asked, for whoever asked something else. */
export const NO_ENTENDIDA =
  'No entendí la pregunta. Puedes preguntar por ventas, utilidad, gastos, lo que te deben o debes, stock, lo más y lo menos vendido, el mejor día, pedidos, qué pedir o quién vino; de hoy, ayer, la semana, el mes o un mes por su nombre.'

const NO_SE_VE = 'Tu perfil no ve esa cifra. El dueño decide quién la ve.'

const MUESTRA = 5

type Dias = PreguntaEntendida['dias']

/** "del 1 ene al 5 feb", or one day; with its year where that isn't the present one. */
function textoDias({ desde, hasta }: Dias): string {
  const dia = (fecha: Date) =>
    fecha.getFullYear() === new Date().getFullYear()
      ? fechaDiaMes(fecha)
      : `${fechaDiaMes(fecha)} ${fecha.getFullYear()}`
  return +desde === +hasta ? `del ${dia(desde)}` : `del ${dia(desde)} al ${dia(hasta)}`
}

/** Each on a line of its own, and how many more there are. */
function enumerar<T>(todos: readonly T[], linea: (uno: T) => string): string {
  const mas = todos.length - MUESTRA
  return [
    ...todos.slice(0, MUESTRA).map(uno => `• ${linea(uno)}`),
    ...(mas > 0 ? [`y ${contar(mas, ['más', 'más'])}`] : []),
  ].join('\n')
}

/** Who may not see what others sold reads his own figures, and that they are his. */
const quien = (todos: string, propias: string) => (veTodasLasVentas() ? todos : propias)

/** The products that these words mean; none where nothing has them all. */
function articulosDe(de: string): readonly Articulo[] {
  const { articulos, como } = buscarEscrito(de)
  return como === 'cerca' ? [] : articulos
}

const tieneTodas = (texto: string, de: string) => {
  const suyo = normalizarTexto(texto)
  return de.split(' ').every(palabra => suyo.includes(palabra))
}

/** Of the products that are meant, all that were sold; nothing where the shop has none that is called so. */
async function vendidos({ dias, de }: PreguntaEntendida): Promise<readonly SumaVendida[] | undefined> {
  const sumas = await obtenerLineasVendidas().sumar(dias, 'articulo', deQuien())
  if (!de) return sumas
  const suyos = new Set(articulosDe(de).map(({ idUuid }) => idUuid))
  const halladas = sumas.filter(({ clave, nombre }) => suyos.has(clave) || tieneTodas(nombre, de))
  return suyos.size || halladas.length ? halladas : undefined
}

const total = (sumas: readonly SumaVendida[], cifra: (una: SumaVendida) => number) =>
  redondear2(sumas.reduce((suma, una) => suma + cifra(una), 0))

const sinNombre = (de: string) => `No encontré «${de}» entre tus productos.`

async function masVendido(pregunta: PreguntaEntendida): Promise<string> {
  const sumas = await vendidos(pregunta)
  if (!sumas) return sinNombre(pregunta.de)
  const primeros = losMasVendidos(sumas, MUESTRA)
  if (!primeros.length) return `Nada se vendió ${textoDias(pregunta.dias)}.`
  return `Lo más vendido ${textoDias(pregunta.dias)}:\n${enumerar(
    primeros,
    ({ nombre, cantidad, pagado }) =>
      `${nombre}: ${formatearCantidad(cantidad)} · ${formatearDinero(pagado)}`,
  )}`
}

/** What lies on the shelves and went least; what was never sold comes first, the dearest stock before the others. */
async function menosVendido(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  const articulos = de ? articulosDe(de) : buscar('ListaArticulos').todos
  if (!articulos.length) return de ? sinNombre(de) : 'Aún no hay productos.'
  const sumas = await obtenerLineasVendidas().sumar(dias, 'articulo', deQuien())
  const piezas = new Map(sumas.map(({ clave, cantidad }) => [clave, cantidad]))
  const vendidas = ({ idUuid }: Articulo) => piezas.get(idUuid) ?? 0
  const parado = ({ stock, precioVenta }: Articulo) => stock * precioVenta
  const enAnaquel = articulos.filter(({ stock, esServicio }) => stock > 0 && !esServicio)
  if (!enAnaquel.length) return 'Ningún producto tiene existencia.'
  const ultimos = enAnaquel.toSorted(
    (uno, otro) => vendidas(uno) - vendidas(otro) || parado(otro) - parado(uno),
  )
  return `Lo menos vendido ${textoDias(dias)}, de lo que tienes en existencia:\n${enumerar(
    ultimos.slice(0, MUESTRA),
    uno => `${uno.nombre}: ${formatearCantidad(vendidas(uno))} · stock ${formatearCantidad(uno.stock)}`,
  )}`
}

async function masGanancia(pregunta: PreguntaEntendida): Promise<string> {
  const sumas = await vendidos(pregunta)
  if (!sumas) return sinNombre(pregunta.de)
  const catalogo = buscar('ListaArticulos')
  // What nobody knows the cost of only looks like profit.
  const primeros = sumas
    .filter(suma => suma.sinCosto === 0 && utilidadDe(suma) > 0)
    .sort((una, otra) => utilidadDe(otra) - utilidadDe(una))
    .slice(0, MUESTRA)
  if (!primeros.length) return `Nada dejó ganancia ${textoDias(pregunta.dias)}.`
  return `Lo que más ganancia dejó ${textoDias(pregunta.dias)}:\n${enumerar(
    primeros,
    suma => `${catalogo.porUuid(suma.clave)?.nombre ?? suma.nombre}: ${formatearDinero(utilidadDe(suma))}`,
  )}`
}

function enCaja(): string {
  const servicio = buscar('ServicioCaja')
  if (!servicio.cargada) throw new Error('La caja aún no se ha leído. Inténtalo en un momento.')
  const ahora = new Date()
  return `En esta caja hay ${formatearDinero(servicio.enCaja(ahora))} en efectivo; a entregar ${formatearDinero(servicio.resumen(ahora).pendiente)}.`
}

async function utilidad(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  if (de) {
    const sumas = await vendidos(pregunta)
    if (!sumas) return sinNombre(de)
    return `Ganancia de «${de}» ${textoDias(dias)}: ${formatearDinero(total(sumas, utilidadDe))}, antes de merma y gastos.`
  }
  const { bruta, cintas, merma, gastos, neta, sinCosto } = await leerEstadoResultados(dias)
  const lineas = [
    `Utilidad ${textoDias(dias)}: ${neta < 0 ? 'perdiste' : 'te quedan'} ${formatearDinero(Math.abs(neta))}.`,
    `Ganancia bruta ${formatearDinero(bruta)}${cintas ? `, más ${formatearDinero(cintas)} en cintas` : ''}, menos merma ${formatearDinero(merma)} y gastos ${formatearDinero(gastos)}.`,
    sinCosto > 0 &&
      `De ${formatearDinero(sinCosto)} vendidos nadie anotó el costo: cuentan como pura ganancia.`,
  ]
  return lineas.filter(Boolean).join('\n')
}

interface Cuenta {
  readonly nombre: string
  readonly saldo: number
}

/** All of them together, and the largest by name; or those that the question names. */
function saldos(
  cuentas: readonly Cuenta[],
  de: string,
  { total: textoTotal, ninguno, linea }: { total: string; ninguno: string; linea: (una: Cuenta) => string },
): string {
  const deMayor = cuentas
    .filter(({ nombre, saldo }) => (de ? tieneTodas(nombre, de) : saldo > 0.009))
    .sort((una, otra) => otra.saldo - una.saldo)
  if (!deMayor.length) return ninguno
  const lista = enumerar(deMayor, linea)
  return de ? lista : `${textoTotal}\n${lista}`
}

function cobrar({ de }: PreguntaEntendida): string {
  const { monto, cuantos } = porCobrar()
  return saldos(
    buscar('ListaClientes').todos.map(uno => ({ nombre: uno.nombreCliente, saldo: uno.deudaCliente })),
    de,
    {
      total: `Por cobrar: ${formatearDinero(monto)} de ${contar(cuantos, ['cliente', 'clientes'])}.`,
      ninguno: de ? `No encontré «${de}» entre tus clientes.` : 'Nadie te debe nada.',
      linea: ({ nombre, saldo }) =>
        `${nombre}: ${saldo > 0.009 ? `debe ${formatearDinero(saldo)}` : 'no debe nada'}`,
    },
  )
}

function pagar({ de }: PreguntaEntendida): string {
  const { monto, cuantos } = porPagar()
  return saldos(
    buscar('ListaProveedores').todos.map(({ nombre, deuda }) => ({ nombre, saldo: deuda })),
    de,
    {
      total: `Debes ${formatearDinero(monto)} a ${contar(cuantos, ['proveedor', 'proveedores'])}.`,
      ninguno: de ? `No encontré «${de}» entre tus proveedores.` : 'No debes nada a proveedores.',
      linea: ({ nombre, saldo }) =>
        saldo > 0.009 ? `A ${nombre} le debes ${formatearDinero(saldo)}` : `A ${nombre} no le debes nada`,
    },
  )
}

async function reorden({ de }: PreguntaEntendida): Promise<string> {
  const articulos = de ? articulosDe(de) : buscar('ListaArticulos').todos
  if (de && !articulos.length) return sinNombre(de)
  const lineas = proyectarReorden(articulos, await leerVendidas())
  if (!lineas.length) return 'Nada por pedir: lo que tienes alcanza.'
  const costo = redondear2(lineas.reduce((suma, linea) => suma + linea.costo, 0))
  return `Hay que pedir ${contar(lineas.length, ['artículo', 'artículos'])}${seVeCosto() ? `, unos ${formatearDinero(costo)}` : ''}. Todos están en «Reorden».\n${enumerar(
    lineas,
    ({ articulo, cantidad, urgente }) =>
      `${articulo.nombre}: ${formatearCantidad(cantidad)}${urgente ? ' (urgente)' : ''}`,
  )}`
}

async function gastos({ dias, de }: PreguntaEntendida): Promise<string> {
  const { porCategoria } = await leerEstadoResultados(dias)
  const suyos = de ? porCategoria.filter(({ categoria }) => tieneTodas(categoria, de)) : porCategoria
  if (!suyos.length) return `Sin gastos ${de && `de «${de}» `}${textoDias(dias)}.`
  const suma = redondear2(suyos.reduce((hasta, { monto }) => hasta + monto, 0))
  return `Gastos ${textoDias(dias)}: ${formatearDinero(suma)}.\n${enumerar(
    suyos,
    ({ categoria, monto }) => `${categoria}: ${formatearDinero(monto)}`,
  )}`
}

async function pedidos(): Promise<string> {
  const servicio = buscar('ServicioPedidosProveedor')
  await Promise.all([servicio.pedidos.carga, servicio.lineas.carga])
  const { abiertos } = servicio
  if (!abiertos.length) return 'No hay pedidos abiertos a proveedores.'
  return `${contar(abiertos.length, ['pedido abierto', 'pedidos abiertos'])} a proveedores:\n${enumerar(
    abiertos,
    pedido =>
      `${pedido.titulo || 'Sin título'}: ${contar(servicio.lineasDe(pedido).length, ['artículo', 'artículos'])}`,
  )}`
}

/** What lies here; with several branches, what each of them has. */
async function dondeHay(articulos: readonly Articulo[]): Promise<(articulo: Articulo) => string> {
  const { activas } = buscar('ListaSucursales')
  if (activas.length < 2) return ({ stock }) => formatearCantidad(stock)
  const hay = await existenciasPorSucursal(articulos.map(({ idUuid }) => idUuid))
  return ({ idUuid }) =>
    textoExistencias(activas.map(una => ({ nombre: una.nombre, existencia: hay(idUuid, una.idUuid) })))
}

async function existencia({ de }: PreguntaEntendida): Promise<string> {
  if (!de) {
    const { monto, cuantos } = await enExistencia()
    const costo = seVeCosto() ? `, con un costo de ${formatearDinero(monto)}` : ''
    const agotados = buscar('ListaArticulos').todos.filter(uno => !uno.esServicio && uno.stock <= 0).length
    return `Tienes existencia de ${contar(cuantos, ['artículo', 'artículos'])}${costo}. Agotados: ${agotados}.`
  }
  const suyos = articulosDe(de).filter(({ esServicio }) => !esServicio)
  if (!suyos.length) return sinNombre(de)
  const piezas = suyos.reduce((suma, { stock }) => suma + Math.max(0, stock), 0)
  const cuantos =
    suyos.length > 1
      ? `Stock de «${de}»${buscar('ListaSucursales').activas.length > 1 ? ' aquí' : ''}: ${formatearCantidad(piezas)} en ${contar(suyos.length, ['artículo', 'artículos'])}\n`
      : ''
  const hay = await dondeHay(suyos.slice(0, MUESTRA))
  return `${cuantos}${enumerar(suyos, uno => `${uno.nombre}: ${hay(uno)}`)}`
}

async function ventas(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  if (de) return vendidas(pregunta)
  const { pagado, ventas: cuantas } = await obtenerLineasVendidas().total(dias, deQuien())
  return `${quien('Ventas', 'Tus ventas')} ${textoDias(dias)}: ${formatearDinero(pagado)} en ${contar(cuantas, ['venta', 'ventas'])}.`
}

/** It may be somebody who works here. */
async function deVendedor({ de, dias }: PreguntaEntendida): Promise<string | undefined> {
  if (!veTodasLasVentas()) return undefined
  const suyas = (await obtenerLineasVendidas().sumar(dias, 'vendedor')).filter(({ clave }) =>
    tieneTodas(clave, de),
  )
  return suyas.length
    ? enumerar(suyas, ({ clave, pagado }) => `${clave} vendió ${formatearDinero(pagado)} ${textoDias(dias)}`)
    : undefined
}

async function vendidas(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  const sumas = await vendidos(pregunta)
  if (!sumas) return (await deVendedor(pregunta)) ?? sinNombre(de)
  const piezas = formatearCantidad(total(sumas, ({ cantidad }) => cantidad))
  const importe = formatearDinero(total(sumas, ({ pagado }) => pagado))
  return `${quien('Se vendieron', 'Vendiste')} ${piezas}${de && ` de «${de}»`} ${textoDias(dias)}: ${importe}.`
}

async function mejorDia({ dias }: PreguntaEntendida): Promise<string> {
  const porDia = await obtenerLineasVendidas().sumar(dias, 'dia', deQuien())
  if (!porDia.length) return `Nada se vendió ${textoDias(dias)}.`
  return `${quien('Los días de más venta', 'Tus días de más venta')} ${textoDias(dias)}:\n${enumerar(
    porDia,
    ({ clave, pagado, ventas: cuantas }) =>
      `${fechaConDia(leerFechaFlexible(clave)!)}: ${formatearDinero(pagado)} en ${contar(cuantas, ['venta', 'ventas'])}`,
  )}`
}

async function bajoCosto({ dias }: PreguntaEntendida): Promise<string> {
  if (!seVeCosto()) return NO_SE_VE
  const vendidos = await obtenerLineasVendidas().bajoCosto(dias)
  if (!vendidos.length) return `Nada se vendió por menos de lo que costó ${textoDias(dias)}.`
  return `Se vendió por menos de lo que costó ${textoDias(dias)}:\n${enumerar(
    vendidos,
    ({ nombre, perdido }) => `${nombre}: perdiste ${formatearDinero(perdido)}`,
  )}`
}

/** Who came in these days, and whether he has gone. */
async function quienVino({ dias: { desde, hasta } }: PreguntaEntendida): Promise<string> {
  const reloj = buscar('RelojChecador')
  await reloj.carga
  if (!reloj.empleados.activos.length)
    return 'Aún no hay empleados en «Registro de jornada»: agrégalos ahí para saber quién vino.'
  const fin = new Date(hasta.getFullYear(), hasta.getMonth(), hasta.getDate() + 1)
  const turnos = reloj.turnos.filter(({ entrada: { horaEquipo } }) => {
    return horaEquipo && horaEquipo >= desde && horaEquipo < fin
  })
  const faltan = reloj.empleados.activos.filter(
    ({ idUuid }) => !turnos.some(({ idEmpleado }) => idEmpleado === idUuid),
  )
  const vinieron = turnos.map(({ idEmpleado, entrada, salida }) => {
    const nombre = reloj.empleados.porUuid(idEmpleado)?.nombre ?? 'Empleado dado de baja'
    const hora = salida ? `salió ${formatearHora(salida.horaEquipo)}` : 'sin salida'
    return `• ${nombre}: llegó ${formatearHora(entrada.horaEquipo)}, ${hora}`
  })
  return [
    vinieron.length
      ? `Checaron ${textoDias({ desde, hasta })}:`
      : `Nadie ha checado ${textoDias({ desde, hasta })}.`,
    ...vinieron,
    ...(faltan.length ? [`Sin registro: ${faltan.map(({ nombre }) => nombre).join(', ')}.`] : []),
  ].join('\n')
}

/** What each takes, and how it is answered. */
const RESPUESTAS: Readonly<
  Record<
    TemaPregunta,
    { clave?: string; responder: (pregunta: PreguntaEntendida) => string | Promise<string> }
  >
> = {
  enCaja: { clave: 'acc.reportes.ventas', responder: enCaja },
  masGanancia: { clave: 'acc.reportes.utilidad', responder: masGanancia },
  masVendido: { clave: 'acc.reportes.mas_vendidos', responder: masVendido },
  menosVendido: { clave: 'acc.reportes.mas_vendidos', responder: menosVendido },
  utilidad: { clave: 'acc.reportes.utilidad', responder: utilidad },
  porCobrar: { clave: 'acc.reportes.cxc', responder: cobrar },
  porPagar: { clave: 'acc.reportes.deuda_proveedores', responder: pagar },
  gastos: { clave: 'acc.reportes.utilidad', responder: gastos },
  pedidos: { responder: pedidos },
  reorden: { clave: 'acc.reportes.proyecciones', responder: reorden },
  existencia: { responder: existencia },
  ventas: { clave: 'acc.reportes.ventas', responder: ventas },
  vendidas: { clave: 'acc.reportes.ventas', responder: vendidas },
  mejorDia: { clave: 'acc.reportes.ventas', responder: mejorDia },
  bajoCosto: { clave: 'acc.reportes.anomalias', responder: bajoCosto },
  quienVino: { clave: 'acc.usuarios.admin', responder: quienVino },
}

/** The answer to a question about the business, from the figures that its reports show too. */
export async function responderPreguntaLocal(texto: string): Promise<string> {
  const pregunta = entenderPregunta(texto)
  if (!pregunta) return NO_ENTENDIDA
  const { clave, responder } = RESPUESTAS[pregunta.tema]
  if (clave && !tienePermiso(clave)) return NO_SE_VE
  await Promise.all([
    buscar('ListaArticulos').carga,
    buscar('ListaClientes').carga,
    buscar('ListaProveedores').carga,
    buscar('ListaSucursales').carga,
  ])
  return responder(pregunta)
}
