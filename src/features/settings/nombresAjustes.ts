/*
 * Translates a setting's column and stored value into the words that the user knows from the
 * settings pages. Names come from one table, put together on loading from the module titles, the
 * bank account fields and NOMBRES_AJUSTES; values go through a converter where their column has
 * one. Both lookups give undefined for a column they don't know, which leaves the fallback to the
 * caller.
 */
import { leerTexto } from '#data/database/valores'
import { paletaPorClave } from '#data/settings/PaletaDocumento'
import { catalogoModulos } from '#nav/access/modulos'
import { DIAS_SEMANA } from '#ui/text/diasSemana'

const DE_CUENTA = { banco: 'Banco', titular: 'Titular', clabe: 'CLABE', cuenta: 'Cuenta', rfc: 'RFC' }

/**
 * Builds one column for each account field: 'fiscal' turns clabe into clabe_fiscal, named "CLABE
 * (cuenta bancaria fiscal)".
 */
const deCuenta = (tipo: 'normal' | 'fiscal') =>
  Object.fromEntries(
    Object.entries(DE_CUENTA).map(([dato, nombre]) => [
      `${dato}_${tipo}`,
      `${nombre} (cuenta bancaria ${tipo})`,
    ]),
  )

/** What the settings of the shop are called where they are changed, by the columns in which all tills share them. */
export const NOMBRES_AJUSTES = {
  permitir_stock_negativo: 'Permitir vender sin existencia (stock negativo)',
  permitir_precio_menor_catalogo: 'Permitir vender bajo el precio del producto',
  pdfConImagenesProductos: 'Generar PDF con imágenes de producto',
  pdfTema: 'Tema de color',
  modoCorteCaja: 'Modo de corte',
  corteSemanaDesde: 'Semana del corte, desde',
  corteSemanaHasta: 'Semana del corte, hasta',
  corteDiaMes: 'Día del mes',
  pieFacturaCotizacion: 'Línea factura',
  pieAdvertenciaCotizacion: 'Línea advertencia (roja)',
  pieValidezCotizacion: 'Línea azul 1',
  pieAnticipoCotizacion: 'Línea azul 2',
  pieEntregaCotizacion: 'Línea azul 3',
  pieLineasAzules: 'Líneas azules',
  anticipo_min_encargo_pct: 'Anticipo mínimo de un encargo (%)',
  dias_vigencia_encargo: 'Vigencia de un encargo (días)',
  dias_devolucion_casco: 'Días para traer un casco',
  devolucion_electrica_rol: 'Devolución de partes eléctricas',
  leyenda_partes_electricas: 'Leyenda de partes eléctricas',
  nombre_comercial: 'Nombre del negocio',
  telefono: 'Teléfono',
  correo: 'Email',
  direccion: 'Dirección',
  sitio_web: 'Sitio web',
  tipo_negocio: 'Giro',
} as const

/**
 * On a duplicate key the later spread wins, so NOMBRES_AJUSTES overrides a module's title.
 */
const TODOS: Readonly<Record<string, string>> = {
  ...Object.fromEntries(catalogoModulos.map(({ clave, titulo }) => [clave, titulo])),
  ...deCuenta('normal'),
  ...deCuenta('fiscal'),
  ...NOMBRES_AJUSTES,
}

/**
 * The own-property check keeps a column such as "constructor" from finding what objects inherit.
 */
export const nombreDeAjuste = (columna: string): string | undefined =>
  Object.hasOwn(TODOS, columna) ? TODOS[columna] : undefined

/**
 * Stored days count from 1: 1 or "1" reads index 0, 7 reads index 6. A 0, null or text that is no
 * number finds no entry and gives undefined.
 */
const dia = (valor: unknown) => DIAS_SEMANA[Number(valor) - 1]

const VALORES: Readonly<Record<string, (valor: unknown) => string | undefined>> = {
  corteSemanaDesde: dia,
  corteSemanaHasta: dia,
  // Without a stored theme the answer is the automatic one; a stored key that no palette matches
  // gives undefined instead of passing for automatic.
  pdfTema: valor =>
    paletaPorClave(valor)?.nombre ?? (leerTexto(valor) ? undefined : 'Automático (según giro)'),
}

/** A value as its page shows it, where that isn't what is stored. */
export const valorDeAjuste = (columna: string, valor: unknown): string | undefined =>
  Object.hasOwn(VALORES, columna) ? VALORES[columna]!(valor) : undefined
