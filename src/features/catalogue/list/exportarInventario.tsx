/*
 * Builds the inventory report, either as the list shows it or as the whole catalogue on paper.
 * Both ways meet in pedirInventario, which works out the columns on offer, asks the user through
 * DialogoInventario and makes the report from the answer. The dialog reads its last choices from
 * the device's preferences and saves them only on acceptance. Cost is withheld from those who may
 * not see it, both as a column and as an order.
 */
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { seVeCosto } from '#business/article/visibilidad'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { type OpcionesReporteLista, reporteDeLista } from '#business/paper/reporteDeLista'
import { precioConIva } from '#business/price/precioConIva'
import { leerJson, leerLista, leerTexto } from '#data/database/valores'
import { sucursalParaOperar } from '#data/settings/sucursalParaOperar'
import { cargarClaves, nombreConClave } from '#features/autoparts/nombreConClave'
import { type FormaReporte, generarPdfYAbrir } from '#features/documents/puertas'
import { NOMBRES_AJUSTES } from '#features/settings/puertas'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'

/**
 * Taken from the report's own options, so a column here always has the shape that reporteDeLista
 * expects.
 */
type Columna = OpcionesReporteLista<Articulo>['columnas'][number]

/** By these names the import reads them back. */
const COLUMNAS: readonly Columna[] = [
  { clave: 'sku', etiqueta: 'SKU', ancho: 1.1 },
  { clave: 'codigoBarras', etiqueta: 'Código de barras', ancho: 1.4 },
  { clave: 'nombre', etiqueta: 'Nombre', ancho: 2.6 },
  { clave: 'nombreDepartamento', etiqueta: 'Departamento', ancho: 1.5 },
  { clave: 'precioCompra', etiqueta: 'Costo sin IVA', ancho: 1.1, formato: 'moneda' },
  {
    clave: 'precioVenta',
    etiqueta: 'Precio con IVA',
    ancho: 1.1,
    formato: 'moneda',
    // The heading promises the price with tax, so the stored one is converted here.
    valor: a => precioConIva(a.precioVenta),
  },
  { clave: 'tasaIva', etiqueta: 'IVA', ancho: 0.6 },
  { clave: 'stock', etiqueta: 'Existencia', ancho: 1.2, formato: 'cantidad' },
]

/**
 * By `clave`, what changes on paper. enPapelDe lays it over the column, so width and format stay
 * unless named here. A department that is missing or blank becomes "SIN DEPTO".
 */
const EN_PAPEL: Record<string, Partial<Columna>> = {
  nombre: { etiqueta: 'Descripción', valor: nombreConClave },
  nombreDepartamento: { valor: a => a.nombreDepartamento?.trim() || 'SIN DEPTO' },
  stock: { etiqueta: 'Stock' },
}

/**
 * Nobody reads a paper back: there columns are called as its orders are, a part is told from that of another maker, and what only
 * an import asks for is left out, as an empty column is.
 */
export const enPapelDe = (articulos: readonly Articulo[]): readonly Columna[] =>
  COLUMNAS.filter(
    ({ clave }) =>
      clave !== 'tasaIva' &&
      (clave !== 'codigoBarras' || articulos.some(({ codigoBarras }) => codigoBarras.trim())),
  ).map(columna => ({ ...columna, ...EN_PAPEL[columna.clave] }))

/** Only on paper, and where the shop wants pictures there. */
const FOTO: Columna = {
  clave: 'foto',
  etiqueta: 'Foto',
  ancho: 0.9,
  formato: 'foto',
  // The first image only; a product without images gives undefined.
  valor: a => imagenesArticulo(a)[0],
}

/** Those that nobody wanted the last time, on this device. */
const SIN_COLUMNAS = 'inventario.sin_columnas'

/**
 * With `numeric`, runs of digits compare as numbers, so A-9 comes before A-10.
 */
const comparar = new Intl.Collator('es', { numeric: true }).compare
/**
 * The keys are also what is saved as the chosen order: rename one, and whoever had saved it falls
 * back to the default.
 */
const ORDENES = {
  sku: { etiqueta: 'SKU', por: (a: Articulo) => a.sku },
  descripcion: { etiqueta: 'Descripción', por: (a: Articulo) => a.nombre },
  departamento: { etiqueta: 'Departamento', por: (a: Articulo) => a.nombreDepartamento },
  costo: { etiqueta: 'Costo', por: (a: Articulo) => a.precioCompra },
  precio: { etiqueta: 'Precio', por: (a: Articulo) => a.precioVenta },
  stock: { etiqueta: 'Stock', por: (a: Articulo) => a.stock },
}
/**
 * Derived from the table, so a new order there is accepted everywhere at once.
 */
type ColumnaOrden = keyof typeof ORDENES

interface OrdenInventario {
  readonly columna: ColumnaOrden
  readonly direccion: 'ascendente' | 'descendente'
}

/**
 * Without `as const` the values would widen to plain strings and no longer fit `direccion`.
 */
const DIRECCIONES = [
  { valor: 'ascendente', etiqueta: 'Ascendente' },
  { valor: 'descendente', etiqueta: 'Descendente' },
] as const

/**
 * Also what "Restablecer" returns to, and what stands in for a saved order that can't be used.
 */
const PREDETERMINADO: OrdenInventario = { columna: 'sku', direccion: 'ascendente' }
const CLAVE_COLUMNA = 'inventario.orden.columna'
const CLAVE_DIRECCION = 'inventario.orden.direccion'

/**
 * An unknown column discards the direction as well: "peso" with "descendente" gives SKU ascending,
 * while "stock" with an unknown direction gives stock ascending. Object.hasOwn, unlike `in`, also
 * refuses inherited names such as "toString".
 */
const ordenDe = (columna = '', direccion = ''): OrdenInventario =>
  Object.hasOwn(ORDENES, columna)
    ? {
        columna: columna as ColumnaOrden,
        direccion: direccion === 'descendente' ? 'descendente' : 'ascendente',
      }
    : PREDETERMINADO

function leerOrden(): OrdenInventario {
  const { preferencias } = plataforma()
  const orden = ordenDe(
    leerTexto(preferencias.leer(CLAVE_COLUMNA)),
    leerTexto(preferencias.leer(CLAVE_DIRECCION)),
  )
  // The preference may date from somebody who could see costs; sorting by them would show their
  // ranking even with the column left out.
  return orden.columna === 'costo' && !seVeCosto() ? PREDETERMINADO : orden
}

/** Those without a key or department come last, whichever way; among equals it goes by name. */
export function ordenarInventario(
  articulos: readonly Articulo[],
  { columna, direccion }: OrdenInventario,
): Articulo[] {
  // Applied to the comparison of values alone. The test for empty ones comes before it and the
  // names after it, so neither turns round when descending.
  const signo = direccion === 'ascendente' ? 1 : -1
  // The map makes a new array, so sorting leaves the caller's untouched. A missing value becomes
  // an empty string and goes last, but a stock of 0 is a value: descending, 5, 0 and -2 keep that
  // order.
  return articulos
    .map(articulo => ({ articulo, valor: ORDENES[columna].por(articulo) ?? '' }))
    .sort(
      ({ articulo: a, valor: x }, { articulo: b, valor: y }) =>
        Number(x === '') - Number(y === '') ||
        signo * (typeof x === 'number' ? x - Number(y) : comparar(x, String(y))) ||
        comparar(a.nombre, b.nombre),
    )
    .map(({ articulo }) => articulo)
}

/**
 * What the dialog gives back on acceptance. `orden` is always filled, but pedirInventario uses it
 * only when it had asked for one.
 */
interface Eleccion {
  readonly columnas: readonly Columna[]
  readonly orden: OrdenInventario
}

interface PropsColumnas {
  columnas: readonly Columna[]
  /** A list on the screen has its own. */
  conOrden: boolean
  /** There are photos, and the shop wants none on paper. */
  sinFotos: boolean
  /**
   * Called with nothing when the user leaves, which pedirInventario takes as no report.
   */
  cerrar: (elegido?: Eleccion) => void
}

function DialogoInventario({ columnas, conOrden, sinFotos, cerrar }: PropsColumnas) {
  const { preferencias } = plataforma()
  // Holds the columns switched off, not those chosen, so one never seen before starts switched on.
  // The function form reads the preferences only when the dialog opens.
  const [sin, setSin] = useState(() => new Set(leerLista(leerJson(preferencias.leer(SIN_COLUMNAS)))))
  const [orden, setOrden] = useState(leerOrden)
  // Filtering `columnas` keeps their fixed order, whatever the order in which they were switched.
  const elegidas = columnas.filter(({ clave }) => !sin.has(clave))
  const aceptar = () => {
    // The whole set is saved, including keys of columns not on offer this time. Turning the photo
    // off for paper thus survives an export as a table.
    void preferencias.guardar(SIN_COLUMNAS, JSON.stringify([...sin]))
    // Without a choice of order on screen, the saved one for the whole catalogue stays as it was.
    if (conOrden) {
      void preferencias.guardar(CLAVE_COLUMNA, orden.columna)
      void preferencias.guardar(CLAVE_DIRECCION, orden.direccion)
    }
    cerrar({ columnas: elegidas, orden })
  }
  const cambiado = esOtroOrden(orden, PREDETERMINADO)
  return (
    <MarcoDialogo
      titulo={conOrden ? 'Inventario en PDF' : 'Columnas del inventario'}
      subtitulo={
        conOrden
          ? 'Todo el catálogo, en el orden que elijas'
          : 'En el orden y con los filtros que tiene la lista'
      }
      ancho={400}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Continuar', alPresionar: aceptar, deshabilitada: elegidas.length === 0 }}
      otras={
        cambiado && conOrden ? [{ etiqueta: 'Restablecer', alPresionar: () => setOrden(PREDETERMINADO) }] : []
      }
    >
      {conOrden && (
        <Par>
          <Desplegable
            etiqueta="Ordenar por"
            valor={orden.columna}
            opciones={Object.entries(ORDENES)
              .filter(([clave]) => clave !== 'costo' || seVeCosto())
              .map(([clave, { etiqueta }]) => ({ valor: clave as ColumnaOrden, etiqueta }))}
            alCambiar={columna => setOrden({ ...orden, columna })}
          />
          <Desplegable
            etiqueta="Tipo de orden"
            valor={orden.direccion}
            opciones={DIRECCIONES}
            alCambiar={direccion => setOrden({ ...orden, direccion })}
          />
        </Par>
      )}
      {columnas.map(({ clave, etiqueta }) => (
        <Interruptor
          key={clave}
          etiqueta={etiqueta}
          valor={!sin.has(clave)}
          alCambiar={con =>
            setSin(antes => new Set(con ? [...antes].filter(c => c !== clave) : [...antes, clave]))
          }
        />
      ))}
      {sinFotos && (
        <p>Para incluir fotos, activa «{NOMBRES_AJUSTES.pdfConImagenesProductos}» en Configuración.</p>
      )}
      {elegidas.length === 0 && (
        <p role="alert">Selecciona al menos una columna{conOrden && ' para el PDF'}</p>
      )}
    </MarcoDialogo>
  )
}

/**
 * Compares the fields, since each change makes a new object: choosing SKU and ascending again by
 * hand counts as the default.
 */
const esOtroOrden = (a: OrdenInventario, b: OrdenInventario) =>
  a.columna !== b.columna || a.direccion !== b.direccion

/**
 * The columns default to the full set under the names that an import knows.
 */
export const reporteInventario = (articulos: readonly Articulo[], columnas = COLUMNAS): DocumentoReporte =>
  reporteDeLista(articulos, { titulo: 'Inventario', columnas })

async function pedirInventario(
  articulos: readonly Articulo[],
  { enPapel, conOrden }: { enPapel: boolean; conOrden: boolean },
): Promise<DocumentoReporte | undefined> {
  // Asked only for paper. If there are photos but the preference is off, the dialog says where to
  // turn it on.
  const hayFotos = enPapel && articulos.some(articulo => imagenesArticulo(articulo).length > 0)
  const conFoto = hayFotos && buscar('PreferenciasApp').pdfConImagenesProductos
  // Needed before the report is built, because nombreConClave is then called for each name without
  // waiting.
  await cargarClaves()
  // The photo, if any, goes first. Cost is taken out here, before the dialog, so a user without
  // the right isn't even offered it.
  const columnas = [
    ...(conFoto ? [FOTO] : []),
    ...(enPapel ? enPapelDe(articulos) : COLUMNAS).filter(
      ({ clave }) => clave !== 'precioCompra' || seVeCosto(),
    ),
  ]
  const elegido = await abrirDialogo<Eleccion>(cerrar => (
    <DialogoInventario
      columnas={columnas}
      conOrden={conOrden}
      sinFotos={hayFotos && !conFoto}
      cerrar={cerrar}
    />
  ))
  if (!elegido) return undefined
  // A list from the screen keeps the order it came in.
  const ordenados = conOrden ? ordenarInventario(articulos, elegido.orden) : articulos
  const reporte = reporteInventario(ordenados, elegido.columnas)
  if (!enPapel) return reporte
  // The stock is that of one branch.
  const lugar = buscarOpcional('ListaSucursales')?.lugarDe(sucursalParaOperar()?.idUuid)
  // The paper adds its own titles and headings over the plain report. Without a known branch only
  // the total stands there, and it counts all the products passed in.
  return {
    ...reporte,
    titulo: 'INVENTARIO',
    subtitulo: 'ARTÍCULOS',
    encabezados: [...(lugar ? [`Sucursal: ${lugar}`] : []), `Total de artículos: ${articulos.length}`],
  }
}

/** The catalogue as the list shows it, with the columns that the user wants; nothing when he leaves. */
export const inventarioDeLista = (articulos: readonly Articulo[], forma: FormaReporte) =>
  pedirInventario(articulos, { enPapel: forma === 'pdf', conOrden: false })

/** The whole catalogue on paper. */
export async function inventarioEnPdf(): Promise<void> {
  const lista = buscar('ListaArticulos')
  await lista.carga
  const reporte = await pedirInventario(lista.todos, { enPapel: true, conOrden: true })
  if (reporte) await generarPdfYAbrir(reporte)
}
