/*
 * Finds kits and templates, lets the cashier choose one and puts it into the sale. A kit becomes
 * one line with its parts inside; a template becomes separate articles, added one after another.
 * Both wait until the catalogue is read, resolve their articles by number and hand the result to
 * the shared `LineasVenta`, which does the adding. Questions to the cashier come before a kit is
 * added, so turning back leaves the sale as it was. The target tab is settled before the first
 * wait.
 */
import { leerArticuloJson } from '#business/article/Articulo'
import type { Kit } from '#business/article/Kit'
import type { PrecargaVenta } from '#business/article/PrecargaVenta'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { nombreConVariante } from '#business/article/VarianteProducto'
import type { ComponenteKit, LineaDocumento } from '#business/document/LineaDocumento'
import { precioConIva } from '#business/price/precioConIva'
import { conFicha, obtenerListaFichasKit } from '#features/catalogue/ListaFichasKit'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { elegirVariante } from '#features/catalogue/puertas'
import { IndiceBusqueda } from '#features/catalogue/search/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisos, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import type { PestanaVenta } from '../PestanaVenta'
import { cargarCondiciones } from './acomodarLineas'
import { lineaDeKit, lineasDePrecarga } from './conjuntos'
import type { LineasVenta } from './LineasVenta'
import { conCantidad } from './lineas'

/**
 * Handed to `lineaDeKit` and `lineasDePrecarga` as their way into the catalogue. It asks the
 * registry at the time of the call.
 */
const articulo = (numero: number) => buscar('ListaArticulos').porNumero(numero)
const conOmitidos = (omitidos: number) => (omitidos > 0 ? ` (${omitidos} omitido(s))` : '')
const avisar = (titulo: string, mensaje: string) => mostrarAviso(titulo, mensaje, { segundos: 2 })

const vigentes = <T extends { oculto: boolean }>(registros: readonly T[]): readonly T[] =>
  registros.filter(({ oculto }) => !oculto)

/**
 * Gives the article if a size or colour has to be asked for, and undefined for parts without
 * article number, without variants or with that module off. It reads the variants as they are
 * loaded now, hence the wait for `partesLeidas` before it in `aplicarKit`.
 */
const tallasDe = ({ idArticulo }: ComponenteKit) => {
  const suyo = idArticulo === undefined || !moduloEnUso('variantes') ? undefined : articulo(idArticulo)
  return suyo && obtenerListaVariantes().deArticulo(suyo.idUuid).length > 0 ? suyo : undefined
}
const llevaTallas = ({ componentesKit = [] }: LineaDocumento) => componentesKit.some(tallasDe)

/** A shirt in a kit has a size, too; nothing where the cashier leaves that open. */
async function conTallas(linea: LineaDocumento): Promise<LineaDocumento | undefined> {
  const componentesKit: ComponenteKit[] = []
  // One part after the other, so that the questions don't open on top of each other.
  for (const parte of linea.componentesKit ?? []) {
    const suyo = tallasDe(parte)
    const variante = suyo && (await elegirVariante(suyo))
    // Turning back at one part gives up the whole kit, with the choices made for earlier parts.
    if (variante === 'cancelada') return undefined
    componentesKit.push(
      variante
        ? { ...parte, idVariante: variante.idUuid, nombre: nombreConVariante(parte.nombre, variante) }
        : parte,
    )
  }
  // A copy: the line that came in keeps its parts without sizes.
  return { ...linea, componentesKit }
}

/** Ends when it is known what they are made of: right after a start all of it would look deleted. */
const partesLeidas = () =>
  Promise.all([
    buscar('ListaArticulos').carga,
    obtenerListaFichasKit().carga,
    moduloEnUso('variantes') && obtenerListaVariantes().carga,
  ])

/** Its price is still that of the whole. */
const vendeIncompleto = ({ nombreKit }: Kit, eliminados: readonly string[]) =>
  confirmar(
    'Al kit le faltan partes',
    `«${nombreKit}» lleva ${eliminados.join(', ')}, que ya no está en el catálogo. Se vendería sin eso y al mismo precio.`,
    { confirmar: 'Vender así' },
  )

/** Kits and templates: several articles that go into the document at once. */
export class ConjuntosVenta {
  /**
   * Kept between searches, for the kits alone.
   */
  private readonly indice = new IndiceBusqueda()

  constructor(private readonly lineas: LineasVenta) {
    // The first scan may be a kit's.
    void obtenerListaKits().carga
    void obtenerListaFichasKit().carga
  }

  /**
   * Filtered anew at each access and not waited for: before the list is loaded, kits may be
   * missing here.
   */
  get kits(): readonly Kit[] {
    return vigentes(obtenerListaKits().todos)
  }

  get precargas(): readonly PrecargaVenta[] {
    return vigentes(obtenerListaPrecargas().todos)
  }

  /** Who works with them finds here the way to the first one, too. */
  get ofrecePrecargas(): boolean {
    return this.precargas.length > 0 || moduloEnUso('kits')
  }

  /**
   * Capitals and outer spaces don't matter, as when `agregarLineaKit` looks for the line to join.
   * Hidden kits aren't found.
   */
  kitPorSku(sku: string): Kit | undefined {
    const buscado = sku.trim().toUpperCase()
    return this.kits.find(kit => kit.sku.trim().toUpperCase() === buscado)
  }

  /** Its name typed whole. */
  kitLlamado(nombre: string): Kit | undefined {
    const buscado = normalizarTexto(nombre)
    return this.kits.find(kit => normalizarTexto(kit.nombreKit) === buscado)
  }

  /** `pedidos`: they have all that was asked for, and aren't only like it. */
  buscarKits(texto: string): { readonly kits: readonly Kit[]; readonly pedidos: boolean } {
    if (this.kits.length === 0) return { kits: [], pedidos: false }
    // The article search is reused for kits, so each one is dressed up as an article. Its number
    // is its place in `kits` plus one and has nothing to do with the real article numbers.
    const comoArticulos = this.kits.map((kit, i) => {
      const { skuProveedor, claveProdServ, notasPartes } = conFicha(kit)
      return leerArticuloJson({
        idArticulo: i + 1,
        nombre: kit.nombreKit,
        sku: kit.sku,
        skuProveedor,
        claveProdServ,
        // Who asks for one of its parts may want the whole.
        descripcion: notasPartes,
      })
    })
    const { articulos, como } = this.indice.buscar(comoArticulos, texto, { incluirDescripcion: true })
    // Turns the made-up numbers back into places: hit 3 is `kits[2]`. That holds because nothing
    // is awaited since they were given out. Hits that are merely near are dropped, while other
    // kinds are shown but leave `pedidos` false unless they came by code or by words.
    return {
      kits: como === 'cerca' ? [] : articulos.map(({ idArticulo }) => this.kits[idArticulo - 1]!),
      pedidos: articulos.length > 0 && (como === 'codigo' || como === 'palabras'),
    }
  }

  /** What the customer pays for one. */
  pagaPor(kit: Kit): number {
    // Goes by the line as it would be sold, with its own tax. Only a kit that yields no line falls
    // back to the price in its record.
    const { linea } = lineaDeKit(conFicha(kit), articulo)
    return linea ? this.lineas.conIva(linea.precioUnitario, linea) : precioConIva(kit.precioVenta)
  }

  /**
   * The default for `para` is evaluated at the call, before the waits and questions below. If the
   * cashier changes tabs meanwhile, the kit still goes where it was asked for.
   */
  async aplicarKit(kit: Kit, veces = 1, para: PestanaVenta = this.lineas.paraLoQueSigue()): Promise<void> {
    await partesLeidas()
    const completo = conFicha(kit)
    const { linea: entera, omitidos, eliminados } = lineaDeKit(completo, articulo)
    // Asked before the sizes, so nobody picks sizes for a kit that is then turned down. Without
    // missing parts there is no question.
    if (entera && eliminados.length && !(await vendeIncompleto(kit, eliminados))) return
    const linea = entera && llevaTallas(entera) ? await conTallas(entera) : entera
    // There was a line and the size was left open: that was the cashier's own choice and needs no
    // message.
    if (entera && !linea) return
    // Here the kit gave no line from the start, so the message tells apart parts that are
    // unavailable and a kit that has none.
    if (!linea) {
      const motivo =
        omitidos > 0 ? `Ningún componente disponible${conOmitidos(omitidos)}` : 'El kit no tiene componentes'
      mostrarAviso('Kit', motivo)
      return
    }
    // Which batches its parts go out of.
    await cargarCondiciones()
    await this.lineas.listas()
    // Success is announced only if the line was taken. `conCantidad` multiplies the parts along:
    // with `veces` 3, a part needed twice goes in as 6.
    if (this.lineas.agregarKit(conCantidad(linea, veces), para))
      avisar('Kit', `${kit.nombreKit}: 1 línea agregada${conOmitidos(omitidos)}`)
  }

  /** False where none was chosen. */
  async elegirKit(): Promise<boolean> {
    const elegido = await elegirOpcion(
      'Elegir kit',
      obtenerListaKits().activos.map(kit => ({
        valor: kit,
        icono: 'inventory_2_outlined',
        etiqueta: kit.nombreKit,
        detalle: [kit.sku && `SKU ${kit.sku}`, formatearDinero(this.pagaPor(kit))]
          .filter(Boolean)
          .join(' · '),
      })),
    )
    await this.lineas.listas()
    if (elegido) await this.aplicarKit(elegido)
    // Tells whether a kit was chosen, not whether it went in: it is true as well if the cashier
    // turns back in `aplicarKit`.
    return elegido !== undefined
  }

  async aplicarPrecarga({ nombrePrecarga, items }: PrecargaVenta) {
    // Taken once and passed with each article, so that a template doesn't end up split over two
    // tabs when the cashier switches during the waits.
    const para = this.lineas.paraLoQueSigue()
    await partesLeidas()
    const { lineas, omitidos } = lineasDePrecarga(items, articulo)
    if (lineas.length === 0) {
      const motivo =
        omitidos > 0 ? `Ningún artículo disponible${conOmitidos(omitidos)}` : 'La precarga no tiene líneas'
      mostrarAviso('Precarga', motivo)
      return
    }
    // Remembers the banner from before the additions. Comparing it afterwards shows whether one of
    // them put up its own.
    const { banner } = avisos
    const fuera: string[] = []
    // Waits for each article before the next one starts. One that is refused doesn't stop the
    // rest; its name is kept for the message.
    for (const { articulo, cantidad, precio, nombre } of lineas)
      if (!(await this.lineas.agregarArticulo(articulo, cantidad, { precio, nombre, para })))
        fuera.push(articulo.nombre)
    // The reason why one stayed out is on screen, and says more than how many did. Of several only the last one's would be.
    const yaSeDijo = fuera.length > 0 && avisos.banner !== banner && avisos.banner?.tono === 'aviso'
    // With a single refusal its own banner stays, because it gives the reason. With several, one
    // banner with all the names takes its place.
    if (yaSeDijo && fuera.length > 1)
      mostrarBannerAviso({
        titulo: 'Precarga',
        mensaje: `No entraron en la venta: ${fuera.join(', ')}`,
        tono: 'aviso',
        segundos: 12,
      })
    const agregadas = lineas.length - fuera.length
    // The omitted count covers what wasn't found and what was refused. Of 5 items with 3 lines
    // found and 1 of them refused, 2 went in and 3 are reported as omitted. If a warning is
    // already up, this message is left out so as not to cover it.
    if (agregadas > 0 && !yaSeDijo)
      avisar('Precarga', `${nombrePrecarga}: ${agregadas} línea(s)${conOmitidos(items.length - agregadas)}`)
  }

  /** False where none was chosen. */
  async elegirPrecarga(): Promise<boolean> {
    // Without this wait a list that is still loading would be reported as having no templates.
    await obtenerListaPrecargas().carga
    if (this.precargas.length === 0) {
      // The way to the form is offered to those who may edit articles; the others get the bare
      // message.
      const accion = puedeEditarArticulos()
        ? { etiqueta: 'Nueva precarga', alPresionar: () => abrirRuta('/precarga-formulario') }
        : undefined
      mostrarAviso('Precargas', 'No hay precargas creadas.', { accion })
      return false
    }
    const elegida = await elegirOpcion(
      'Elegir precarga',
      obtenerListaPrecargas().activos.map(precarga => ({
        valor: precarga,
        icono: 'checklist',
        etiqueta: precarga.nombrePrecarga,
        detalle: `${precarga.items.length} ítem(s)`,
      })),
    )
    if (elegida) await this.aplicarPrecarga(elegida)
    return elegida !== undefined
  }
}
