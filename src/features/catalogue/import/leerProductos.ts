import { LARGO_NOMBRE } from '#business/article/Articulo'
import { juntarGrupos, normalizarCodigo } from '#business/article/normalizarCodigo'
import { detalleVariante } from '#business/article/VarianteProducto'
import type { TasaIva } from '#business/price/precioConIva'
import { precioSinIva } from '#business/price/precioConIva'
import { sinHuecos } from '#data/database/valores'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import {
  type ColumnasElegidas,
  cifraImportada,
  codigoDeCelda,
  conJunto,
  type ErrorFila,
  FilaInvalida,
  hojasPlantilla,
  type LecturaImportacion,
  leerConPlantilla,
  lugarEncabezados,
  normalizarEncabezado,
  type Plantilla,
  sinRepetir,
  textoCeldaImportada,
} from '#ui/files/importacion'
import type { FilasTabla } from '#ui/files/tabla'
import { leerDinero } from '#ui/text/formato'
import { leerDia } from '#ui/text/leerDia'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { CambiosArticulo } from '../partesArticulo'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import {
  conTallasDeSusCodigos,
  type FilaConTalla,
  juntarTallas,
  nombresDe,
  type TallaImportada,
} from './tallasImportadas'

/** Each column, the other names that people give it, what to write into it, and an example. */
const COLUMNAS = {
  nombre: {
    etiqueta: 'Nombre',
    otros: [
      'descripcion',
      'producto',
      'articulo',
      'nombre_articulo',
      'nombre_del_producto',
      'nombre_producto',
      'descripcion_del_producto',
      'descripcion_del_articulo',
      'descripcion_articulo',
      'desc',
    ],
    elPrimero: true,
    ayuda: `Obligatorio. Nombre del artículo (máx. ${LARGO_NOMBRE} caracteres).`,
    ejemplo: 'TEST_Galleta surtida',
  },
  codigo_barras: {
    etiqueta: 'Código de barras',
    otros: [
      'codigobarras',
      'cod_barras',
      'codigo_barra',
      'barras',
      'ean',
      'upc',
      'codigo',
      'codigo_del_producto',
      'codigo_producto',
      'cod',
    ],
    ayuda: 'Opcional. Escríbelo como texto para no perder ceros.',
    ejemplo: '7501001112223',
  },
  sku: {
    etiqueta: 'SKU',
    otros: ['clave', 'clave_interna', 'codigo_interno', 'codigo', 'numero_parte', 'num_parte', 'no_parte'],
    ayuda: 'Opcional. Tu propia clave.',
    ejemplo: 'TEST_GAL01',
  },
  unidad: {
    etiqueta: 'Unidad',
    otros: ['unidad_medida', 'unidad_de_medida', 'um', 'u_m', 'u_medida', 'unid'],
    ayuda:
      'pza, kg, g, l, m, ml, cm, m2, m3, par, jgo, cto, millar, ton, bulto, rollo, tramo, caja, cubeta o gal. Vacío = pza.',
    ejemplo: 'pza',
  },
  precio_venta: {
    etiqueta: 'Precio de venta',
    otros: [
      // Beside the one that it had.
      'nuevo_precio',
      'precio_nuevo',
      'precio_con_iva',
      'precio_venta_con_iva',
      'precio_venta_c_iva',
      'precio_publico',
      'precio_al_publico',
      'pvp',
      'pventa',
      'p_venta',
      'p_publico',
      'p_publico_c_iva',
      'precio_publico_c_iva',
      'precio_c_iva',
      'precio',
      'precio_1',
      'precio_unitario',
    ],
    ayuda: 'Precio al público, con IVA: lo que paga el cliente.',
    ejemplo: 15.5,
  },
  precio_compra: {
    etiqueta: 'Costo',
    otros: [
      'costo_sin_iva',
      'costo_unitario',
      'precio_costo',
      'precio_de_compra',
      'p_costo',
      'pcosto',
      'p_compra',
      'ultimo_costo',
    ],
    ayuda: 'Costo sin IVA.',
    ejemplo: 10,
  },
  precio_mayoreo: {
    etiqueta: 'Precio de mayoreo',
    otros: ['mayoreo', 'pmayoreo', 'p_mayoreo'],
    ayuda: 'Opcional. Precio por volumen, con IVA. Si lo llenas, también cantidad_min_mayoreo.',
    ejemplo: 12,
  },
  cantidad_min_mayoreo: {
    etiqueta: 'Mayoreo desde',
    otros: ['cantidad_mayoreo', 'min_mayoreo', 'cantidad_minima_mayoreo'],
    ayuda: 'Opcional. Desde cuántas piezas se aplica el mayoreo.',
    ejemplo: 10,
  },
  existencia: {
    etiqueta: 'Existencia',
    otros: [
      'existencias',
      'stock',
      'inventario',
      'exist',
      'stock_actual',
      'existencia_actual',
      'inventario_actual',
      'cantidad',
    ],
    nadaEsDato: true,
    ayuda: 'Lo que tienes ahora. Entera si la unidad es pza.',
    ejemplo: 12,
  },
  tasa_iva: {
    etiqueta: 'IVA',
    otros: ['iva'],
    nadaEsDato: true,
    ayuda: '16, 8, 0 o exento. Vacío = 16.',
    ejemplo: '16',
  },
  departamento: {
    etiqueta: 'Departamento',
    otros: ['depto', 'categoria', 'familia', 'grupo', 'linea'],
    ayuda: 'Opcional. Se crea si no existe.',
    ejemplo: 'Abarrotes',
  },
  proveedor: {
    etiqueta: 'Proveedor',
    otros: ['proveedor_preferido', 'nombre_proveedor', 'supplier'],
    ayuda: 'Opcional. Se crea si no existe.',
    ejemplo: 'Proveedor 1',
  },
  stock_minimo: {
    etiqueta: 'Stock mínimo',
    otros: ['minimo', 'inv_minimo', 'inventario_minimo', 'existencia_minima', 'stock_min'],
    ayuda: 'Existencia mínima para avisar.',
    ejemplo: 2,
  },
  clave_prod_serv: {
    etiqueta: 'Clave SAT',
    otros: ['clave_sat', 'claveprodserv'],
    ayuda: 'Opcional. Clave SAT del producto (8 dígitos).',
    ejemplo: '50121500',
  },
  clave_unidad: {
    etiqueta: 'Unidad SAT',
    otros: ['clave_unidad_sat'],
    ayuda: 'Clave SAT de unidad (H87 = pieza, KGM = kilo). Vacío = la de su unidad.',
    ejemplo: 'H87',
  },
  talla: {
    etiqueta: 'Talla',
    otros: ['tallas', 'size', 'numero_de_calzado'],
    ayuda: 'Opcional. Una fila por talla y color, todas con el mismo nombre: entran como un solo artículo.',
    ejemplo: '',
  },
  color: { etiqueta: 'Color', otros: ['colores'], ayuda: 'Opcional. Como la talla.', ejemplo: '' },
  caducidad: {
    etiqueta: 'Caducidad',
    otros: ['caduca', 'fecha_caducidad', 'fecha_de_caducidad', 'vence', 'vencimiento', 'fecha_vencimiento'],
    ayuda: 'Opcional. Último día de lo que tienes: 15/03/2027. Así te avisa antes de que se eche a perder.',
    ejemplo: '',
  },
  url_imagen: {
    etiqueta: 'Foto',
    otros: ['imagen_url', 'url_foto', 'foto_url', 'imagen', 'foto', 'url_de_la_imagen'],
    ayuda: 'Opcional. Enlace http o https a la foto del artículo.',
    ejemplo: '',
  },
} as const

type Columna = keyof typeof COLUMNAS

export const HOJAS_PLANTILLA = hojasPlantilla({
  hoja: 'Productos',
  uno: 'artículo',
  columnas: COLUMNAS,
  notas: [
    'Cómo se reconoce un producto que ya existe',
    'Por código de barras o, si no hay, por SKU. Los existentes se actualizan; los demás se crean.',
    'Lo que dejes vacío se queda como estaba.',
    'No uses fórmulas en las celdas que empiezan con = + - o @: pega solo el valor.',
    'También se aceptan nombres como descripción, producto, precio, costo, stock, categoría, imagen o foto.',
  ],
})

/** What a row says of a product. What it leaves empty it says nothing about. */
export interface FilaProducto {
  readonly datos: CambiosArticulo & { readonly nombre?: string }
  /** What a new one gets where the row says nothing of it. */
  readonly alta?: CambiosArticulo & { readonly nombre: string }
  readonly existencia?: number
  /** The last day of what there is. */
  readonly caducaEn?: Date
  readonly departamento?: string
  readonly proveedor?: string
  /** One product in several sizes and colours; `existencia` is that of all. */
  readonly tallas?: readonly TallaImportada[]
  /** It is the product of that name, whose code it isn't. */
  readonly porNombre?: boolean
}

/** Units as people write them, each with that of a product. */
const UNIDADES: readonly (readonly [nombres: RegExp, unidad: string])[] = [
  [/^(pza?s?|pzs?|piezas?|unidad(es)?)$/, 'PIEZA'],
  [/^(kgs?|kilos?|kilogramos?)$/, 'KG'],
  [/^(g|grs?|gramos?)$/, 'G'],
  [/^(l|lts?|litros?)$/, 'LITRO'],
  [/^(m|mts?|metros?)$/, 'METRO'],
]

/** Others by which people sell; they stay as they are written, one of them. */
const OTRAS_UNIDADES = new Set(
  `
  ml cm mm m2 m3 par jgo juego cto ciento millar ton tonelada bulto rollo tramo caja cubeta gal galon paquete paq bolsa botella
  lata bote frasco saco costal garrafon docena sobre barra hoja pliego tubo tira charola garrafa manojo kit servicio sv serv hora hr
  `
    .trim()
    .split(/\s+/),
)

/** What stands there may belong to another column: then the product would be sold in fractions. */
function leerUnidad(celda: string, deOtroPrograma: boolean): string | undefined {
  const texto = sinAcentos(celda).replace(/\.$/, '')
  const deClave = UNIDAD_DE_CLAVE[celda.toUpperCase()]
  const [, unidad = deClave] = UNIDADES.find(([nombres]) => nombres.test(texto)) ?? []
  const otra = [texto, texto.replace(/s$/, ''), texto.replace(/es$/, '')].find(una => OTRAS_UNIDADES.has(una))
  if (!unidad && !otra && !deOtroPrograma)
    throw new FilaInvalida(`«${celda}» no es una unidad (usa pza, kg, l, m, caja…)`)
  return unidad ?? otra?.toUpperCase()
}

/** What an invoice calls the units of what is weighed or measured. */
const UNIDAD_DE_CLAVE: Readonly<Record<string, string>> = {
  H87: 'PIEZA',
  KGM: 'KG',
  GRM: 'G',
  LTR: 'LITRO',
  MTR: 'METRO',
}

function leerTasa(celda: string): TasaIva {
  const texto = celda.toLowerCase().replace('%', '').trim()
  const valor = leerDinero(texto)
  if (valor === 16 || valor === 0.16) return '16'
  if (valor === 8 || valor === 0.08) return '8'
  if (valor === 0) return '0'
  if (texto === 'exento') return 'exento'
  throw new FilaInvalida('IVA no válido (usa 16, 8, 0 o exento)')
}

/** This machine and its neighbours aren't asked for pictures because a file says so. */
const VECINOS =
  /^(localhost|\[.*|.*\.(local|internal|localhost)|(0|10|127|169\.254|192\.168|172\.(1[6-9]|2\d|3[01])|100\.(6[4-9]|[7-9]\d|1[01]\d|12[0-7]))\..*)$/

function leerImagen(celda: string | undefined): string | undefined {
  if (!celda) return undefined
  const { protocol, hostname, username } = URL.canParse(celda) ? new URL(celda) : new URL('about:blank')
  if (!/^https?:$/.test(protocol) || username)
    throw new FilaInvalida('La URL de la imagen no es válida (usa http o https)')
  if (VECINOS.test(hostname)) throw new FilaInvalida('Esa URL de imagen no está permitida')
  return celda
}

/** What other programs write where a product has none: "- Sin Departamento -". */
const SIN_LUGAR = /^\W*sin (departamento|categoria|proveedor)\W*$/

/** What a spreadsheet shows of a long code, "7.50E+12": most of its digits are gone. */
const CODIGO_ACORTADO = /^\d([.,]\d+)?E\+\d+$/

/** Exports of other programs: they have no quantity from which the wholesale price holds, and sell pieces in parts. */
function origen(encabezados: ReadonlySet<string>): string | undefined {
  const hay = (...nombres: string[]) => nombres.flatMap(conJunto).some(nombre => encabezados.has(nombre))
  if (hay('nombre')) return undefined
  if (hay('articulo', 'nombre_articulo') && hay('precio_publico', 'precio_1', 'pventa')) return 'SICAR'
  const deEleventa =
    hay('descripcion') &&
    hay('codigo', 'codigo_de_barras', 'clave') &&
    hay('precio', 'precio_venta', 'p_venta')
  return deEleventa ? 'Eleventa' : undefined
}

const SIN_NOMBRE =
  'Ninguna columna se llama nombre, descripción o producto. Elige cuál es en «Columnas del archivo».'

/** How the file was understood, beside its name. */
function nombreFormato(
  programa: string | undefined,
  encabezados: ReadonlySet<string>,
  { errores }: Pick<LecturaImportacion<unknown>, 'errores'>,
): string | undefined {
  if (errores[0]?.mensaje === SIN_NOMBRE) return 'Formato no reconocido'
  if (programa) return `${programa} (convertido)`
  const dePlantilla = ['precio_venta', 'codigo_barras'].some(nombre => encabezados.has(nombre))
  return encabezados.has('nombre') && dePlantilla ? 'Plantilla Tiendora' : undefined
}

/** Scanned at the till, a code means one thing. */
function exigirSinKit(codigo: string | undefined) {
  const [kit] = codigo ? obtenerListaKits().por('sku', codigo) : []
  if (kit) throw new FilaInvalida(`${codigo} es el código del kit «${kit.nombreKit}»`)
}

/** What a file lacks, or has in vain, so that its products would come in otherwise than meant. */
function avisosDeColumnas({
  columnas,
  columnasSinUso,
}: Pick<LecturaImportacion<unknown>, 'columnas' | 'columnasSinUso'>): string[] {
  const leidos = new Set(columnas?.map(({ campo }) => campo))
  return [
    !leidos.has('precio_venta') &&
      'Ninguna columna dice el precio de venta: lo nuevo entraría en $0.00. Si alguna lo trae, elígela en «Columnas del archivo».',
    !leidos.has('precio_compra') &&
      columnasSinUso.some(columna => /cost/i.test(columna)) &&
      'Ninguna columna se tomó como costo: sin él no se sabe cuánto ganas. Elígela en «Columnas del archivo».',
    leidos.has('precio_mayoreo') &&
      !leidos.has('cantidad_min_mayoreo') &&
      'El precio de mayoreo no entra: ninguna columna dice desde cuántas piezas vale.',
    (leidos.has('talla') || leidos.has('color')) &&
      !moduloEnUso('variantes') &&
      'Cada talla y color entra como un artículo. Para llevarlas juntas, activa «Tallas y colores» en los módulos del negocio.',
  ].filter(aviso => aviso !== false)
}

type TextoDeColumna = (columna: Columna, maximo: number) => string | undefined

/** What people call the barcode may be the shop's own code. Where that stands beside it, it is what its labels have. */
function leerCodigos(texto: TextoDeColumna) {
  const codigo = juntarGrupos(texto('codigo_barras', 64)?.toUpperCase() ?? '') || undefined
  const clave = texto('sku', 64)?.toUpperCase()
  if ([codigo, clave].some(uno => uno && CODIGO_ACORTADO.test(uno)))
    throw new FilaInvalida('Excel acortó el código: da a la columna formato de número, sin decimales')
  const esBarras = !codigo || clave !== undefined || /^[0-9A-Z\-.]{4,64}$/.test(codigo)
  const codigoBarras = esBarras ? codigo : undefined
  const sku = clave ?? (esBarras ? undefined : codigo)
  exigirSinKit(codigoBarras)
  exigirSinKit(sku)
  return { codigoBarras, sku }
}

function leerMayoreo(numero: (columna: Columna) => number | undefined, venta: number | undefined) {
  const [mayoreo, desde] = [numero('precio_mayoreo'), numero('cantidad_min_mayoreo')]
  if (Boolean(mayoreo) !== Boolean(desde))
    throw new FilaInvalida('El precio de mayoreo va con su cantidad mínima')
  if (mayoreo && venta && mayoreo > venta)
    throw new FilaInvalida('El precio de mayoreo es mayor que el de venta')
  return {
    precioMayoreo: mayoreo ? precioSinIva(mayoreo) : undefined,
    cantidadMinMayoreo: desde || undefined,
  }
}

function leerCaducidad(celda: string | undefined): Date | undefined {
  const dia = celda ? leerDia(celda) : undefined
  if (celda && !dia) throw new FilaInvalida(`Caducidad: «${celda}» no es un día (usa 15/03/2027)`)
  return dia
}

const CODIGO_REPETIDO = 'Código de barras repetido en el archivo'

/** Reads one row after the other; `deOtroPrograma` sells pieces in parts. */
function lectorDeFilas(deOtroPrograma: boolean) {
  /** Whichever column a code is in: scanned, it means one product. */
  const unico = sinRepetir()
  /** Of each product that comes in sizes its first row: the others may have the same code. */
  const primeras = new Map<string, number>()
  const conTallas = moduloEnUso('variantes')
  /** Rows that tell a name and nothing else, with their numbers. */
  const sueltas = new Map<unknown, number>()
  /** Those of one size or colour, with their numbers. */
  const deTallas = new Map<FilaConTalla, number>()
  /** All that the list tells of, also in rows that can't be used. */
  const dichos = new Set<string>()
  const leerFila: Plantilla<Columna, FilaConTalla>['leerFila'] = (celda, fila, hay) => {
    const numero = (columna: Columna) =>
      cifraImportada(celda(columna), COLUMNAS[columna].etiqueta, {
        // More was sold than anybody had entered: the other program counted on, and so does this one.
        conNegativos: columna === 'existencia',
      })
    const texto = (columna: Columna, maximo: number) =>
      textoCeldaImportada(celda(columna), maximo, { deOtroPrograma }) || undefined
    const lugar = (columna: Columna, maximo: number) =>
      SIN_LUGAR.test(sinAcentos(celda(columna))) ? undefined : texto(columna, maximo)
    const codigo = (columna: Columna, maximo: number) =>
      codigoDeCelda(texto(columna, maximo) ?? '') || undefined
    const nombre = texto('nombre', LARGO_NOMBRE)
    if (!nombre) throw new FilaInvalida('Falta el nombre')
    const { codigoBarras, sku } = leerCodigos(codigo)
    const escrita = texto('unidad', 20)
    // "Tipo de venta": by weight or by length, which of them nobody says.
    const aGranel = deOtroPrograma && /^(a )?granel$/i.test(escrita ?? '')
    const unidad = aGranel ? undefined : escrita
    const [venta, compra] = [numero('precio_venta'), numero('precio_compra')]
    const mayoreo = hay('cantidad_min_mayoreo') ? leerMayoreo(numero, venta) : {}
    const existencia = numero('existencia')
    const enPartes = aGranel || (existencia !== undefined && !Number.isInteger(existencia))
    const claveUnidad = texto('clave_unidad', 8)?.toUpperCase()
    const unidadMedida = unidad ? leerUnidad(unidad, deOtroPrograma) : UNIDAD_DE_CLAVE[claveUnidad ?? '']
    // Without such a column nobody said that it is sold by the piece.
    if (enPartes && !deOtroPrograma && hay('unidad') && (unidadMedida ?? 'PIEZA') === 'PIEZA')
      throw new FilaInvalida('La existencia debe ser entera si la unidad es pza')
    const tasa = texto('tasa_iva', 8)
    // As a number it has lost the zero that it begins with: "1010101" is the key of what has no other.
    const claveProdServ = codigo('clave_prod_serv', 12)?.replace(/^\d{7}$/, '0$&')
    if (claveProdServ && !/^\d{8}$/.test(claveProdServ))
      throw new FilaInvalida('La clave SAT debe tener 8 dígitos')
    const caducaEn = leerCaducidad(texto('caducidad', 40))
    const [talla, color] = [texto('talla', 40), texto('color', 40)]
    const titulo = normalizar(nombre)
    const detalle = normalizar(detalleVariante(talla, color))
    for (const uno of nombresDe({ datos: { nombre }, talla, color })) dichos.add(uno)
    if (conTallas && detalle && !primeras.has(titulo)) primeras.set(titulo, fila)
    const deProducto = detalle ? (primeras.get(titulo) ?? fila) : fila
    // Without a code its name tells which product is meant.
    if ((!codigoBarras && !sku) || detalle)
      unico(`nombre ${titulo} ${detalle}`.trim(), fila, 'Producto repetido en el archivo')
    unico(normalizarCodigo(codigoBarras ?? ''), deProducto, CODIGO_REPETIDO)
    unico(normalizarCodigo(sku ?? ''), deProducto, 'SKU repetido en el archivo')
    const datos = {
      nombre,
      codigoBarras,
      sku,
      unidadMedida,
      permiteDecimales: enPartes || (unidadMedida && unidadMedida !== 'PIEZA') ? true : undefined,
      precioVenta: venta === undefined ? undefined : precioSinIva(venta),
      precioCompra: compra,
      ...mayoreo,
      tasaIva: tasa && leerTasa(tasa),
      stockMinimo: numero('stock_minimo'),
      claveProdServ,
      claveUnidad,
      imagenUrl: leerImagen(texto('url_imagen', 2048)),
      perecedero: caducaEn ? true : undefined,
    }
    const leida = sinHuecos({
      datos: sinHuecos(datos) as FilaProducto['datos'],
      existencia,
      caducaEn,
      departamento: lugar('departamento', 80),
      proveedor: lugar('proveedor', 120),
      talla,
      color,
    })
    if (!codigoBarras && !sku && !venta && !compra && !existencia) sueltas.set(leida, fila)
    if (conTallas && detalle) deTallas.set(leida, fila)
    return leida
  }
  return { leerFila, sueltas, deTallas, dichos }
}

/** A code may be that of all sizes of a shirt; one that only some of them have would mean each of those. */
function tallasConUnCodigo(filas: ReadonlyMap<FilaConTalla, number>): Map<FilaConTalla, ErrorFila> {
  /** Of each shirt, the first row with each code. */
  const articulos = new Map<string, Map<string, number>>()
  const codigoDe = ({ datos }: FilaConTalla) => normalizarCodigo(datos.codigoBarras ?? '')
  const articuloDe = ({ datos }: FilaConTalla) => normalizar(datos.nombre ?? '')
  for (const [suya, fila] of filas) {
    const codigos = articulos.get(articuloDe(suya)) ?? new Map<string, number>()
    articulos.set(articuloDe(suya), codigos)
    if (!codigos.has(codigoDe(suya))) codigos.set(codigoDe(suya), fila)
  }
  const repetidas = new Map<FilaConTalla, ErrorFila>()
  for (const [suya, fila] of filas) {
    const codigos = articulos.get(articuloDe(suya))!
    const primera = codigos.get(codigoDe(suya))
    if (codigoDe(suya) && codigos.size > 1 && primera !== fila)
      repetidas.set(suya, { fila, mensaje: `${CODIGO_REPETIDO}: ya está en la fila ${primera}` })
  }
  return repetidas
}

/**
 * Where a list tells of two products, and has the code of one in the row of the other, its codes have slipped or change hands: each is
 * who it is called, or all would get the names and prices of their neighbours. A name that nobody here has is a new product then.
 */
function conNombreSeguro(filas: readonly FilaProducto[], dichos: ReadonlySet<string>): FilaProducto[] {
  const lista = buscar('ListaArticulos')
  const veces = new Map<string, number>()
  for (const { nombre } of lista.todos)
    veces.set(normalizar(nombre), (veces.get(normalizar(nombre)) ?? 0) + 1)
  /** Those that a row means by itself. */
  const aparte = new Set<string>()
  const leidas = filas.map(fila => {
    const { codigoBarras, sku, nombre = '' } = fila.datos
    const [deCodigo] = [codigoBarras, sku].flatMap(codigo => (codigo && lista.porCodigo(codigo)) || [])
    const suyo = deCodigo && normalizar(deCodigo.nombre)
    const titulo = normalizar(nombre)
    const esOtro = suyo !== undefined && suyo !== titulo && dichos.has(suyo)
    const porNombre = esOtro && veces.get(titulo) === 1
    if (porNombre || suyo === titulo || (!codigoBarras && !sku)) aparte.add(titulo)
    return { fila, porNombre, vecino: esOtro ? suyo : '' }
  })
  return leidas.map(({ fila, porNombre, vecino }) =>
    porNombre || aparte.has(vecino) ? { ...fila, porNombre: true } : fila,
  )
}

/** Reads the program's own template, and what other programs export. */
export async function leerFilasProductos(
  tabla: FilasTabla,
  elegidas?: ColumnasElegidas,
): Promise<LecturaImportacion<FilaProducto>> {
  const inicio = lugarEncabezados(tabla, ['nombre', ...COLUMNAS.nombre.otros])
  const encabezados = new Set((tabla[inicio] ?? []).map(normalizarEncabezado))
  const programa = origen(encabezados)
  const { leerFila, sueltas, deTallas, dichos } = lectorDeFilas(programa !== undefined)
  const { unidad } = COLUMNAS
  const lectura = await leerConPlantilla<Columna, FilaConTalla>(tabla, {
    columnas:
      programa === 'Eleventa'
        ? { ...COLUMNAS, unidad: { ...unidad, otros: [...unidad.otros, 'tipo_de_venta'] } }
        : COLUMNAS,
    requerida: 'nombre',
    faltaRequerida: SIN_NOMBRE,
    elegidas,
    leerFila,
  })
  // Sizes of what is there already belong to it.
  await Promise.all([
    buscar('ListaArticulos').carga,
    moduloEnUso('variantes') && obtenerListaVariantes().carga,
  ])
  // A list of names is one; a single one among prices is the small print.
  const sinLetraChica = sueltas.size * 2 < lectura.filas.length ? sueltas : new Map<unknown, number>()
  const repetidas = tallasConUnCodigo(deTallas)
  const enteras = lectura.filas.filter(fila => !sinLetraChica.has(fila) && !repetidas.has(fila))
  const filas = conNombreSeguro(juntarTallas(conTallasDeSusCodigos(enteras, dichos)), dichos)
  const errores = [
    ...lectura.errores,
    ...repetidas.values(),
    ...Array.from(sinLetraChica.values(), fila => ({
      fila,
      mensaje: 'Solo trae texto, sin código ni precio: no parece un artículo',
    })),
  ].sort((uno, otro) => uno.fila - otro.fila)
  const avisos = lectura.filas.length ? avisosDeColumnas(lectura) : []
  return { ...lectura, filas, errores, formato: nombreFormato(programa, encabezados, lectura), avisos }
}
