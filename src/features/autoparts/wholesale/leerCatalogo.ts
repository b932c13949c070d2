/*
 * Reads a catalogue of parts into rows for the product import and adds warnings about its prices.
 * The header row is first adjusted so that some column is the part number; then each row is
 * cleaned, matched against the shop's parts, checked for codes that belong to another product, and
 * split into product data, defaults for a new product and data for the part's sheet. A row that
 * can't be used throws FilaInvalida and ends up among the errors without stopping the others.
 * Articles and part sheets must be loaded before, since the lookups don't wait for them.
 */
import { type Articulo, LARGO_NOMBRE } from '#business/article/Articulo'
import { juntarGrupos } from '#business/article/normalizarCodigo'
import { componerUbicacion } from '#business/article/ubicacion'
import { precioSinIva } from '#business/price/precioConIva'
import type { FilaProducto } from '#features/catalogue/import/puertas'
import { buscar } from '#registry'
import {
  type ColumnasElegidas,
  cifraImportada,
  codigoDeCelda,
  FilaInvalida,
  hojasPlantilla,
  type LecturaImportacion,
  leerConPlantilla,
  lugarEncabezados,
  normalizarEncabezado,
  sinParticulas,
  sinRepetir,
  textoCeldaImportada,
} from '#ui/files/importacion'
import type { FilasTabla } from '#ui/files/tabla'
import { contar } from '#ui/lists/NombreRegistros'
import { claveSatSugerida } from '../familiasSat'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { hallarConDuda, hallarPieza } from './hallarPieza'

/**
 * The keys are the column names used throughout the reader, and the template is built from the
 * same table, so a renamed column changes both. Here "precio" is what the customer pays, whereas
 * cruzarLista takes the same heading for the shop's cost.
 */
const COLUMNAS = {
  numero_parte: {
    etiqueta: 'Número de parte',
    otros: ['no_parte', 'num_parte', 'numero_de_parte', 'no_de_parte', 'parte', 'codigo', 'clave'],
    ayuda: 'Obligatorio. El número del fabricante de la pieza.',
    ejemplo: 'GP-1593',
  },
  nombre: {
    etiqueta: 'Nombre',
    otros: ['descripcion', 'producto', 'articulo'],
    elPrimero: true,
    ayuda: 'Cómo se llama la pieza. Vacío en una nueva = "Refacción" y su número.',
    ejemplo: 'Balata delantera Versa',
  },
  marca_pieza: {
    etiqueta: 'Marca',
    otros: ['marca', 'fabricante'],
    ayuda: 'Quién la fabrica.',
    ejemplo: 'WAGNER',
  },
  oem_principal: { etiqueta: 'OEM', otros: ['oem'], ayuda: 'Número de la armadora.', ejemplo: 'D1060-1HA0A' },
  costo: {
    etiqueta: 'Costo',
    otros: [
      'costo_nuevo',
      'precio_lista_proveedor',
      'precio_distribuidor',
      'precio_compra',
      'costo_unitario',
    ],
    ayuda: 'Lo que te cuesta, sin IVA.',
    ejemplo: 420,
  },
  precio: {
    etiqueta: 'Precio de venta',
    otros: ['nuevo_precio', 'precio_nuevo', 'precio_publico', 'precio_venta', 'pvp'],
    ayuda: 'Lo que paga el cliente, con IVA. Vacío en una nueva = costo más 35 %.',
    ejemplo: 680,
  },
  precio_mecanico: {
    etiqueta: 'Precio mecánico',
    otros: ['mecanico'],
    ayuda: 'Opcional. Con IVA.',
    ejemplo: '',
  },
  precio_taller: { etiqueta: 'Precio taller', otros: ['taller'], ayuda: 'Opcional. Con IVA.', ejemplo: '' },
  ubicacion_pasillo: {
    etiqueta: 'Pasillo',
    otros: ['pasillo'],
    ayuda: 'Dónde está en tu almacén.',
    ejemplo: 'A',
  },
  ubicacion_anaquel: { etiqueta: 'Anaquel', otros: ['anaquel'], ayuda: '', ejemplo: '03' },
  ubicacion_nivel: { etiqueta: 'Nivel', otros: ['nivel'], ayuda: '', ejemplo: 'B' },
  ubicacion_gaveta: { etiqueta: 'Gaveta', otros: ['gaveta'], ayuda: '', ejemplo: '12' },
  equivalentes: {
    etiqueta: 'Equivalentes',
    otros: ['equivalente', 'equivalencias', 'equivalencia', 'intercambios', 'intercambio'],
    ayuda: 'Números con que otros venden la misma pieza, separados por | o comas',
    ejemplo: '8806-D1593|FMSI-D1593',
  },
  codigo_linea: {
    etiqueta: 'Línea del fabricante',
    otros: ['line_code', 'linea', 'linecode'],
    ayuda: 'Opcional. Prefijo del fabricante, de 4 a 13 letras o números.',
    ejemplo: '',
  },
  sku: { etiqueta: 'SKU', otros: ['clave_interna'], ayuda: 'Opcional. Tu propia clave.', ejemplo: '' },
  codigo_barras: {
    etiqueta: 'Código de barras',
    otros: ['codigo_de_barras', 'ean', 'upc'],
    ayuda: 'Opcional.',
    ejemplo: '',
  },
} as const
type Columna = keyof typeof COLUMNAS

export const HOJAS_CATALOGO = hojasPlantilla({
  hoja: 'Refacciones',
  donde: 'Productos > Mayoristas y catálogo masivo',
  uno: 'pieza',
  columnas: COLUMNAS,
  notas: [
    'Una pieza que ya tienes se reconoce por su número de parte y su marca; si no, por SKU o código de barras.',
    'El costo de lo que compras por rollo o por caja no cambia aquí, sino en «Actualizar lista mayorista / XML».',
    'El nombre de una pieza que ya tienes se queda como está.',
    'Lo que dejes vacío se queda como estaba. El orden de las columnas no importa.',
  ],
})

/**
 * Applied to a cost without VAT, giving a price without VAT: 100 becomes 135, which the customer
 * sees as 156.60 at 16 percent.
 */
const MARGEN_USUAL = 1.35
/**
 * A price below the cost plus a tenth counts as "almost the cost"; both are compared without VAT.
 */
const CASI_COSTO = 1.1

/** What a catalogue of parts tells beside the product. What it leaves empty it says nothing about. */
export interface PiezaDeLista {
  /**
   * Upper case, but with its dashes and spaces as the list writes them; comparisons use a
   * compacted form.
   */
  readonly numeroParte: string
  /**
   * Empty where the list names no maker.
   */
  readonly marcaPieza: string
  readonly oemPrincipal: string
  /** Nobody can tell whether its cost is that of the roll or of a metre: it stays as it is. */
  readonly porEmpaque: boolean
  /** What the list calls it. */
  readonly enLista: string
  /** Stored as the list price is. */
  readonly precioMecanico?: number
  readonly precioTaller?: number
  /**
   * Line codes carry the maker's prefix in marca; interchange numbers leave it empty, as the list
   * doesn't say whose they are.
   */
  readonly codigos: readonly { readonly tipo: string; readonly marca: string; readonly codigo: string }[]
}
export type FilaCatalogo = FilaProducto & { readonly pieza: PiezaDeLista }

/**
 * "GP-1593", "gp 1593" and "GP1593" all become "GP1593". A text made only of signs becomes empty,
 * which callers use as the test for "no code".
 */
const compacto = (texto: string) => texto.toUpperCase().replace(/[^0-9A-Z]/g, '')

/** Where nothing is called a part number, the first of its other names stands for it, also the shop's "sku". */
function conNumero(tabla: FilasTabla): FilasTabla {
  const nombres: readonly string[] = ['numero_parte', ...COLUMNAS.numero_parte.otros]
  // The header row may stand below a title, so it is searched for with both sets of names.
  const inicio = lugarEncabezados(tabla, [...nombres, ...OTROS_NUMEROS])
  const encabezados = tabla[inicio]
  const normales = encabezados?.map(uno => sinParticulas(normalizarEncabezado(uno))) ?? []
  // The order of OTROS_NUMEROS decides, not that of the columns: with both "modelo" and "sku"
  // present, "sku" is taken.
  const otro = OTROS_NUMEROS.find(uno => normales.includes(uno))
  // A column that already bears a real part number name wins, and "sku" then keeps its own meaning
  // as the shop's key.
  if (!encabezados || !otro || normales.some(uno => nombres.includes(uno))) return tabla
  // Only the heading changes, in a copy: the caller's table stays as it was, and the column
  // positions in the owner's choices still fit.
  return tabla.with(inicio, encabezados.with(normales.indexOf(otro), 'numero_parte'))
}

/** What else people call a part number. */
export const OTROS_NUMEROS = ['sku', 'n_parte', 'numero', 'referencia', 'modelo', 'item']

/** Scanned at the till, a code means one product. */
function exigirPropio(codigo: string, articulo: Articulo | undefined) {
  // With no matched product, whoever holds the code counts as another owner. An empty code belongs
  // to nobody.
  const [dueno] = codigo
    ? buscar('ListaArticulos')
        .conCodigo(codigo)
        .filter(otro => otro !== articulo)
    : []
  if (dueno) throw new FilaInvalida(`${codigo} ya es el código de «${dueno.nombre}»`)
}

const ELIGE = 'Si es lo que te cobra el proveedor, elige «Costo» en «Columnas del archivo».'

/** What a supplier calls "Precio" is the shop's cost: taken for its own price, everything would be sold for nothing. */
function avisosDePrecio(filas: readonly FilaCatalogo[]): string[] {
  // Rows without a price can't lower one, so they take no part in either warning.
  const conPrecio = filas.filter(({ datos }) => datos.precioVenta)
  if (!conPrecio.length) return []
  const alCosto = conPrecio.flatMap(({ datos, pieza: { numeroParte, marcaPieza, enLista } }) => {
    const precioVenta = datos.precioVenta ?? 0
    const codigos = [datos.codigoBarras, datos.sku].flatMap(codigo => codigo || [])
    const suyo = hallarPieza({ numeroParte, marcaPieza, codigos, nombre: enLista })
    // The cost in the list counts before the stored one. For a part bought in packages the row
    // holds no cost, so the stored one is used.
    const costo = datos.precioCompra ?? suyo?.precioCompra ?? 0
    // Only a price that would also fall is reported. With a cost of 80 and a price of 100, a
    // listed 88 is 75.86 without VAT: less than 100 and less than 80 × 1.1 = 88. A new part has no
    // earlier price and is passed over.
    return suyo && precioVenta < suyo.precioVenta && precioVenta < costo * CASI_COSTO ? suyo.nombre : []
  })
  if (alCosto.length)
    return [
      `${contar(alCosto.length, ['precio bajaría', 'precios bajarían'])} casi al costo, como «${alCosto[0]}». ${ELIGE}`,
    ]
  // A single priced row that also brings a cost shows that the file tells the two apart, so
  // nothing is said.
  return conPrecio.some(({ datos }) => datos.precioCompra)
    ? []
    : [`El archivo no trae costos: su precio se toma como el que paga tu cliente. ${ELIGE}`]
}

/** By what else the same part is known: other makers' numbers, and the maker's own with the prefix of its line. */
function otrosCodigos(numeroParte: string, codigoLinea: string, equivalentes: string) {
  const linea = compacto(codigoLinea)
  // Line "8806" and number "GP-1593" give "8806GP1593". A prefix outside 4 to 13 characters gives
  // an empty code, which the filter below drops together with blanks between separators.
  const deFabricante = linea.length >= 4 && linea.length <= 13 ? linea + compacto(numeroParte) : ''
  return [
    ...equivalentes
      .split(/[|,;\n]/)
      .map(codigo => ({ tipo: 'intercambio', marca: '', codigo: codigo.trim().toUpperCase() })),
    { tipo: 'fabricante', marca: linea, codigo: deFabricante },
  ].filter(({ codigo }) => compacto(codigo))
}

/** A shop's or maker's catalogue of parts, its columns in any order. */
export async function leerCatalogo(
  tabla: FilasTabla,
  elegidas?: ColumnasElegidas,
): Promise<LecturaImportacion<FilaCatalogo>> {
  // Made anew for each reading, so repeats are looked for within one file and not across imports.
  const unico = sinRepetir()
  const lectura = await leerConPlantilla<Columna, FilaCatalogo>(conNumero(tabla), {
    columnas: COLUMNAS,
    requerida: 'numero_parte',
    faltaRequerida:
      'Ninguna columna se llama numero_parte, no_parte, codigo o sku. Elige cuál es en «Columnas del archivo».',
    elegidas,
    leerFila: (celda, fila) => {
      const texto = (columna: Columna, maximo = 80) => textoCeldaImportada(celda(columna), maximo)
      const numeroParte = codigoDeCelda(texto('numero_parte')).toUpperCase()
      // Checked in compacted form, so a cell with nothing but a dash is refused, too.
      if (!compacto(numeroParte)) throw new FilaInvalida('Falta el número de parte')
      const marcaPieza = texto('marca_pieza').toUpperCase()
      // The maker is part of the key: GP-1593 of WAGNER and of FRITEC are two parts, while
      // "gp1593" and "GP-1593" of WAGNER are one given twice.
      unico(`${compacto(numeroParte)} ${marcaPieza}`, fila, numeroParte)
      const importe = (columna: Columna) => cifraImportada(celda(columna), COLUMNAS[columna].etiqueta)
      // Takes VAT off what a customer pays, so 232 is kept as 200. An empty cell passes through
      // untouched and is left out later.
      const pagado = (columna: Columna) => {
        const valor = importe(columna)
        return valor && precioSinIva(valor)
      }
      // The cost is taken as written, since the column is meant to be without VAT; only prices are
      // converted.
      const [costo, precio] = [importe('costo'), pagado('precio')]
      const ubicacion = componerUbicacion({
        P: texto('ubicacion_pasillo'),
        A: texto('ubicacion_anaquel'),
        N: texto('ubicacion_nivel'),
        G: texto('ubicacion_gaveta'),
      })
      const codigo = (columna: Columna) => codigoDeCelda(texto(columna, 64)).toUpperCase()
      // Barcodes are often printed in groups: "7 501055 300013" becomes "7501055300013".
      const codigos = [juntarGrupos(codigo('codigo_barras')), codigo('sku')]
      const [codigoBarras, sku] = codigos
      const enLista = texto('nombre', LARGO_NOMBRE)
      const hallada = hallarConDuda({ numeroParte, marcaPieza, codigos, nombre: enLista })
      // A match by the shop's key alone needs the name to decide. Without one the row is refused,
      // as it could either overwrite the wrong product or create a second one.
      if (hallada?.dudosa && !enLista)
        throw new FilaInvalida(
          `${numeroParte} es también la clave de «${hallada.articulo.nombre}»: sin su nombre no se sabe si es la misma pieza`,
        )
      // A doubtful match that does have a name is treated as a new part, so the shop's product
      // keeps its cost and price.
      const suyo = hallada?.dudosa ? undefined : hallada?.articulo
      const { factor_conversion = 1 } = (suyo && obtenerRefacciones().fichaDe(suyo)) ?? {}
      // A part with a conversion factor of 100 may be listed at 9000 a roll or 90 a metre, so its
      // cost is withheld. Without a cost in the row there is nothing to withhold.
      const porEmpaque = Boolean(costo) && factor_conversion !== 1
      const datos = {
        // Nobody finds his parts again under the names that a wholesaler gives them.
        nombre: suyo ? '' : enLista,
        sku,
        codigoBarras,
        precioVenta: precio,
        precioCompra: porEmpaque ? undefined : costo,
        ubicacion,
      }
      // Runs after the match, because a product may keep its own codes. The word in front of the
      // key keeps codes apart from the part numbers held in the same register.
      for (const codigo of codigos) {
        exigirPropio(codigo, suyo)
        unico(codigo && `código ${codigo}`, fila, codigo)
      }
      // Empty and zero values are dropped from datos, so they can't wipe what the shop has stored.
      // What a new product lacks comes from alta instead: its name, a price worked out from the
      // cost, and a tax key suggested by the list's name.
      return {
        datos: Object.fromEntries(Object.entries(datos).filter(([, valor]) => valor)),
        alta: {
          nombre: `Refacción ${numeroParte}`,
          precioVenta: Number(((costo ?? 0) * MARGEN_USUAL).toFixed(6)),
          claveProdServ: claveSatSugerida(enLista),
        },
        pieza: {
          numeroParte,
          marcaPieza,
          porEmpaque,
          enLista,
          oemPrincipal: texto('oem_principal').toUpperCase(),
          precioMecanico: pagado('precio_mecanico'),
          precioTaller: pagado('precio_taller'),
          codigos: otrosCodigos(numeroParte, texto('codigo_linea'), texto('equivalentes', 2000)),
        },
      }
    },
  })
  // Added after the whole file is read, since they count over all good rows.
  return { ...lectura, avisos: [...(lectura.avisos ?? []), ...avisosDePrecio(lectura.filas)] }
}
