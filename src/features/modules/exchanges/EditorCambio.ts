import { makeAutoObservable, observableRef } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { costoDePieza } from '#business/article/costoDePieza'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { acordarPrecios } from '#business/consent/bajarPrecio'
import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { compradorDe, type DetalleVenta, estaCancelada, esVenta } from '#business/document/DocumentoVenta'
import { idsConUnidas } from '#business/document/notasUnidas'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { pedirSeries } from '#business/goods/pedirSeries'
import { pedirSeriesDeAqui } from '#business/goods/pedirSeriesDeAqui'
import { netoDeLista, precioSinIva } from '#business/price/precioConIva'
import { precioHoy } from '#business/price/precioHoy'
import { buscarLocalId } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { debeEnCinta } from '#features/accounts/enCinta'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { anotarVentaPerdida } from '#features/autoparts/ListaVentasPerdidas'
import { nombreConClave } from '#features/autoparts/nombreConClave'
import { preciosDelCliente } from '#features/autoparts/preciosDelCliente'
import { reglasRefaccionaria } from '#features/autoparts/reglasRefaccionaria'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { elegirFormaPago, ofrecerReembolsos } from '#features/card-terminal/puertas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { cargarCodigos, elegirVariante, leerCodigo, PrecioAcordado } from '#features/catalogue/puertas'
import { verificarSalidas } from '#features/pos/guardias'
import { listasLeidas } from '#features/sales/listasLeidas'
import { aceptaConFactura, elegirDocumentoVenta } from '#features/sales/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { devueltoATarjeta } from './devueltoATarjeta'
import { diferenciaDe } from './diferenciaDe'
import { type Cambio, type LineaCambio, obtenerCambios } from './ListaCambios'
import { loQueTiene, type Pieza } from './loQueTiene'
import { formaDeReembolso, type PorForma, pagadoPor, repartirReembolso } from './reembolso'
import { enAlmacen, fallaDelTicket, registrarCambio } from './registrarCambio'

/** One side of it, as it is typed. */
interface LadoCambio {
  /** Which piece of the ticket it is. */
  readonly de: string
  readonly articulo: string
  readonly variante: string
  readonly nombre: string
  readonly cantidad: string
  readonly precio: string
}

interface DatosCambio {
  venta: string
  cliente: string
  entra: LadoCambio
  sale: LadoCambio
  danada: boolean
  electrica: boolean
  /** Empty: the way it was paid. */
  forma: Cambio['forma'] | ''
  motivo: string
  vehiculo: string
  perdida: boolean
}

const NADA: LadoCambio = { de: '', articulo: '', variante: '', nombre: '', cantidad: '1', precio: '' }

const CON_FACTURA = {
  mensaje: 'La factura seguirá diciendo lo que se vendió entonces.',
  confirmar: 'Seguir de todos modos',
}

/** Why it comes back, until somebody says it better. */
const motivoHabitual = (danada: boolean) => {
  if (danada) return 'Dañada o en garantía'
  return vendeParaAutos() ? 'No le quedó al año del vehículo' : 'El cliente lo devolvió'
}

const leerLado = ({ cantidad, precio }: LadoCambio) => ({
  cantidad: leerDinero(cantidad) ?? 0,
  precio: leerDinero(precio) ?? 0,
})

const esElectrica = (articulo: Articulo) =>
  obtenerRefacciones().fichaDe(articulo)?.tipo_garantia === 'sin_garantia_electrica'

async function leerPagado(uuid: string) {
  const [venta] = await Promise.all([
    buscar('ServicioVentas').cargarVentaLocal(uuid),
    obtenerCambios().carga,
    listasLeidas(),
    obtenerRefacciones().fichas.carga,
  ])
  return venta && { venta, pagado: await pagadoPor(venta), enCinta: await debeEnCinta(venta) }
}

/** What a customer brings back, and what he gets for it, while it is noted. */
export class EditorCambio {
  readonly f: Formulario<DatosCambio, Cambio>
  /** The ticket, once it is read. */
  venta: DetalleVenta | undefined
  /** How he has paid it. */
  pagado: PorForma | undefined
  /** What he owes of it on his tape. */
  private enCinta = 0
  /** What he got back when he paid the difference. */
  vuelto = 0
  /** Of whoever agreed that he gets money back. */
  #permiso: Permiso | undefined
  /** So many tickets were asked for: the last one counts. */
  #pedidos = 0
  /** The only piece of the ticket, which nobody has said yet to be the one. */
  #supuesta = ''
  readonly #acordado = { entra: new PrecioAcordado(), sale: new PrecioAcordado() }

  constructor(idVenta = '') {
    this.f = new Formulario<DatosCambio, Cambio>(
      {
        venta: idVenta,
        cliente: '',
        entra: NADA,
        sale: NADA,
        danada: false,
        electrica: false,
        forma: '',
        motivo: motivoHabitual(false),
        vehiculo: '',
        perdida: false,
      },
      {
        revisar: datos => this.revisar(datos),
        guardar: (datos, uuid) => this.guardar(datos, uuid),
        alFallar: 'No se pudo registrar el cambio. Lo que escribiste sigue aquí.',
      },
    )
    makeAutoObservable(
      this,
      { f: false, venta: observableRef, pagado: observableRef, vuelto: false },
      { autoBind: true },
    )
  }

  /** What the customer has of that ticket. */
  get piezas(): readonly Pieza[] {
    return this.venta ? loQueTiene(this.venta) : []
  }

  get diferencia(): number {
    return diferenciaDe(this.queEntra, this.queSale)
  }

  /** How he gets his money back: as somebody chose, else as he paid it. */
  get forma(): Cambio['forma'] {
    const { venta, pagado, diferencia } = this
    const { forma, cliente } = this.f.datos
    if (forma) return forma
    const suya = venta && pagado && formaDeReembolso(venta, pagado, Math.max(0, -diferencia))
    return !suya || (suya === 'abono_cuenta_taller' && !cliente) ? 'efectivo' : suya
  }

  get reembolso(): PorForma {
    return repartirReembolso(this.forma, Math.max(0, -this.diferencia), this.pagado)
  }

  async elegirTicket(): Promise<void> {
    const sirve = (venta: Parameters<typeof esVenta>[0]) => esVenta(venta) && !estaCancelada(venta)
    const elegida = await elegirDocumentoVenta({ titulo: '¿De qué venta es?', sirve })
    if (!elegida) return
    // The same one again is read anew: it may have changed since.
    this.venta = undefined
    await this.leerTicket(elegida.idUuid)
  }

  /** Nobody knows which sale it was. */
  quitarTicket(): void {
    this.#pedidos++
    this.venta = undefined
    this.pagado = undefined
    this.f.cambiar('venta', '')
    this.escribir('entra', { de: '' })
  }

  async leerTicket(uuid = this.f.datos.venta): Promise<void> {
    if (!uuid || this.venta?.idUuid === uuid) return
    const pedido = ++this.#pedidos
    // An old one comes from the cloud, and takes its time: meanwhile somebody may have chosen another one.
    const sigue = () => pedido === this.#pedidos
    try {
      const leido = await leerPagado(uuid)
      if (!sigue()) return
      if (leido) this.tomarTicket(leido)
      else this.sinTicket('No se encontró el ticket; puedes capturar la pieza manualmente.')
    } catch (error) {
      if (sigue()) this.sinTicket('No se pudo leer. Elígelo otra vez, o captura la pieza manualmente.', error)
    }
  }

  private sinTicket(mensaje: string, error?: unknown) {
    // Nobody has typed that: whoever leaves has nothing to save.
    this.f.completar('venta', '')
    this.quitarTicket()
    mostrarAviso('Ticket', mensaje, { error })
  }

  private tomarTicket({ venta, pagado, enCinta }: NonNullable<Awaited<ReturnType<typeof leerPagado>>>) {
    this.venta = venta
    this.pagado = pagado
    this.enCinta = enCinta
    const uuid = venta.idUuid
    const { venta: antes, entra } = this.f.datos
    const eraOtro = antes !== '' && antes !== uuid
    this.f.cambiar('venta', uuid)
    if (eraOtro) this.f.cambiar('cliente', '')
    // In another ticket, and in this one once it is changed, something else stands in that place.
    if (
      entra.de &&
      (eraOtro || !this.piezas.some(({ de, nombre }) => de === entra.de && nombre === entra.nombre))
    )
      this.f.cambiar('entra', NADA)
    if (eraOtro) this.f.cambiar('forma', '')
    // What the ticket says by itself is nothing that would be lost, unless somebody has begun.
    const anotar = this.f.tocado ? this.f.cambiar : this.f.completar
    const cliente = venta.idCliente && buscarLocalId('cliente', venta.idCliente)
    if (cliente) anotar('cliente', cliente)
    const [unica, otra] = this.piezas
    if (!unica || otra || this.f.datos.entra.nombre) return
    this.devolver(unica, unica.cantidad, anotar)
    this.#supuesta = unica.de
  }

  /** That piece of the ticket comes back: all that he has of it, until somebody says how many. */
  devolver(
    { de, articulo, variante, nombre, cantidad, precio: pagado }: Pieza,
    cuantas = cantidad,
    anotar = this.f.cambiar,
  ): void {
    this.#supuesta = ''
    const precio = this.#acordado.entra.proponer(redondear2(pagado).toFixed(2))
    anotar('entra', {
      de,
      articulo,
      variante,
      nombre,
      cantidad: `${cuantas}`,
      precio,
    })
    this.marcarElectrica(articulo, anotar)
  }

  private marcarElectrica(uuid: string, anotar = this.f.cambiar) {
    const articulo = buscar('ListaArticulos').porUuid(uuid)
    // One that the catalogue doesn't know isn't what was chosen before it.
    anotar('electrica', articulo !== undefined && esElectrica(articulo))
  }

  marcarDanada(danada: boolean): void {
    const { motivo, danada: antes } = this.f.datos
    this.f.cambiar('danada', danada)
    if (motivo === motivoHabitual(antes)) this.f.cambiar('motivo', motivoHabitual(danada))
  }

  /** Scanned: for the side where the cursor is, else first what comes back, as his ticket has it, then what he gets for it. */
  async escanear(texto: string, enfocado?: 'entra' | 'sale'): Promise<void> {
    await cargarCodigos()
    const { codigo, exacto, articulos, variante } = leerCodigo(texto)
    const [articulo, otro] = exacto ? articulos : []
    const libre = (lado: 'entra' | 'sale') => !this.f.datos[lado].nombre.trim()
    const lado = ([enfocado, 'entra', 'sale'] as const).find(uno => uno && libre(uno)) ?? enfocado ?? 'sale'
    if (!articulo || otro)
      return mostrarAviso('Cambio', `Busca la pieza por su nombre: ${codigo} no es el código de una sola.`)
    const suya = this.piezas.find(
      pieza => pieza.articulo === articulo.idUuid && (!variante || pieza.variante === variante.idUuid),
    )
    // What he brings is scanned also where it stands there already, as the only piece of his ticket.
    const confirmada = enfocado !== 'sale' && suya !== undefined && suya.de === this.#supuesta
    if (suya && (lado === 'entra' || confirmada)) this.devolver(suya, Math.min(1, suya.cantidad))
    else await this.elegir(lado, articulo, variante)
  }

  /**
   * A product of the catalogue for one of the two sides: for what he paid where it is of his ticket, else for what it costs today.
   * `dePaso`, while somebody only goes on to the next field, a price that was typed holds. False where he didn't say which size.
   */
  async elegir(
    lado: 'entra' | 'sale',
    articulo: Articulo,
    leida?: VarianteProducto,
    dePaso = false,
  ): Promise<boolean> {
    const suyas = this.piezas.filter(
      pieza =>
        lado === 'entra' && pieza.articulo === articulo.idUuid && (!leida || pieza.variante === leida.idUuid),
    )
    const unica = suyas.length === 1 ? suyas[0] : undefined
    const variante = leida ?? (unica ? undefined : await elegirVariante(articulo))
    if (variante === 'cancelada') return false
    const acordado = this.#acordado[lado]
    // Asked late: he may be typing it right now.
    const dicho = () => dePaso && acordado.dicho(articulo.idUuid, this.f.datos[lado].precio)
    const suya = unica ?? suyas.find(pieza => pieza.variante === (variante?.idUuid ?? ''))
    if (suya) {
      const precio = dicho()
      this.devolver(suya, Math.min(leerLado(this.f.datos.entra).cantidad || 1, suya.cantidad))
      if (precio) this.escribir('entra', { precio })
      return true
    }
    // They tell which part is electrical.
    await obtenerRefacciones().fichas.carga
    const otraTalla = lado === 'sale' && this.valeLoMismo(articulo, variante?.idUuid)
    const precioDe = await preciosDelCliente(this.f.datos.cliente)
    const propuesto = otraTalla ? this.f.datos.entra.precio : precioDe(articulo, 1, variante).toFixed(2)
    const precio = dicho() || propuesto
    acordado.proponer(propuesto)
    const suyo = {
      articulo: articulo.idUuid,
      variante: variante?.idUuid ?? '',
      nombre: nombreConVariante(nombreConClave(articulo), variante),
      precio,
    }
    this.f.cambiar(lado, { ...this.f.datos[lado], ...suyo, de: '' })
    if (lado === 'entra') this.marcarElectrica(articulo.idUuid)
    else this.f.cambiar('perdida', false)
    return true
  }

  /** Another one of what he brings, or another size of it: he needn't pay again what an offer had taken off. */
  private valeLoMismo(articulo: Articulo, variante = ''): boolean {
    const { entra } = this.f.datos
    const hoy = (uuid: string) => precioHoy(articulo, 1, obtenerListaVariantes().porUuid(uuid)).pagado
    return entra.articulo === articulo.idUuid && hoy(entra.variante) === hoy(variante)
  }

  /** Whose name is typed over is something else from then on. */
  escribir(lado: 'entra' | 'sale', cambios: Partial<LadoCambio>): void {
    const antes = this.f.datos[lado]
    if (lado === 'entra') this.#supuesta = ''
    const otra = 'nombre' in cambios && { de: '', articulo: '', variante: '' }
    if (otra) this.#acordado[lado].dejar(antes.articulo, antes.precio)
    this.f.cambiar(lado, { ...antes, ...otra, ...cambios })
  }

  private revisar(datos: DatosCambio): Falla<DatosCambio> | undefined {
    const { entra, sale, motivo, electrica } = datos
    // Without it nobody knows what he has of it, nor what he paid.
    if (datos.venta && !this.venta)
      return { campo: 'entra', mensaje: 'El ticket aún no se ha leído. Inténtalo en un momento.' }
    const faltan = 'Indica la pieza devuelta y el motivo.'
    if (!entra.nombre.trim()) return { campo: 'entra', mensaje: faltan }
    for (const [campo, lado] of [
      ['entra', entra],
      ['sale', sale],
    ] as const) {
      if (!lado.nombre.trim()) continue
      const { cantidad } = leerLado(lado)
      if (!(cantidad > 0)) return { campo, mensaje: 'Escribe cuántas son, más de 0' }
      if (!((leerDinero(lado.precio) ?? -1) >= 0)) return { campo, mensaje: 'Escribe cuánto cuesta cada una' }
    }
    if (!motivo.trim()) return { campo: 'motivo', mensaje: faltan }
    const { venta, forma, queEntra, queSale } = this
    const falla = fallaDelTicket({ venta, entra: queEntra, sale: queSale, forma }, this.enCinta)
    if (falla) return { campo: 'entra', mensaje: falla }
    return electrica && reglasRefaccionaria().reglaElectrica === 'prohibido'
      ? {
          campo: 'entra',
          mensaje: 'Política del negocio: no se aceptan devoluciones en partes eléctricas.',
        }
      : undefined
  }

  private get queEntra(): Pieza {
    const { entra } = this.f.datos
    const { cantidad, precio: escrito } = leerLado(entra)
    const deTicket = this.piezas.find(({ de }) => de === entra.de)
    const precio = deTicket && escrito === redondear2(deTicket.precio) ? deTicket.precio : escrito
    if (deTicket)
      return { ...deTicket, cantidad, precio, sinIva: (deTicket.sinIva * precio) / (deTicket.precio || 1) }
    const linea = this.lineaDe(entra)
    const { articulo, costo } = linea
    const variante = linea.variante || undefined
    return { ...linea, mercancia: articulo ? [{ articulo, cantidad: 1, costo, variante }] : [] }
  }

  /** What was only named, and work that was done, is on no shelf. */
  get entraEnExistencia(): boolean {
    return this.queEntra.mercancia.some(({ articulo }) => enAlmacen(articulo))
  }

  private get queSale(): LineaCambio | undefined {
    const { entra, sale } = this.f.datos
    if (!sale.nombre.trim()) return undefined
    const linea = this.lineaDe(sale)
    const igual = sale.articulo && sale.articulo === entra.articulo && sale.precio === entra.precio
    if (!igual) return linea
    const { precio, sinIva, promocion, rebajado } = this.queEntra
    return { ...linea, precio, sinIva, promocion, rebajado }
  }

  private lineaDe(lado: LadoCambio): LineaCambio {
    const { articulo: uuid, variante, nombre } = lado
    const { cantidad, precio } = leerLado(lado)
    const articulo = buscar('ListaArticulos').porUuid(uuid)
    const neto = precioSinIva(precio)
    return {
      de: '',
      articulo: uuid,
      variante,
      nombre: nombre.trim(),
      cantidad,
      precio,
      vendedor: nombreUsuario(),
      promocion: '',
      rebajado: 0,
      sinIva: articulo ? netoDeLista(neto, articulo) : neto,
      costo: articulo ? (costoDePieza(articulo, variante) ?? 0) : 0,
      lotes: [],
    }
  }

  /** Whoever has to agree does so here, before anything moves; nothing where somebody went back. */
  private async guardar(datos: DatosCambio, idUuid: string): Promise<Cambio | undefined> {
    const { venta, diferencia } = this
    const entra = this.queEntra
    const sale = this.queSale
    if (venta && !(await aceptaConFactura([venta], CON_FACTURA))) return undefined
    const electrica = datos.electrica
      ? await pedirPermiso('acc.cambios.electrico', {
          titulo: 'Devolución de parte eléctrica',
          lineas: [entra.nombre],
          mensaje: 'Las partes eléctricas requieren autorización del encargado o administrador.',
        })
      : undefined
    if (datos.electrica && !electrica) return undefined
    if (sale && !(await this.puedeSalir(sale, entra))) return undefined
    const reembolso = diferencia < 0 ? await this.seDevuelve(-diferencia, entra) : undefined
    if (diferencia < 0 && !reembolso) return undefined
    this.#permiso = reembolso
    const series = await this.seriesDe(entra, sale)
    if (!series) return undefined
    const pago =
      diferencia > 0
        ? await elegirFormaPago({ titulo: 'Diferencia', total: diferencia, sinFactura: true })
        : undefined
    if (diferencia > 0 && !pago) return undefined
    this.vuelto = pago?.cambio ?? 0
    const cambio = await registrarCambio({
      idUuid,
      venta,
      entra,
      sale,
      pago,
      series,
      cliente: datos.cliente,
      danada: datos.danada,
      forma: this.forma,
      nombreCliente: venta ? compradorDe(venta) : '',
      motivo: datos.motivo.trim(),
      vehiculo: datos.vehiculo.trim(),
      autorizo: [...new Set([electrica, reembolso].map(permiso => permiso?.constancia))]
        .filter(Boolean)
        .join(' · '),
    })
    if (!sale && datos.perdida)
      await anotarVentaPerdida({
        consulta: entra.nombre,
        idProducto: entra.articulo,
        nombreCliente: cambio.nombreCliente,
        precioReferencia: entra.precio,
        vehiculoResumen: datos.vehiculo.trim(),
        notas: `Sin reemplazo tras devolución ${cambio.folio}: ${cambio.motivo}`,
      })
    return cambio
  }

  /** What his card gets back is only noted: where the terminal had charged it, the money has to be sent there, too. */
  async reembolsarTarjeta(cambio: Cambio): Promise<void> {
    const monto = devueltoATarjeta(cambio)
    if (monto > 0 && this.venta && this.#permiso)
      await ofrecerReembolsos(this.venta, this.#permiso, { monto })
  }

  /** The same questions as at the till: is it there, and for less than it costs? */
  private async puedeSalir(sale: LineaCambio, entra: Pieza): Promise<boolean> {
    const articulo = buscar('ListaArticulos').porUuid(sale.articulo)
    if (!articulo) return true
    const { idArticulo, nombre } = articulo
    const haySuficiente = await verificarSalidas([
      { idArticulo, nombre, cantidad: sale.cantidad, idVariante: sale.variante || undefined },
    ])
    const pagada = sale.cantidad <= entra.cantidad && sale.precio >= entra.precio
    if (pagada && this.valeLoMismo(articulo, sale.variante)) return haySuficiente
    return haySuficiente && (await acordarPrecios([sale], await preciosDelCliente(this.f.datos.cliente)))
  }

  private async seDevuelve(monto: number, entra: Pieza) {
    if (!(await alcanzaLaCaja(this.reembolso.EFECTIVO, 'El reembolso'))) return undefined
    const lineas = [entra.nombre, `A favor del cliente: ${formatearDinero(monto)}`]
    return pedirPermiso('acc.ventas.cancelar', { titulo: 'Devolver dinero', lineas })
  }

  private async seriesDe(entra: Pieza, sale?: LineaCambio) {
    const lista = obtenerSeries()
    await lista.carga
    const vendidas = this.venta
      ? idsConUnidas(this.venta)
          .flatMap(uuid => lista.por('venta', uuid))
          .filter(({ idArticulo }) => idArticulo === entra.articulo)
      : []
    const pedir = async (
      { articulo: uuid, cantidad }: LineaCambio,
      como: typeof pedirSeriesDeAqui = pedirSeries,
    ) => {
      const articulo = buscar('ListaArticulos').porUuid(uuid)
      return articulo?.controlaSerie ? como(articulo, cantidad) : []
    }
    const entran =
      vendidas.length && vendidas.length <= entra.cantidad
        ? vendidas.map(({ serie }) => serie)
        : await pedir(entra)
    const salen = entran && (sale ? await pedir(sale, pedirSeriesDeAqui) : [])
    return entran && salen && { entran, salen }
  }
}
