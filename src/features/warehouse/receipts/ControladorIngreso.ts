import { makeAutoObservable, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { costoConIva, ivaDeCompra, precioSinIva } from '#business/price/precioConIva'
import { margenPrecio, precioSugerido } from '#business/price/precioDia'
import { guardarPreferenciaIva, leerRegistrarConIva } from '#business/supplier/preferenciaIva'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import type { ResultadoRevisionPrecarga, VinculoPrecarga } from '#business/supplier/recepcion'
import { nuevoUuid } from '#data/database/ids'
import { leerFechaFlexible, redondear2, sinHuecos } from '#data/database/valores'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { Renglones } from '#features/catalogue/puertas'
import { etiquetaDeArticulo, imprimirEtiquetas, seOfrecenEtiquetas } from '#features/printing/labels/puertas'
import { preguntarPedido } from '#features/suppliers/orders/puertas'
import { alGuardarIngreso, descartarPrecarga, facturaIngresada } from '#features/suppliers/review/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { hoy } from '#ui/hoy'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaCorta, fechaIso, formatearDinero, leerDinero } from '#ui/text/formato'
import { completarRenglones } from '../completarRenglones'
import {
  actualizarBorrador,
  conIvaDe,
  costoDe,
  type DatosIngreso,
  escribirCosto,
  frenteAlPrecio,
  otrosBajoCosto,
  type RenglonIngreso,
  sinTocar,
  totalesCaptura,
} from './DatosIngreso'
import { type Ingreso, sumarLineas } from './Ingreso'
import { otraCajaConSuDinero } from './partesIngreso'
import { pedirIngreso } from './permisoIngreso'
import { obtenerIngresos } from './ServicioIngresos'

/** How many pieces are in a box is learnt from what was saved: where they cost the same together, and are more or fewer. */
const aliasCorregidos = (alias: VinculoPrecarga['alias'], lineas: readonly RenglonIngreso[]) =>
  alias.map(uno => {
    const { idArticulo, unidades = 0, importe = 0 } = uno
    const suyas = lineas.filter(
      ({ articulo = '' }) => buscar('ListaArticulos').porUuid(articulo)?.idArticulo === idArticulo,
    )
    const [linea, otra] = suyas
    const sola = !otra && alias.filter(otro => otro.idArticulo === idArticulo).length === 1
    if (!linea || !sola || !unidades || !importe) return uno
    const pagado = (linea.cantidad * costoDe(linea)) / (linea.conIva ? 1 + linea.iva : 1)
    const factorConversion = linea.cantidad / unidades
    const cuadra = Math.abs(pagado / importe - 1) < 0.02 && Number.isInteger(factorConversion)
    return cuadra ? { ...uno, factorConversion } : uno
  })

/** The receipt is saved by then: what fails here is no failure of it. */
async function guardarPapel(idIngreso: string, { proveedor, vinculo, lineas }: DatosIngreso): Promise<void> {
  try {
    await alGuardarIngreso({
      idIngreso,
      idProveedor: proveedor,
      vinculo: vinculo ? { ...vinculo, alias: aliasCorregidos(vinculo.alias, lineas) } : undefined,
    })
  } catch (error) {
    mostrarAviso('Ingreso', 'Se guardó, pero sin el papel que se leyó', { error })
  }
}

async function yaGuardado(idUuid: string, datos: DatosIngreso): Promise<boolean> {
  const esta = await obtenerIngresos().ingresos.tiene(idUuid)
  // The power may have gone out in between.
  if (esta) await guardarPapel(idUuid, datos)
  return esta
}

const fallaDeSerie = (articulo: Articulo, serie: string) => {
  const { estado, folioVenta, idIngreso } = obtenerSeries().buscarSerie(articulo, serie) ?? {}
  // Somebody may have entered it by hand before.
  if (estado === 'EN_STOCK' && idIngreso) return `${serie} ya está en almacén`
  return estado === 'VENDIDA' ? `${serie} ya se vendió${folioVenta ? ` con ${folioVenta}` : ''}` : undefined
}

/** One invoice brings its goods once, however often somebody presses F2, and whether it was read or its number typed. */
async function esOtraVez(idUuid: string, { vinculo, proveedor, referencia }: DatosIngreso): Promise<boolean> {
  const leida = vinculo?.uuidCfdi || vinculo?.folioProveedor
  // An order may come in several parts; "pan" and "contado" are no numbers.
  const folio = vinculo?.idPedido || !/\d/.test(referencia) ? undefined : referencia
  const { uuidCfdi, folioProveedor = folio } = vinculo ?? {}
  const antes = (leida || folio) && (await facturaIngresada({ uuidCfdi, folioProveedor }, proveedor))
  if (!antes || antes.idUuid === idUuid) return false
  const cuando = antes.fecha ? ` el ${fechaCorta(antes.fecha)}` : ''
  return !(await confirmar(
    'Esta factura ya se ingresó',
    `La factura ${folioProveedor ?? ''} ya entró${cuando}. Si la guardas otra vez, su mercancía y su deuda se cuentan dos veces.`,
    { confirmar: 'Ingresar otra vez', cancelar: 'No guardar', destructiva: true },
  ))
}

const conPrecio = (articulo: Articulo, venta?: number): Articulo =>
  venta ? { ...articulo, precioVenta: precioSinIva(venta) } : articulo

/** Writes down what has arrived. */
export class ControladorIngreso {
  private comoSiempre = leerRegistrarConIva()
  /** The line whose last day takes the cursor: it was wrong. */
  porCorregir: string | undefined = undefined
  readonly f = new Formulario<DatosIngreso, Ingreso>(
    {
      proveedor: '',
      aCredito: false,
      deCaja: false,
      otraCaja: undefined,
      fecha: new Date(),
      referencia: '',
      observaciones: '',
      lineas: [],
      vinculo: null,
    },
    {
      revisar: datos => this.revisar(datos),
      completar: () => this.completar(),
      guardar: (datos, idUuid) => this.guardar(datos, idUuid),
      yaGuardado,
      actualizar: actualizarBorrador,
      alFallar: 'No se pudo guardar el ingreso',
    },
  )
  readonly renglones = new Renglones<RenglonIngreso>({
    leer: () => this.f.datos.lineas,
    poner: (lineas, antes) => this.f.cambiar('lineas', this.conCostosDeTalla(lineas, antes)),
    nuevo: (articulo, precio, variante) =>
      this.conCosto({ ...this.comoOtra(articulo, variante), articulo, variante, ...sinHuecos({ precio }) }),
    valor: costoDe,
    conVariantes: true,
    tallasEnTabla: true,
    conIva: () => this.conIva,
    conAltas: true,
    seSabe: linea => this.delPapel.includes(linea),
    // Freight is part of what is owed.
    conServicios: true,
    defecto: ({ caduca }) =>
      caduca && !leerFechaFlexible(caduca) ? 'escribe la caducidad como 15/03/27' : undefined,
  })

  readonly alCerrar: () => void

  constructor() {
    makeAutoObservable(this, { f: false, renglones: false, alCerrar: false }, { autoBind: true })
    // A page that stands open over night receives what comes in the morning.
    this.alCerrar = this.f.seguir(() => ({ fecha: hoy() }))
  }

  /** More of the same, as another size of it, costs what somebody has just typed: not where each size has its own cost. */
  private comoOtra(articulo?: Articulo, variante?: string): Conocido {
    const propio = (talla?: string) => obtenerListaVariantes().costoPropio(talla) !== undefined
    const otra = this.f.datos.lineas.findLast(
      linea => linea.articulo === articulo?.idUuid && costoDe(linea) > 0 && !propio(linea.variante),
    )
    return articulo && otra && !propio(variante) ? { neto: otra.neto, precio: otra.precio } : {}
  }

  /** A size that is named later, or corrected, costs what it does by itself, unless somebody has typed or a paper told what these cost. */
  private conCostosDeTalla(
    lineas: readonly RenglonIngreso[],
    antes: readonly RenglonIngreso[],
  ): readonly RenglonIngreso[] {
    const dichas = new Map(antes.map(({ clave, variante }) => [clave, variante]))
    return lineas.map(linea => {
      const { clave, variante, neto: deAntes, iva, conIva } = linea
      if (!variante || dichas.get(clave) === variante || !sinTocar(linea)) return linea
      const { precioCompra } = this.renglones.articuloDe(linea)!
      const costoDeTalla = (talla?: string) => obtenerListaVariantes().costoPropio(talla) ?? precioCompra
      const neto = costoDeTalla(variante)
      if (neto === deAntes || deAntes !== costoDeTalla(dichas.get(clave))) return linea
      return { ...linea, neto, precio: escribirCosto(neto, iva, conIva) }
    })
  }

  private conCosto({ articulo, variante, precio, ...conocido }: Conocido) {
    const { conIva } = this
    const neto = conocido.neto ?? obtenerListaVariantes().costoPropio(variante) ?? articulo?.precioCompra ?? 0
    const iva = conocido.iva ?? (articulo ? ivaDeCompra(articulo) : 0)
    return {
      conIva,
      neto,
      iva,
      precio: precio ?? (articulo ? escribirCosto(neto, iva, conIva) : ''),
      nota: conocido.nota ?? '',
      sat: conocido.sat,
    }
  }

  private revisar({ proveedor, lineas, aCredito, vinculo }: DatosIngreso): Falla<DatosIngreso> | undefined {
    const falta = (campo: keyof DatosIngreso, mensaje: string) => ({ campo, mensaje, titulo: 'Validación' })
    const { falta: defecto } = this.renglones
    if (proveedoresDisponibles() && !buscar('ListaProveedores').sigue(proveedor))
      return falta('proveedor', buscar('ListaProveedores').faltaElegir)
    if (!lineas.length) return falta('lineas', 'Agrega al menos una línea')
    if (defecto) return falta('lineas', defecto)
    if (aCredito && totalesCaptura({ lineas, vinculo }).totalCosto === 0)
      return falta('lineas', 'Escribe lo que costó: a crédito, el total se suma a lo que debes')
  }

  private async completar(): Promise<boolean> {
    await Promise.all([buscar('ListaArticulos').carga, buscar('ListaProveedores').carga])
    // Right after the start nobody knew yet what there is.
    const falla = this.revisar(this.f.datos)
    if (falla) this.f.marcar(falla)
    return !falla && completarRenglones(this.renglones, { revisar: fallaDeSerie })
  }

  private async guardar(datos: DatosIngreso, idUuid: string): Promise<Ingreso | undefined> {
    const { vinculo, proveedor } = datos
    if (await esOtraVez(idUuid, datos)) return undefined
    const { lineas } = datos
    const { totalPiezas, totalCosto } = totalesCaptura(datos)
    if (!(await this.aceptaCaducada(lineas)) || !(await this.aceptaPerder(lineas))) return undefined
    const deCaja = datos.deCaja && !datos.aCredito
    if (deCaja && !datos.otraCaja && !(await alcanzaLaCaja(totalCosto, 'La compra'))) return undefined
    const permiso = await pedirIngreso([
      `${contar(totalPiezas, ['pieza', 'piezas'])} de ${buscar('ListaProveedores').porUuid(proveedor)?.nombre ?? 'mercancía'}`,
      `Costo ${formatearDinero(totalCosto)}`,
    ])
    if (!permiso) return undefined
    const recibidas = lineas.map(linea => ({
      articulo: this.renglones.articuloDe(linea)!,
      cantidad: linea.cantidad,
      costo: costoDe(linea),
      iva: linea.iva,
      nota: linea.nota.trim(),
      series: linea.series,
      venta: linea.venta,
      variante: this.renglones.varianteDe(linea),
      caducaEn: leerFechaFlexible(linea.caduca),
    }))
    const idPedido =
      vinculo?.idPedido ??
      (await preguntarPedido(
        recibidas.map(({ articulo }) => articulo),
        proveedor,
      ))
    if (this.conEtiquetas) await cargarCampanas()
    const etiquetas = lineas.flatMap(linea =>
      linea.sinEtiqueta || this.renglones.articuloDe(linea)?.esServicio
        ? []
        : etiquetaDeArticulo(
            conPrecio(this.renglones.articuloDe(linea)!, linea.venta),
            linea.cantidad,
            this.renglones.varianteDe(linea),
          ),
    )
    const ingreso = await obtenerIngresos().crearIngreso(
      {
        idUuid,
        idProveedor: proveedor,
        referencia: datos.referencia.trim(),
        observaciones: datos.observaciones.trim(),
        fecha: leerFechaFlexible(datos.fecha) ?? new Date(),
        folioProveedor: vinculo?.folioProveedor ?? '',
        uuidCfdi: vinculo?.uuidCfdi ?? '',
        idPedido,
        papel: vinculo ?? undefined,
        conIva: conIvaDe(lineas),
        aCredito: datos.aCredito && proveedor !== '',
        deCaja,
        deOtraCaja: datos.otraCaja,
        lineas: recibidas,
      },
      permiso,
    )
    await guardarPapel(ingreso.idUuid, datos)
    if (this.conEtiquetas) void imprimirEtiquetas(etiquetas, 'etiquetas del ingreso')
    return ingreso
  }

  /** A slip of the hand, or goods that the supplier should take back. */
  private async aceptaCaducada(lineas: readonly RenglonIngreso[]): Promise<boolean> {
    const deHoy = fechaIso(new Date())
    const diaDe = ({ caduca }: RenglonIngreso) => fechaIso(leerFechaFlexible(caduca))
    const caducados = lineas.filter(linea => diaDe(linea) && diaDe(linea) < deHoy)
    const [primero] = caducados
    const acepta =
      !primero ||
      (await confirmar('Ya caducó', 'Lo caducado no se debe vender. ¿Lo recibes así?', {
        confirmar: 'Recibir caducado',
        cancelar: 'Corregir la fecha',
        destructiva: true,
        tituloDetalle: contar(caducados.length, ['artículo', 'artículos']),
        detalles: caducados.map(
          linea => `${this.renglones.nombreDe(linea)}: caducó el ${fechaCorta(diaDe(linea))}`,
        ),
      }))
    if (!acepta)
      runInAction(() => {
        this.porCorregir = primero.clave
        this.renglones.enfocado = primero.clave
      })
    return acepta
  }

  alCorregir() {
    this.porCorregir = undefined
  }

  /** A comma in the wrong place, or a price that nobody has raised yet: the till would ask at each sale. */
  private async aceptaPerder(lineas: readonly RenglonIngreso[]): Promise<boolean> {
    const detalles = lineas.flatMap(linea => {
      const articulo = this.renglones.articuloDe(linea)!
      const nombre = this.renglones.nombreDe(linea)
      const { costo, precio } = frenteAlPrecio(linea, articulo) ?? {}
      if (costo && precio && costo > precio)
        return `${nombre}: cuesta ${formatearDinero(costo)}, se vende a ${formatearDinero(precio)}`
      const otros = otrosBajoCosto(linea, articulo)
      return otros.length ? `${nombre}: ${otros.join('; ')}` : []
    })
    return (
      !detalles.length ||
      confirmar('Cuestan más de lo que se venden', 'Revisa si el costo está bien, o cambia el precio.', {
        confirmar: 'Guardar así',
        cancelar: 'Revisar',
        icono: 'price_change_outlined',
        tituloDetalle: contar(detalles.length, ['artículo', 'artículos']),
        detalles,
      })
    )
  }

  async cambiarVenta(linea: RenglonIngreso) {
    const articulo = this.renglones.articuloDe(linea)!
    const { costo, precio } = frenteAlPrecio(linea, articulo)!
    // It earns as much of its price as it did, or as it should.
    const margen = articulo.margenObjetivo || margenPrecio(costoConIva(articulo), precio)
    const propuesto = linea.venta ?? (precioSugerido(costo, margen) || precio)
    const escrito = await ingresarTexto({
      titulo: this.renglones.nombreDe(linea),
      etiqueta: 'Precio de venta con IVA',
      tipo: 'dinero',
      inicial: propuesto ? propuesto.toFixed(2) : '',
      validar: texto => (leerDinero(texto) ? undefined : 'Escribe el precio'),
    })
    if (escrito !== undefined) this.renglones.cambiar(linea, { venta: leerDinero(escrito) })
  }

  /** Whether costs are typed with VAT, as the paper has them: all of one receipt alike, and the next one as the last. */
  get conIva(): boolean {
    return this.f.datos.lineas[0]?.conIva ?? this.comoSiempre
  }

  /** A cost that nobody typed shows the same the other way; a typed one is taken at its word. */
  cambiarConIva(conIva: boolean) {
    this.comoSiempre = conIva
    guardarPreferenciaIva(conIva)
    const cambiado = (linea: RenglonIngreso) =>
      sinTocar(linea) ? escribirCosto(linea.neto, linea.iva, conIva) : linea.precio
    this.f.cambiar(
      'lineas',
      this.f.datos.lineas.map(linea => ({ ...linea, conIva, precio: cambiado(linea) })),
    )
  }

  /** Goods get their labels as soon as they are saved; the device remembers it. */
  get conEtiquetas(): boolean {
    return seOfrecenEtiquetas() && buscar('PreferenciasApp').etiquetasAlGuardarIngreso
  }

  async escribirNota(linea: RenglonIngreso) {
    const escrita = await ingresarTexto({
      titulo: this.renglones.nombreDe(linea),
      etiqueta: 'Nota línea',
      inicial: linea.nota,
      maximo: 250,
    })
    if (escrita !== undefined) this.renglones.cambiar(linea, { nota: escrita.trim() })
  }

  /** A receipt that was typed wrong and cancelled, to be put right: with all that it had but the numbers of its units. */
  async repetir(uuid: string) {
    const { ingresos, lineas } = obtenerIngresos()
    const uniones = obtenerUniones()
    const listas = [ingresos, lineas, obtenerLotes(), obtenerListaVariantes(), uniones]
    await Promise.all(listas.map(lista => lista.carga))
    const otra = ingresos.porUuid(uuid)
    if (!otra) return
    const { idProveedor, aCredito, deCaja = false, conIva, folioProveedor, uuidCfdi, idPedido } = otra
    const deNuevo = obtenerIngresos()
      .lineasDe(otra)
      .map(({ idArticulo, idVariante, idLote = '', nombre, cantidad, costo, costoNeto, iva, nota }) => {
        const queda = uniones.quedaDe(idArticulo)
        // Of one that is gone its line says so.
        const articulo = buscar('ListaArticulos').porUuid(queda)
        const neto = costoNeto ?? costo / (conIva ? 1 + iva : 1)
        return {
          clave: nuevoUuid(),
          articulo: queda,
          variante: idVariante && uniones.quedaDe(idVariante),
          nombre,
          cantidad,
          ...this.conCosto({ articulo, neto, iva, nota }),
          conIva,
          precio: escribirCosto(neto, iva, conIva),
          caduca: obtenerLotes().porUuid(idLote)?.caducaEn?.toISOString(),
        }
      })
    const { totalCosto } = otra
    const { totalCosto: deLineas } = sumarLineas(obtenerIngresos().lineasDe(otra), conIva)
    /** What its paper came to, and how much taxes were withheld from it. */
    const totales =
      totalCosto > 0 && totalCosto !== deLineas
        ? {
            totalDocumento: totalCosto,
            retenido: Math.abs(deLineas - totalCosto) > 1 ? redondear2(deLineas - totalCosto) : undefined,
          }
        : undefined
    const otraCaja = deCaja ? await otraCajaConSuDinero(otra) : undefined
    runInAction(() => {
      const { cambiar } = this.f
      cambiar('proveedor', idProveedor)
      cambiar('aCredito', aCredito)
      cambiar('deCaja', deCaja)
      cambiar('otraCaja', otraCaja)
      cambiar('fecha', otra.fecha)
      cambiar('referencia', otra.referencia)
      cambiar('observaciones', otra.observaciones)
      cambiar('lineas', deNuevo)
      if (folioProveedor || uuidCfdi || idPedido || totales)
        cambiar('vinculo', {
          ...totales,
          folioProveedor: folioProveedor || undefined,
          uuidCfdi: uuidCfdi || undefined,
          idPedido,
          alias: [],
        })
    })
  }

  /** The lines stay, but nothing is learnt of the paper they came from, nor is it kept. */
  quitarPapel() {
    const { idPedido, idsDocumentos } = this.f.datos.vinculo ?? {}
    this.f.cambiar('vinculo', idPedido ? { idPedido, alias: [] } : null)
    void descartarPrecarga(idsDocumentos)
  }

  /** Where there is only one, nobody has to choose him. */
  proponerProveedor() {
    const [unico, otro] = buscar('ListaProveedores').activos
    if (unico && !otro && proveedoresDisponibles()) this.f.completar('proveedor', unico.idUuid)
  }

  elegirProveedor(uuid: string) {
    this.f.cambiar('proveedor', uuid)
    if (!uuid) this.f.cambiar('aCredito', false)
  }

  /** What was ordered but isn't on the paper that came with the goods; nothing without an order. */
  sinPapel(leido: ResultadoRevisionPrecarga): readonly RenglonIngreso[] | undefined {
    return !leido.vinculo.idPedido && this.f.datos.vinculo?.idPedido ? this.otrasQue(leido) : undefined
  }

  /** What was typed or scanned of goods that the paper, now applied, brought once more. */
  escritasAparte(leido: ResultadoRevisionPrecarga): readonly RenglonIngreso[] {
    const otras = this.otrasQue(leido)
    return this.f.datos.lineas.filter(linea => !linea.sat && !otras.includes(linea))
  }

  /** What the paper brought, if it was one. */
  private get delPapel(): readonly RenglonIngreso[] {
    const { lineas, vinculo } = this.f.datos
    const leidos = new Set(vinculo?.alias.map(({ idArticulo }) => idArticulo))
    return lineas.filter(linea => linea.sat && leidos.has(this.renglones.articuloDe(linea)?.idArticulo ?? 0))
  }

  private otrasQue({ lineas }: ResultadoRevisionPrecarga): readonly RenglonIngreso[] {
    const leidas = new Set(lineas.map(({ idArticulo }) => idArticulo))
    return this.f.datos.lineas.filter(linea => !leidas.has(this.renglones.articuloDe(linea)?.idArticulo ?? 0))
  }

  /**
   * What was read from a paper or ordered joins what is there already; the answer is how many lines that were. Of an order the
   * paper tells how much has come and what it cost: then it takes the place of the order's own lines. So does the same paper
   * read again. `corregido`: it was looked over once more, and stands here already.
   */
  aplicar(leido: ResultadoRevisionPrecarga, { corregido = false } = {}): number {
    const { uuidCfdi } = leido.vinculo
    const otraVez = corregido || (uuidCfdi !== undefined && uuidCfdi === this.f.datos.vinculo?.uuidCfdi)
    const suyas = corregido ? this.delPapel : []
    if (corregido)
      this.f.cambiar(
        'lineas',
        this.f.datos.lineas.filter(linea => !suyas.includes(linea)),
      )
    else if (otraVez || this.sinPapel(leido)) this.f.cambiar('lineas', this.otrasQue(leido))
    // An order only tells what should come.
    const soloPedido = leido.vinculo.idPedido !== undefined && !leido.vinculo.folioProveedor && !uuidCfdi
    if (leido.idProveedor && proveedoresDisponibles()) this.elegirProveedor(leido.idProveedor)
    // A paper of somebody unknown isn't that of the only supplier: he was but proposed.
    else if (!soloPedido) this.f.completar('proveedor', '')
    // Looked over once more, it began with what stands here: what was changed there is meant.
    const aCredito = leido.aCredito || (!corregido && this.f.datos.aCredito)
    this.f.cambiar('aCredito', aCredito && this.f.datos.proveedor !== '')
    if (corregido || (leido.referencia && !(soloPedido && this.f.datos.referencia.trim())))
      this.f.cambiar('referencia', leido.referencia)
    if (leido.fecha) this.f.cambiar('fecha', leido.fecha)

    // What is typed already keeps its meaning.
    if (leido.conIva !== undefined && this.f.datos.lineas.every(sinTocar)) this.cambiarConIva(leido.conIva)
    const nuevas = leido.lineas.flatMap(linea => {
      const articulo = buscar('ListaArticulos').porNumero(linea.idArticulo)
      if (!articulo) return []
      const { claveProdServ, claveUnidad, costoUnitario: neto, iva, nota } = linea
      const { caduca, venta, sinEtiqueta } = suyas.find(una => una.articulo === articulo.idUuid) ?? {}
      return {
        clave: nuevoUuid(),
        ...sinHuecos({ caduca, venta, sinEtiqueta }),
        articulo: articulo.idUuid,
        nombre: articulo.nombre,
        variante: linea.variante || undefined,
        cantidad: linea.cantidad,
        ...(soloPedido && { esperada: true as const }),
        ...this.conCosto({
          articulo,
          variante: linea.variante,
          neto,
          iva,
          nota,
          sat: { claveProdServ, claveUnidad },
        }),
      }
    })
    this.f.cambiar('lineas', [...this.f.datos.lineas, ...nuevas])

    const { vinculo: antes } = this.f.datos
    const nuevo = otraVez ? { ...leido.vinculo, idPedido: antes?.idPedido } : unir(antes, leido.vinculo)
    this.f.cambiar('vinculo', nuevo)
    return nuevas.length
  }
}

/** What is known of a line: what was typed, what a paper says, and else what the product costs by its record. */
interface Conocido extends Partial<Pick<RenglonIngreso, 'precio' | 'neto' | 'iva' | 'nota' | 'sat'>> {
  articulo?: Articulo
  /** UUID of its size. */
  variante?: string
}

const sumar = (a?: number, b?: number) => (a === undefined ? b : a + (b ?? 0))

/** Several papers may come with the same goods: all are kept, and all their names learnt. */
const unir = (antes: VinculoPrecarga | null, leido: VinculoPrecarga): VinculoPrecarga => ({
  idPedido: leido.idPedido ?? antes?.idPedido,
  folioProveedor: leido.folioProveedor ?? antes?.folioProveedor,
  uuidCfdi: leido.uuidCfdi ?? antes?.uuidCfdi,
  rfcEmisor: leido.rfcEmisor ?? antes?.rfcEmisor,
  totalDocumento: sumar(antes?.totalDocumento, leido.totalDocumento),
  retenido: sumar(antes?.retenido, leido.retenido),
  alias: [...(antes?.alias ?? []), ...leido.alias],
  idsDocumentos: [...(antes?.idsDocumentos ?? []), ...(leido.idsDocumentos ?? [])],
})
