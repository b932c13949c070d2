import { conDireccion, idImagenDeUrl } from '#data/cloud/urls'
import { nacimientoDe, uuidDerivado, uuidONulo } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import {
  leerBandera,
  leerJson,
  leerObjeto,
  leerObjetos,
  leerRealFlexible,
  leerTexto,
  redondear2,
} from '#data/database/valores'
import type { CambioFila } from '../filasPendientes'

type Campos = CambioFila['campos']
/** By our name of a column: what else the cloud may call it. */
type Nombres = Readonly<Record<string, readonly string[]>>

const vacio = (valor: unknown) => valor === undefined || valor === null || valor === ''

/** Columns that the cloud has under another name: with it they go, and come back. The first one is sent. */
const SE_LLAMAN: Readonly<Record<string, Nombres>> = {
  movimientos_deuda: { fecha_movimiento: ['fecha', 'creado_en'] },
  movimientos_caja: { origen_equipo_id: ['id_caja'] },
  flota_hoja_fallos: { registrado_en: ['registradoEn'] },
}

/** Columns that go as they are, and may come under a second name from whoever wrote the row in another way. */
const TAMBIEN: Readonly<Record<string, Nombres>> = {
  clientes: { nombre: ['nombre_cliente'] },
  ventas: { nombre_cliente: ['nombre_cliente_factura'], uuid_fiscal: ['uuid_cfdi'] },
  venta_detalle: {
    nombre: ['nombre_linea'],
    sku_linea: ['sku'],
    talla: ['talla_variante'],
    color: ['color_variante'],
    costo_unitario: ['costo_variante'],
  },
  compra_detalle: { nombre: ['nombre_producto'] },
  movimientos_inventario: { costo_unitario: ['costo'] },
  abonos: { monto: ['importe', 'cantidad'] },
  movimientos_deuda: { nota: ['concepto'] },
  etiquetas_cable_eventos: { id_etiqueta: ['id_etiqueta_cable'] },
  crm_evidencias: { imagen_url: ['accessUrl'] },
  flota_hoja_fotos: { imagen_url: ['accessUrl'] },
  flota_hoja_fallos: { registrado_en: ['actualizado_en'] },
}

/** When a record was made is told by its UUID: only where that isn't so, its date is a column. */
const FECHA_EN_UUID: readonly string[] = ['notas_despacho', 'encargos_mostrador', 'entregas_reparto']
const MISMO_MOMENTO = 60_000
const nacida = (tabla: string, id: string): Date | undefined =>
  FECHA_EN_UUID.includes(tabla) ? nacimientoDe(id) : undefined

/** Days of the calendar. With a time of their own they would begin the evening before. */
const DIAS: Readonly<Record<string, readonly string[]>> = {
  movimientos_cascos: ['fecha_limite'],
  encargos_mostrador: ['fecha_promesa'],
  licencias: ['fecha_compra', 'fecha_activacion', 'fecha_vencimiento'],
  garantias_composturas: ['fecha_envio', 'fecha_aprox_entrega', 'fecha_entrega_real'],
  flota_asignaciones_dia: ['fecha'],
  flota_hojas_dia: ['fecha'],
  movimientos_deuda: ['fecha_pago'],
}
const SIN_HORA = /^(\d{4}-\d\d-\d\d)[T ]00:00(:00(\.0+)?)?(Z|[+-]00:?00)?$/
/** The day that a text tells, whether it comes with a time or not. */
const diaDeNube = (valor: unknown): string => leerTexto(valor).trim().replace(SIN_HORA, '$1')

/** What a table's rows need beyond other names. They get and give the changed columns, and only what follows from them. */
interface Forma {
  ir?(campos: Campos, id: string): Campos
  venir?(campos: Campos, id: string): Campos
}

const sin = (campos: Campos, ...columnas: string[]): Campos =>
  Object.fromEntries(Object.entries(campos).filter(([columna]) => !columnas.includes(columna)))

/** Creditors have a column of their own; it can't name suppliers and customers. */
const deuda: Forma = {
  ir: campos =>
    campos.tipo_titular === 'ACREEDOR' && 'id_titular' in campos
      ? { ...sin(campos, 'id_titular'), id_acreedor: campos.id_titular }
      : campos,
  venir: campos =>
    vacio(campos.id_acreedor)
      ? sin(campos, 'id_acreedor')
      : { tipo_titular: 'ACREEDOR', ...sin(campos, 'id_acreedor'), id_titular: campos.id_acreedor },
}

/** The deposit of an old part is no goods that were sold. */
const lineaVendida: Forma = {
  ir: campos => (uuidONulo(campos.casco_de) ? { ...campos, es_deposito_casco: true } : campos),
  // Whoever doesn't say of which part still tells that it was a deposit.
  venir: (campos, id) =>
    leerBandera(campos.es_deposito_casco) && vacio(campos.casco_de)
      ? { ...campos, casco_de: campos.id_producto ?? id }
      : campos,
}

/** Whoever reads whole returns finds in each of our rows one of a single article. */
const devolucion: Forma = {
  ir(campos) {
    const { id_producto, nombre = '', sku = '', costo_unitario, series = '' } = campos
    const fecha = 'fecha_devolucion' in campos && { fecha: campos.fecha_devolucion }
    const [cantidad, costo] = [leerRealFlexible(campos.cantidad), leerRealFlexible(costo_unitario) ?? 0]
    if (!uuidONulo(id_producto) || cantidad === undefined) return { ...campos, ...fecha }
    const costo_total = redondear2(cantidad * costo)
    const linea = { id_producto, nombre, sku, cantidad, costo_unitario: costo, costo_total, series }
    return { ...campos, ...fecha, lineas: [linea], total_piezas: cantidad, total_costo: costo_total }
  },
  venir(campos) {
    const suyos = sin(campos, 'lineas', 'detalle', 'total_piezas', 'total_costo', 'fecha')
    const fecha = campos.fecha_devolucion ?? campos.fecha
    return fecha === undefined ? suyos : { ...suyos, fecha_devolucion: fecha }
  },
}

/** The answers of a sheet, as whoever has no entry beside it keeps them, and how ours begin. */
const FICHAS = {
  ficha_levantamiento: 'camaras',
  ficha_camaras: 'camaras',
  ficha_computo: 'computo',
  ficha_software: 'software',
  ficha_cotizacion: 'cotizacion',
} as const
/** Nothing where it isn't ours to keep: the password of a customer's device stays where it was typed. */
const RESPUESTAS: Readonly<Record<string, string | undefined>> = {
  alimentacionPoE: 'alimentacion_poe',
  rubroCotizado: 'rubro',
  contrasenaEquipo: undefined,
}
const conGuiones = (nombre: string) => nombre.replace(/[A-Z]/g, letra => `_${letra.toLowerCase()}`)

const hoja: Forma = {
  venir(campos) {
    const respuestas = Object.entries(FICHAS).flatMap(([ficha, inicio]) => {
      const escrita = campos[ficha]
      const leidas = leerObjeto(typeof escrita === 'string' ? leerJson(escrita) : escrita)
      // One that was saved quotes, unless it says that it doesn't.
      const cotiza = ficha === 'ficha_cotizacion' && leidas.idFicha && vacio(leidas.incluyeCotizacion)
      const suyas = cotiza ? { ...leidas, incluyeCotizacion: 'S' } : leidas
      return Object.entries(suyas).flatMap(([nombre, valor]) => {
        const nuestro = nombre in RESPUESTAS ? RESPUESTAS[nombre] : conGuiones(nombre)
        const dicho = typeof valor === 'boolean' ? (valor ? 'S' : 'N') : valor
        return nuestro && !vacio(valor) ? [[`${inicio}_${nuestro}`, dicho]] : []
      })
    })
    return { ...Object.fromEntries(respuestas), ...sin(campos, ...Object.keys(FICHAS)) }
  },
}

/** Whoever shows the picture fetches it where the row says; here its id says enough, wherever the business lies by then. */
const conImagen = (deUrl: (imagen: string) => string) => (campos: Campos) => {
  const imagen = leerTexto(campos.imagen_url)
  return imagen ? { ...campos, imagen_url: deUrl(imagen) } : campos
}
const foto: Forma = {
  ir: conImagen(conDireccion),
  venir: conImagen(url => idImagenDeUrl(url) ?? url),
}

const FORMAS: Readonly<Record<string, Forma>> = {
  crm_evidencias: foto,
  flota_hoja_fotos: foto,
  crm_servicios: hoja,
  movimientos_deuda: deuda,
  venta_detalle: lineaVendida,
  devoluciones_proveedor: devolucion,
}

const deTabla = <T>(tablas: Readonly<Record<string, T>>, tabla: string): T | undefined =>
  Object.hasOwn(tablas, tabla) ? tablas[tabla] : undefined

/** The row as the cloud's table has it: of a change only what follows from the columns that changed. */
export function alIr(fila: CambioFila): CambioFila {
  const { tabla, id } = fila
  const campos = { ...fila.campos }
  for (const [nuestro, [suyo]] of Object.entries(deTabla(SE_LLAMAN, tabla) ?? {}))
    if (nuestro in campos) {
      campos[suyo!] = campos[nuestro]
      delete campos[nuestro]
    }
  const nacio = nacida(tabla, id)
  if (nacio && Math.abs(Date.parse(leerTexto(campos.fecha)) - nacio.getTime()) < MISMO_MOMENTO)
    delete campos.fecha
  return { ...fila, campos: deTabla(FORMAS, tabla)?.ir?.(campos, id) ?? campos }
}

/** The articles of a return that came as one row. A row that names its article is one of them already. */
function lineasDeDevolucion({ campos }: CambioFila): Campos[] {
  if (!vacio(campos.id_producto)) return []
  const lista = campos.lineas ?? campos.detalle
  return leerObjetos(typeof lista === 'string' ? leerJson(lista) : lista)
}

/** The first article keeps the row's own UUID, and the others get one that follows from it: they are the same at every till. */
function repartirDevolucion(fila: CambioFila): CambioFila[] {
  const { tabla, id, campos } = fila
  const lineas = lineasDeDevolucion(fila)
  if (!lineas.length) return [fila]
  return lineas.map((linea, i) => {
    const cantidad = leerRealFlexible(linea.cantidad) ?? 0
    const costoTotal = leerRealFlexible(linea.costo_total)
    return {
      tabla,
      id: i ? uuidDerivado('linea_devolucion', id, `${i}`) : id,
      campos: {
        ...campos,
        id_devolucion: id,
        id_producto: linea.id_producto,
        nombre: linea.nombre ?? '',
        sku: linea.sku ?? linea.sku_linea ?? '',
        cantidad,
        costo_unitario: leerRealFlexible(linea.costo_unitario) ?? (costoTotal ?? 0) / (cantidad || 1),
        series: Array.isArray(linea.series) ? linea.series.join(', ') : (linea.series ?? ''),
      },
    }
  })
}

/** Lists that a sheet may bring along, and whose rows they are. */
const EN_HOJA = { evidencias: 'crm_evidencias', materiales: 'crm_materiales' }

/** Photos and materials that came within their sheet: what is known of them already holds. */
function repartirHoja({ campos, ...fila }: CambioFila): CambioFila[] {
  const suyas = Object.entries(EN_HOJA).flatMap(([lista, tabla]) => {
    const escrita = campos[lista]
    return leerObjetos(typeof escrita === 'string' ? leerJson(escrita) : escrita).flatMap(
      ({ id, ...resto }) => {
        const uuid = uuidONulo(id)
        return uuid
          ? { tabla, id: uuid, campos: { ...resto, id_servicio: fila.id }, nueva: true as const }
          : []
      },
    )
  })
  return [{ ...fila, campos: sin(campos, ...Object.keys(EN_HOJA)) }, ...suyas]
}

const SE_REPARTEN: Readonly<Record<string, (fila: CambioFila) => CambioFila[]>> = {
  devoluciones_proveedor: repartirDevolucion,
  crm_servicios: repartirHoja,
}

/** A row of the cloud as this program has it: mostly one, but a whole return is one for each article. */
export function alVenir(fila: CambioFila): readonly CambioFila[] {
  const filas = deTabla(SE_REPARTEN, fila.tabla)?.(fila) ?? [fila]
  return filas.map(una => {
    const { tabla } = una
    const campos = { ...una.campos }
    for (const [nuestro, suyos] of Object.entries(deTabla(SE_LLAMAN, tabla) ?? {})) {
      const suyo = [...suyos, nuestro].find(columna => !vacio(campos[columna]))
      if (suyo) campos[nuestro] = campos[suyo]
      for (const columna of suyos) {
        if (columna in campos) campos[nuestro] ??= campos[columna]
        delete campos[columna]
      }
    }
    for (const [nuestro, suyos] of Object.entries(deTabla(TAMBIEN, tabla) ?? {}))
      if (vacio(campos[nuestro])) {
        const suyo = suyos.find(columna => !vacio(campos[columna]))
        if (suyo) campos[nuestro] = campos[suyo]
      }
    for (const columna of deTabla(DIAS, tabla) ?? [])
      if (typeof campos[columna] === 'string') campos[columna] = diaDeNube(campos[columna])
    const nacio = nacida(tabla, una.id)
    if (nacio && vacio(campos.fecha)) campos.fecha = isoUtc(nacio)
    return { ...una, campos: deTabla(FORMAS, tabla)?.venir?.(campos, una.id) ?? campos }
  })
}
