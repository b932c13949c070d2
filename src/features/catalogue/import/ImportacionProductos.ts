import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { seguirClaveUnidad, seVendePorKilo } from '#business/article/claveDeMedida'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { precioConIva } from '#business/price/precioConIva'
import { claveProveedor } from '#business/supplier/claveProveedor'
import { mismoMonto, redondear2, redondear3 } from '#data/database/valores'
import { compararImportado, DiarioImportacion } from '#data/records/DiarioImportacion'
import type { ParteOperacion } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { reemplazarRuta } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { Progreso } from '#ui/dialogs/Progreso'
import { contarHechos, type Importacion } from '#ui/files/importacion'
import { porPorciones } from '#ui/files/porPorciones'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCosto } from '#ui/text/formatearCosto'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { CambiosArticulo } from '../partesArticulo'
import { type ArticuloImportado, exigirEdicion, obtenerServicioArticulos } from '../ServicioArticulos'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { avisoDePrecios } from './avisoDePrecios'
import {
  departamentosDe,
  type LugarEnCatalogo,
  proveedoresDe,
  quitarSinUso,
} from './departamentosYProveedores'
import { type FilaProducto, HOJAS_PLANTILLA, leerFilasProductos } from './leerProductos'
import { type LoteImportado, partesDeLote, regresarLote } from './lotesImportados'
import { contadosDesde, huellaDe, usados } from './loUsadoDesde'
import { buscadorDeFilas, existenciaTras, type Reconocida, reconocer } from './reconocer'
import {
  cambiaCostoDeTalla,
  partesDeTallas,
  regresarTallas,
  sinCostoDeTallas,
  type TallaHecha,
  type TallaImportada,
} from './tallasImportadas'
import { esFotoDe, pedirFoto, traerFotos } from './traerFotos'

type Diario = CambiosArticulo & { readonly stock?: number; readonly aparte?: unknown }

/** What the rows of a list tell beside the products themselves, as the numbers of auto parts. */
interface DatosAparte<F> {
  /** For the operation that saves the product, and how it was before: as JSON, for `regresar`. */
  partes(
    articulo: Articulo,
    fila: F,
  ): { readonly partes: readonly ParteOperacion[]; readonly antes?: unknown }
  /** What has changed since stays as it is; `contado`: its stock was counted since. */
  regresar(articulo: Articulo, antes: unknown, contado: boolean): readonly ParteOperacion[]
}

type PaginaDeLista<F> = Pick<Importacion<F>, 'titulo' | 'ayuda' | 'plantilla' | 'leer' | 'sePega'>

/** One kind of list that brings products, or news of them; what it doesn't say of its page is that of products. */
export interface ListaDeProductos<F extends FilaProducto> extends Partial<PaginaDeLista<F>> {
  /** The last import of this kind can be taken back by itself: "productos". */
  readonly diario: string
  /** How the preview calls a row, beside the name of the product. */
  readonly nombre?: (fila: F, nombre: string) => string
  /** The product that a row means; without it that is told by its codes, or its name. */
  readonly hallar?: (fila: F) => Articulo | undefined
  readonly aparte?: DatosAparte<F>
}

const PRODUCTOS: PaginaDeLista<FilaProducto> = {
  titulo: 'Importar productos',
  ayuda:
    'Descarga la plantilla, llénala con tus productos y súbela. También sirve un CSV de Eleventa o SICAR. Primero ves una vista previa; nada se guarda hasta que importes.',
  plantilla: { nombreArchivo: 'plantilla_productos_tiendora', hojas: HOJAS_PLANTILLA },
  leer: async (tabla, elegidas) => {
    const lectura = await leerFilasProductos(tabla, elegidas)
    await Promise.all([buscar('ListaArticulos').carga, obtenerListaVariantes().carga])
    const reconocidas = await reconocer(lectura.filas, buscadorDeFilas())
    const conExistencia = lectura.filas.some(({ existencia }) => existencia != null)
    const avisos = [
      ...(conExistencia ? [avisoDeSucursal(), avisoDeExistencias(reconocidas)] : []),
      avisoDeCodigos(reconocidas),
      await avisoDePrecios(reconocidas),
    ].filter(Boolean)
    return { ...lectura, avisos: [...(lectura.avisos ?? []), ...avisos] }
  },
}

/** The same list brought in at two branches is on the shelves twice. */
function avisoDeSucursal(): string {
  const sucursales = buscarOpcional('ListaSucursales')?.sucursales ?? []
  if (sucursales.length < 2) return ''
  const aqui = idSucursalActual()
  const nombre = (sucursales.find(({ idUuid }) => idUuid === aqui) ?? sucursales[0]!).nombre
  return `La existencia del archivo se pone solo en «${nombre}», donde está este equipo. Si esa mercancía ya está contada en otra sucursal, quita la columna.`
}

/** Whoever brings new prices in the list that he took out this morning would bring back what was sold since. */
function avisoDeExistencias(reconocidas: readonly Reconocida<FilaProducto>[]): string {
  const cambian = reconocidas.flatMap(({ visto, fila }) => {
    const queda = visto && !visto.controlaSerie ? existenciaTras(fila, visto) : undefined
    return visto && queda !== undefined && redondear3(queda - visto.stock) ? { ...visto, queda } : []
  })
  const [primero] = cambian
  if (!primero) return ''
  const [hay, queda] = [primero.stock, primero.queda].map(formatearCantidad)
  return `Cambia la existencia de ${contar(cambian.length, ['artículo que ya tienes', 'artículos que ya tienes'])}, como ${primero.nombre}: ${hay} → ${queda}. Si solo traes precios, quita la columna de existencia, o lo vendido desde que sacaste la lista vuelve a contarse.`
}

function avisoDeCodigos(reconocidas: readonly Reconocida<FilaProducto>[]): string {
  const ajenos = reconocidas.flatMap(({ ajeno }) => ajeno ?? [])
  const [primero] = ajenos
  if (!primero) return ''
  const { quien, codigo, de } = primero
  return `${contar(ajenos.length, ['artículo no toma el código del archivo', 'artículos no toman el código del archivo'])}, como ${quien}: ${codigo} ya es de ${de.nombre}.`
}

/** Sizes and batches. */
const MERCANCIA: DatosAparte<FilaProducto> = {
  partes(articulo, fila) {
    const [tallas, lote] = [partesDeTallas(articulo, fila), partesDeLote(articulo, fila)]
    const antes = [...(tallas.antes ?? []), lote.antes ?? []].flat()
    return { partes: [...tallas.partes, ...lote.partes], antes: antes.length ? antes : undefined }
  },
  regresar(articulo, antes, contado) {
    const hechos = antes as readonly (TallaHecha | LoteImportado)[]
    const tallas = hechos.flatMap(hecho => ('lote' in hecho ? [] : hecho))
    const lotes = hechos.flatMap(hecho => ('lote' in hecho ? hecho : []))
    return [
      ...regresarTallas(articulo, tallas, contado),
      ...(contado ? [] : lotes.map(lote => regresarLote(articulo, lote))),
    ]
  },
}

/** Products out of a spreadsheet; those that are there already are known by their codes. */
export class ImportacionProductos<F extends FilaProducto = FilaProducto> implements Importacion<F> {
  readonly titulo: string
  readonly ayuda: string
  readonly plantilla: Importacion<F>['plantilla']
  readonly leer: Importacion<F>['leer']
  readonly sePega: boolean
  readonly #diario: DiarioImportacion<Diario>

  constructor(private readonly lista: ListaDeProductos<F> = { diario: 'productos', aparte: MERCANCIA }) {
    const { titulo, ayuda, plantilla, leer, sePega = false } = { ...PRODUCTOS, ...lista }
    this.titulo = titulo
    this.ayuda = ayuda
    this.plantilla = plantilla
    this.leer = leer as Importacion<F>['leer']
    this.sePega = sePega
    this.#diario = new DiarioImportacion(lista.diario)
    makeAutoObservable<this, 'lista'>(
      this,
      { titulo: false, ayuda: false, plantilla: false, leer: false, sePega: false, lista: false },
      { autoBind: true },
    )
    void this.#diario.revisar()
    // A file must not bring their codes.
    void obtenerListaKits().carga
  }

  get hayUltima(): boolean {
    return this.#diario.hayUltima
  }

  /** Finds the product that a row means. */
  private get hallar(): (fila: F) => Articulo | undefined {
    return this.lista.hallar ?? buscadorDeFilas()
  }

  describir(fila: F) {
    const { datos, caducaEn, departamento, tallas } = fila
    const visto = this.hallar(fila)
    const existencia = existenciaTras(fila, visto)
    const { nombre = visto?.nombre ?? '', ...otros } = { ...(!visto && fila.alta), ...datos }
    const { codigoBarras, sku, precioVenta, precioCompra, ubicacion } = otros
    // An old list would take the stock back to what it was then.
    const hay = existencia === undefined ? undefined : visto?.stock
    const cambia = hay !== undefined && hay !== existencia && `${formatearCantidad(hay)} → `
    const porSerie = cambia && visto?.controlaSerie
    const [antes, ahora] = [visto?.precioVenta, precioVenta].map(
      p => p != null && formatearDinero(precioConIva(p)),
    )
    const detalle = [
      fila.alta && (visto ? 'Ya lo tienes' : 'Nuevo'),
      codigoBarras,
      sku && `SKU ${sku}`,
      departamento,
      tallas && contarTallas(tallas),
      ahora && `${antes && antes !== ahora ? `${antes} → ` : ''}${ahora} c/IVA`,
      precioCompra != null &&
        `costo ${visto?.precioCompra && !mismoMonto(visto.precioCompra, precioCompra) ? `${formatearCosto(visto.precioCompra)} → ` : ''}${formatearCosto(precioCompra)} sin IVA`,
      existencia !== undefined &&
        (porSerie
          ? `stock ${formatearCantidad(hay!)}: no cambia, sus piezas entran y salen por número de serie`
          : `stock ${cambia || ''}${formatearCantidad(existencia)}`),
      ubicacion &&
        `ubicación ${visto?.ubicacion && visto.ubicacion !== ubicacion ? `${visto.ubicacion} → ` : ''}${ubicacion}`,
      caducaEn && `caduca ${fechaCorta(caducaEn)}`,
    ]
    return {
      titulo: this.lista.nombre?.(fila, nombre) ?? nombre,
      detalle: detalle.filter(Boolean).join(' · '),
    }
  }

  async importar(filas: readonly F[], progreso: Progreso) {
    // Before departments and suppliers are made for them.
    exigirEdicion()
    const diario = this.#diario
    const { aparte } = this.lista
    const lista = buscar('ListaArticulos')
    const proveedores = buscar('ListaProveedores')
    await Promise.all([
      lista.carga,
      obtenerListaTaxonomia().carga,
      proveedores.carga,
      obtenerListaVariantes().carga,
      obtenerLotes().carga,
    ])
    const reconocidas = await reconocer(filas, this.hallar)
    const sinCostos = await negadosLosCostos(reconocidas)

    const anotar = diario.empezar(filas)
    const departamentos = await departamentosDe(filas, anotar)
    const deProveedor = await proveedoresDe(filas, anotar)
    /** Of each product, how things stood that aren't the product's own. */
    const deAntes = new Map<string, unknown>()
    const cambioDe = (reconocida: Reconocida<F>): ArticuloImportado => {
      const { visto, fila, deltaStock } = reconocida
      return {
        // It may have changed since the file was looked over.
        visto: visto && (lista.porUuid(visto.idUuid) ?? visto),
        ademas:
          aparte &&
          (articulo => {
            const permitida = sinCostos && visto ? sinCostoDeTallas(fila, visto) : fila
            const { partes, antes } = aparte.partes(articulo, permitida)
            if (visto && antes !== undefined) deAntes.set(articulo.idUuid, antes)
            return partes
          }),
        datos: {
          ...datosDe(reconocida, departamentos.get(normalizar(fila.departamento ?? ''))),
          ...(sinCostos && cambiaCosto(reconocida) && { precioCompra: undefined }),
          ...deProveedor.get(claveProveedor(fila.proveedor ?? '')),
        },
        deltaStock,
      }
    }
    const hechas = await porPorciones(reconocidas, progreso, porcion => {
      const cambios = porcion.map(cambioDe)
      return obtenerServicioArticulos().importarArticulos(cambios, (tx, escritos) => {
        for (const [i, { idUuid, imagenUrl }] of escritos.entries())
          if (imagenUrl && cambios[i]!.datos.imagenUrl && imagenUrl !== cambios[i]!.visto?.imagenUrl)
            pedirFoto(tx, idUuid, imagenUrl)
        const hecho = compararImportado<Articulo, Diario>(
          cambios.map(({ visto, datos }) => ({ visto, datos: { ...datos, stock: 0 } })),
          escritos.map((articulo, i) => ({
            ...articulo,
            stock: articulo.stock + (cambios[i]!.deltaStock ?? 0),
          })),
        )
        const cambiados = new Map(hecho.cambiados.map(uno => [uno.id, uno]))
        for (const { idUuid: id } of escritos) {
          const { antes, despues = {} } = cambiados.get(id) ?? {}
          if (deAntes.has(id))
            cambiados.set(id, { id, antes: { ...antes, aparte: deAntes.get(id) }, despues })
        }
        const nuevos = new Set(hecho.creados)
        const huellas = Object.fromEntries(
          escritos.flatMap(uno => (nuevos.has(uno.idUuid) ? [[uno.idUuid, huellaDe(uno)]] : [])),
        )
        anotar(tx, { ...hecho, huellas, cambiados: [...cambiados.values()] })
      })
    }).finally(() => diario.revisar())
    void traerFotos()
    return contarHechos(reconocidas.slice(0, hechas), uuid => diario.haCambiado(uuid))
  }

  async contarUltima(): Promise<string> {
    const partes = await this.#diario.leerUltima()
    const cambiados = partes.reduce((suma, parte) => suma + parte.cambiados.length, 0)
    let [seVan, seQuedan] = [0, 0]
    for (const parte of partes) {
      const enUso = await usados(parte)
      seQuedan += enUso.size
      seVan += parte.creados.filter(uuid => !enUso.has(uuid) && buscar('ListaArticulos').porUuid(uuid)).length
    }
    return [
      seVan > 0 && `${contar(seVan, ['producto se elimina', 'productos se eliminan'])} en todas las cajas.`,
      cambiados > 0 && `${contar(cambiados, ['vuelve', 'vuelven'])} a como estaba antes.`,
      seQuedan > 0 &&
        `${contar(seQuedan, ['se queda', 'se quedan'])}, porque ya se vendió, recibió, contó o cambió.`,
    ]
      .filter(Boolean)
      .join(' ')
  }

  /** What was sold, received, counted or changed by hand since stays as it is. */
  deshacerUltima(progreso: Progreso): Promise<number> {
    const lista = buscar('ListaArticulos')
    return this.#diario.deshacer(async parte => {
      const { creados, cambiados, cuando, olvidar } = parte
      const contados = await contadosDesde(
        cuando,
        cambiados.map(({ id }) => id),
      )
      let regresan = 0
      const cambios = cambiados.flatMap(({ id, antes: todo, despues }): ArticuloImportado[] => {
        const { aparte, ...antes } = todo
        const visto = lista.porUuid(id)
        if (!visto) return []
        const intactos = Object.entries(antes).filter(([campo]) => sigueIgual(visto, campo, despues))
        const { stock, ...datos } = Object.fromEntries(intactos) as Diario
        const contado = contados.has(id)
        const ademas = () =>
          aparte === undefined ? [] : (this.lista.aparte?.regresar(visto, aparte, contado) ?? [])
        const deltaStock = contado ? 0 : (antes.stock ?? 0) - (despues.stock ?? 0)
        if (Object.keys(datos).length || deltaStock || aparte !== undefined) regresan++
        return [{ visto, datos: { ...datos, nombre: datos.nombre ?? visto.nombre }, deltaStock, ademas }]
      })
      const enUso = await usados(parte)
      const sobran = creados.flatMap(uuid => (enUso.has(uuid) ? [] : (lista.porUuid(uuid) ?? [])))
      await obtenerServicioArticulos().importarArticulos(cambios, olvidar, sobran)
      await quitarSinUso(creados)
      return regresan + sobran.length
    }, progreso)
  }

  alTerminar() {
    void reemplazarRuta('/listar-articulos')
  }
}

/**
 * What only looks different stays as it is kept: a price that the customer pays already, as one typed without VAT isn't
 * in whole cents with it, the cost of a screw, of which a list has only the cents, a code that the file has without the zero it begins with, and a photo that is here by now.
 */
function loMismo(visto: Articulo, datos: CambiosArticulo) {
  const precios = (['precioVenta', 'precioMayoreo'] as const).filter(
    precio => precioConIva(visto[precio] ?? 0) === precioConIva(datos[precio] ?? 0),
  )
  const codigos = (['codigoBarras', 'sku'] as const).filter(campo => {
    const [suyo, nuevo] = [visto[campo], datos[campo] ?? '']
    return suyo.length >= nuevo.length && normalizarCodigo(suyo) === normalizarCodigo(nuevo)
  })
  const foto = datos.imagenUrl && esFotoDe(visto, datos.imagenUrl) ? ['imagenUrl'] : []
  const costo = redondear2(visto.precioCompra) === datos.precioCompra ? ['precioCompra'] : []
  return Object.fromEntries([...precios, ...costo, ...codigos, ...foto].map(campo => [campo, undefined]))
}

/** Whether a field is still as the import has left it. */
const sigueIgual = (visto: Articulo, campo: string, despues: Diario): boolean =>
  (visto[campo as keyof Articulo] ?? null) === despues[campo as keyof Diario] ||
  (campo === 'imagenUrl' && Boolean(despues.imagenUrl) && esFotoDe(visto, despues.imagenUrl!))

/**
 * What is sold by the kilo from now on is weighed, and an invoice calls it so; whoever decided otherwise for one that was so already
 * knew why.
 */
const porSuUnidad = ({ unidadMedida, claveUnidad }: CambiosArticulo, visto?: Articulo) =>
  unidadMedida &&
  unidadMedida !== visto?.unidadMedida && {
    usaBascula: seVendePorKilo(unidadMedida),
    claveUnidad: claveUnidad ?? seguirClaveUnidad(visto?.claveUnidad ?? '', { unidadMedida }),
  }

const cambiaCosto = ({ visto, fila, datos: { precioCompra } }: Reconocida<FilaProducto>) =>
  visto !== undefined &&
  ((precioCompra != null && !mismoMonto(precioCompra, visto.precioCompra)) || cambiaCostoDeTalla(visto, fila))

/** Whether the costs stay as they were, because their owner doesn't agree. */
async function negadosLosCostos(reconocidas: readonly Reconocida<FilaProducto>[]): Promise<boolean> {
  const conCosto = reconocidas.filter(cambiaCosto).length
  if (!conCosto) return false
  const lineas = [`Importar ${conCosto} cambios de costo`]
  if (await pedirPermiso('acc.inventario.cambio_costo', { lineas })) return false
  mostrarAviso('Costos', 'Sin autorización del dueño los costos se quedan como estaban.')
  return true
}

/** All that a product gets from its rows, but for its supplier. */
const datosDe = ({ visto, fila, datos }: Reconocida<FilaProducto>, lugar?: LugarEnCatalogo) => ({
  nombre: visto?.nombre ?? '',
  ...(!visto && fila.alta),
  ...datos,
  ...(visto && loMismo(visto, datos)),
  ...porSuUnidad(datos, visto),
  ...lugar,
  // Its category belongs to the department from which it goes.
  ...(visto &&
    lugar &&
    lugar.idDepartamento !== visto.idDepartamento && {
      idCategoriaArticulo: null,
      nombreCategoriaArticulo: null,
    }),
})

const contarTallas = (tallas: readonly TallaImportada[]) =>
  `En ${tallas.length}: ${tallas.map(({ talla, color }) => `${talla} ${color}`.trim()).join(', ')}`
