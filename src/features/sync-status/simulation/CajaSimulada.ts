/*
 * Plays one till of a shop: real services over a test database do random work, and the outcome can
 * be laid beside that of another till. Opening comes first, since it fills the fields and the
 * registry in which the services find each other. Jobs then draw their choices from the number
 * source given to the constructor, and changes travel through the cloud or, where a network was
 * given, through the LAN server and its link. A photo finally gathers what the till shows, keyed
 * by UUID. Dying closes the platform and opens the same folder again, while the object keeps its
 * counters.
 */
import type { Articulo } from '#business/article/Articulo'
import type { Cliente } from '#business/customer/Cliente'
import { estaAnulado, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { estaCancelada, esVenta, seDebe, sigueAbierta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { ListaLotes, obtenerLotes } from '#business/goods/ListaLotes'
import type { Proveedor as ProveedorReal } from '#business/supplier/Proveedor'
import { asignarNumero, nuevoUuid, uuidDeNombre } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { EnlaceLan } from '#data/lan/EnlaceLan'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ListaSucursales, type Sucursal } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import type { MonitorConexion } from '#data/sync/MonitorConexion'
import type { NubeSync } from '#data/sync/NubeSync'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { juntarReceptores, type Receptores } from '#data/sync/Receptor'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { aplicarSaldoFavor, reembolsable, registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { type CargoCapturado, leerCargo } from '#features/accounts/tape/leerCargo'
import { leerRenglones, type RenglonCinta } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, corregirRenglon, quitarRenglon } from '#features/accounts/tape/renglones'
import { renglonesSaldados } from '#features/accounts/tape/renglonesSaldados'
import type { Subgrupo } from '#features/accounts/tape/subgrupos'
import { cambiarIva, fusionar, guardarPagados, seFusiona } from '#features/accounts/tape/subgrupos'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { recibirArticulos, recibirConfiguracion } from '#features/catalogue/recibirArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { recibirClientes } from '#features/customers/recibirClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { cambiarEstadoCotizacion } from '#features/sales/changes/cotizacionAbierta'
import { guardarCredito } from '#features/sales/changes/guardarCredito'
import { recibirCotizaciones } from '#features/sales/cotizacionesComunes'
import { LineasVendidas } from '#features/sales/LineasVendidas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { NotasCliente } from '#features/sales/payments/NotasCliente'
import { recibirAbonos, recibirVentas } from '#features/sales/recibirVentas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { type NuevoDocumento, ServicioVentas } from '#features/sales/ServicioVentas'
import {
  activarSucursal,
  crearSucursal,
  eliminarSucursal,
} from '#features/settings/branches/cambiarSucursales'
import { reponerRechazadas } from '#features/settings/branches/reponerRechazadas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { ControladorTraspaso } from '#features/warehouse/transfers/ControladorTraspaso'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import type { ContestacionHttp, PeticionHttp } from '#platform/ServidorHttp'
import { buscar, registrar } from '#registry'
import { leerCuentas, sumarCortes } from './leerCuentas'
import { momentoDeIngreso, surtirTienda, trabajarConDinero } from './trabajarConDinero'

/**
 * Used as a whole number from 0 up to, but not including, the limit: with 3 it gives 0, 1 or 2.
 * For an empty list the limit is 0, and whatever comes back then finds no element, so callers
 * check for undefined.
 */
type Azar = (hasta: number) => number

/** The shop's own network, as one till sees it. */
export interface RedSimulada {
  modo: 'servidorLocal' | 'estacionLan'
  /**
   * This function and the next are taken out of the object before they are called, so neither may
   * rely on "this".
   */
  conInternet(): boolean
  /** Asks the server something. */
  pedir(peticion: PeticionHttp): Promise<ContestacionHttp>
}

/**
 * The UUID is derived from a fixed name, so every till means the same supplier without having to
 * exchange him first. Only these three fields exist, and the cast hides that from the compiler.
 */
const proveedorDePrueba = {
  idUuid: uuidDeNombre('proveedor de prueba'),
  nombre: 'NORTE',
  deuda: 0,
} as ProveedorReal

/**
 * Moves only the till: the branch it works in is a preference, and no goods change place.
 */
const operarEn = ({ idUuid }: Sucursal) => buscar('PreferenciasApp').cambiar({ sucursalOperativa: idUuid })

/** One till of a shop, with the real services on a database of its own. */
export class CajaSimulada {
  /**
   * These fields are filled by abrir, not by the constructor, and replaced each time it runs.
   * Before that, every method that reads them fails.
   */
  private abierta!: Awaited<ReturnType<typeof abrirBaseDePrueba>>
  private articulos!: ListaArticulos
  private clientes!: ListaClientes
  private ventas!: ListaVentas
  private vendidas!: LineasVendidas
  private sucursales!: ListaSucursales
  private proveedores!: ListaProveedores
  private sync!: ServicioSincronizacion
  /**
   * Both are set only if the till was given a network. Without one, atender and intercambiar have
   * nothing to call.
   */
  private servidor!: ServidorLocalLan
  private enlace!: EnlaceLan
  /** How often it died. */
  muertes = 0
  /** Sales that the user was told are saved. */
  readonly confirmadas = new Set<string>()

  constructor(
    private nube: NubeSync,
    private n: Azar,
    private red?: RedSimulada,
  ) {}

  /**
   * The default folder is that of the run before. It is undefined at the first opening, and after
   * a death it leads the new services back to the data the old ones left.
   */
  async abrir(carpeta = this.abierta?.plataforma.carpeta): Promise<this> {
    this.abierta = await abrirBaseDePrueba({ carpeta, empresa: 'tienda' })
    registrar('PreferenciasApp', new PreferenciasApp())
    registrar('EstadoSesion', new EstadoSesion()).abrirSesionNube('t', {
      idUsuario: 1,
      usuario: 'ana',
      rol: 'dueno',
    })
    registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
    this.sucursales = registrar('ListaSucursales', new ListaSucursales())
    this.articulos = registrar('ListaArticulos', new ListaArticulos())
    this.clientes = registrar('ListaClientes', new ListaClientes())
    this.ventas = registrar('ListaVentas', new ListaVentas())
    // From the start: what reports add up follows each change.
    this.vendidas = registrar('LineasVendidas', new LineasVendidas())
    registrar('ServicioVentas', new ServicioVentas())
    registrar('ServicioCaja', new ServicioCaja())
    this.proveedores = registrar('ListaProveedores', new ListaProveedores())
    registrar('ListaLotes', new ListaLotes())
    // Each kind of record has its receiver. Quotes arrive under the configuration, which is why
    // that entry joins two of them. The cloud service and both LAN ends get this same object, so a
    // record is taken in alike whichever way it comes.
    const receptores = {
      productos: recibirArticulos,
      configuracion: juntarReceptores(recibirConfiguracion, recibirCotizaciones),
      clientes: recibirClientes,
      ventas: recibirVentas,
      abonos: recibirAbonos,
    }
    this.sync = registrar('ServicioSincronizacion', new ServicioSincronizacion(receptores, this.nube))
    if (this.red) await this.enRed(this.red, receptores)
    // Jobs pick from the lists at random, so the till is handed over only once these are filled.
    await this.leidas()
    return this
  }

  /**
   * Puts the simulated network in place of HTTP and of the connection monitor, then sets the
   * till's LAN mode. The server and the link are both created whatever the mode is.
   */
  private async enRed({ modo, conInternet, pedir }: RedSimulada, receptores: Receptores) {
    const { http } = this.abierta.plataforma
    // Turns an HTTP request into a call of pedir and its answer back into bytes. Only path and
    // query are passed on, so the host in the address decides nothing. A body that isn't JSON
    // arrives as empty text, and a query key given twice keeps its last value.
    http.pedir = async ({ metodo, url, cuerpo }) => {
      const { pathname: ruta, searchParams } = new URL(url)
      const texto = cuerpo?.tipo === 'json' ? JSON.stringify(cuerpo.valor) : ''
      const consulta = Object.fromEntries(searchParams)
      const contestado = await pedir({ metodo, ruta, consulta, cuerpo: texto })
      const bytes = new TextEncoder().encode(JSON.stringify(contestado.cuerpo))
      return { estado: contestado.estado, encabezados: {}, cuerpo: bytes }
    }
    const nada = () => {}
    registrar('MonitorConexion', {
      iniciarSync: nada,
      fallarSync: nada,
      terminarSyncOk: nada,
      reportarProgreso: nada,
      comprobar: async () => true,
      desfaseReloj: 0,
      // A getter, so that each reading asks the simulation again. A plain value would freeze the
      // state at the moment of opening.
      get enLinea() {
        return conInternet()
      },
    } as unknown as MonitorConexion)
    const red = registrar('ServicioRedLocal', new ServicioRedLocal())
    await red.cargar()
    // The mode is saved on the first opening. After a restart the loaded configuration already has
    // it, and nothing is written.
    if (red.config.modo !== modo) await red.guardar({ ...red.config, modo, hostServidor: 'caja1' })
    this.servidor = new ServidorLocalLan(receptores)
    this.enlace = new EnlaceLan(receptores)
  }

  /**
   * Only drops the mark that the till is up to date. Nothing is sent here.
   */
  alVolverInternet() {
    this.sync.alDia = false
  }

  /** As the shop's server. */
  atender = (peticion: PeticionHttp): Promise<ContestacionHttp> => this.servidor.atender(peticion)

  intercambiar = (): Promise<void> => this.enlace.intercambiar()

  /** Ends when its lists show what it has. */
  leidas = () =>
    Promise.all(
      [
        this.sucursales,
        this.articulos,
        this.clientes,
        this.ventas,
        this.proveedores,
        obtenerIngresos().ingresos,
        obtenerLotes(),
      ].map(lista => lista.carga),
    )

  get carpeta(): string {
    return this.abierta.plataforma.carpeta
  }

  /** The program dies, whatever it was doing, and is started again. */
  async morir() {
    // The platform is closed without waiting for work still under way, and abrir then builds new
    // services on the same folder. The set of confirmed sales lives on this object and survives,
    // so it can still be told afterwards which sales had been promised.
    this.muertes++
    await this.abierta.plataforma.cerrar()
    await this.abrir()
  }

  /**
   * Left to chance, it also fetches in two cases out of three. A caller that passes bajar draws no
   * number, which shifts all later draws of the same source.
   */
  async sincronizar({ bajar = this.n(3) > 0 } = {}) {
    await this.sync.sincronizar({ bajar, forzar: true })
    await reponerRechazadas()
  }

  surtir = () => surtirTienda(this.n)
  trabajarConDinero = (como?: { aparte: boolean }) => trabajarConDinero(this.n, como)
  leerCuentas = leerCuentas
  /**
   * The cut is registered before the sums are read, so the result includes it.
   */
  cortar = async () => {
    await buscar('ServicioCaja').registrarCorte({} as never)
    return sumarCortes()
  }

  /** Somebody types on a customer's tape, puts a line right or takes one away; a rent that falls due is charged at all tills. */
  async anotarEnCinta() {
    // One draw from 0 to 11 decides: 0 removes a line, 1 corrects one, 2 pays, 3 charges a rent, 4
    // to 6 add a line and 7 to 11 go to ordenarCinta. If 0 or 1 finds no fitting line, it ends as
    // a rent too.
    const cliente = this.clientes.todos[this.n(this.clientes.todos.length)]
    if (!cliente) return
    const permiso = {} as never
    const renglones = await leerRenglones(cliente)
    const renglon = renglones[this.n(renglones.length)]
    // From 0.01 to 90.00: a draw of 1249 gives 12.50.
    const monto = (this.n(9000) + 1) / 100
    const cargo = { ...leerCargo(`${monto} recarga`), grupo: 'Otros' }
    const que = this.n(12)
    if (que > 6) return this.ordenarCinta(cliente, renglones, que)
    if (que === 0 && renglon) return quitarRenglon(renglon, permiso)
    // Payments stand on the tape as negative amounts, so this check keeps them from being turned
    // into charges.
    if (que === 1 && renglon && renglon.monto > 0) return corregirRenglon(renglon, cargo, permiso)
    if (que === 2) return this.abonarACinta(cliente, { ...cargo, monto: -monto })
    if (que > 3) return agregarRenglon(cliente, cargo)
    // The id comes from the customer and one of three numbers, not from chance. Two tills that
    // charge the same rent therefore write the same id, and it can be recognised as one line.
    const renta = uuidDeNombre(`renta:${cliente.idUuid}:${this.n(3)}`)
    return agregarRenglon(cliente, { ...leerCargo('300 renta'), grupo: 'Renta', id: renta, cargoAuto: renta })
  }

  /** With what is kept for him, where that is enough. */
  private async abonarACinta(cliente: Cliente, abono: CargoCapturado & { grupo: string }) {
    // The line carries a negative amount, while the balance is compared with a positive one. For a
    // line of -25 and a balance of 20, 20 < 25 holds and it is paid in cash; with a balance of 25
    // the balance pays.
    const monto = -abono.monto
    if (cliente.saldoFavor < monto) return agregarRenglon(cliente, { ...abono, metodoPago: 'EFECTIVO' })
    // The id is made beforehand because the use of the balance and the tape line must both carry
    // it.
    const id = nuevoUuid()
    const aplicado = await aplicarSaldoFavor([{ id, monto }], cliente.idCliente, 'Cinta')
    return agregarRenglon(cliente, { ...abono, id, metodoPago: METODO_SALDO_FAVOR }, undefined, [aplicado])
  }

  /** Notes and subgroups become one, VAT comes and goes, goods are taken, what is paid is put away, all is paid at once. */
  private async ordenarCinta(cliente: Cliente, renglones: readonly RenglonCinta[], que: number) {
    const permiso = {} as never
    // Joins at most two notes still owed, and the rent lines, into the group "Otros". Quotes,
    // cancelled sales and paid notes are filtered out first. The subgroup is a cast with just the
    // name and the lines.
    if (que === 7) {
      const notas = this.ventas
        .deCliente(cliente.idCliente)
        .filter(venta => esVenta(venta) && !estaCancelada(venta) && seDebe(venta) && seFusiona(venta))
      const renta = renglones.filter(({ grupo }) => grupo === 'Renta')
      const subgrupos = [{ nombre: 'Renta', todos: renta } as unknown as Subgrupo]
      return fusionar(cliente, { subgrupos, notas: notas.slice(0, 2) }, 'Otros')
    }
    if (que === 8) return cambiarIva(cliente, 'Otros', this.n(2) === 1, permiso)
    // Lines already put away are left out before the paid ones are looked for.
    if (que === 9) return guardarPagados(cliente, renglonesSaldados([renglones.filter(uno => !uno.guardado)]))
    if (que === 10) return new NotasCliente(cliente).liquidarTodo('EFECTIVO')
    const articulo = this.articulos.todos[this.n(this.articulos.todos.length)]
    if (!articulo) return
    const id = nuevoUuid()
    // One to three pieces are taken under the id the new line will have. What this yields is
    // handed on with the line, so that the goods taken and the charge go together.
    const { articulo: suyo, partes } = await sacarArticulo({ articulo, piezas: this.n(3) + 1 }, id)
    return agregarRenglon(
      cliente,
      { ...leerCargo('58 piezas'), grupo: 'Otros', id, articulo: suyo },
      undefined,
      partes,
    )
  }

  /**
   * Does one random job. The first matching branch wins, so the order counts: a missing product,
   * customer or supplier is created before anything else, which lets an empty till fill itself and
   * assures the later branches of all three. Draws 14 to 18 sell, and so do 8 to 12 when no
   * suitable sale was drawn.
   */
  async trabajar() {
    const tarea = this.n(21)
    const una = <T>(lista: readonly T[]): T | undefined => lista[this.n(lista.length)]
    const [articulo, cliente, proveedor] = [
      una(this.articulos.todos),
      una(this.clientes.todos),
      una(this.proveedores.todos),
    ]
    const venta = una(this.ventas.todos)
    if (!articulo || tarea === 0) {
      const cual = this.n(1000)
      // Even numbers make perishable products, so that goods of both kinds turn up. The opening
      // stock lies between 0 and 49.
      return new ServicioArticulos().crearArticuloLocal(
        { nombre: `Artículo ${cual}`, precioVenta: this.n(100) + 1, perecedero: cual % 2 === 0 },
        { deltaStock: this.n(50) },
      )
    }
    if (!cliente || tarea === 1)
      return new ServicioClientes().crearClienteLocal({ aliasCliente: `CLIENTE ${this.n(1000)}` })
    if (!proveedor || tarea === 2)
      return this.proveedores.guardar(this.proveedores.nuevo({ nombre: `Proveedor ${this.n(99)}` }))
    if (tarea === 3)
      return new ServicioArticulos().actualizarArticuloSinConexion(
        articulo,
        this.n(2) ? { precioVenta: this.n(100) + 1 } : { notasInternas: `Nota ${this.n(1000)}` },
      )
    if (tarea === 4)
      return new ServicioClientes().guardarCliente(cliente, {
        telefonoCliente: String(5550000000 + this.n(9999)),
      })
    // Four times out of five the supplier gets another telephone, otherwise he is deleted.
    if (tarea === 5)
      return this.n(5)
        ? this.proveedores.guardar({ ...proveedor, telefono: String(this.n(9999)) }, proveedor)
        : this.proveedores.borrar([proveedor])
    // The change runs from -10 to 10, zero included.
    if (tarea < 8) return registrarAjusteStock([{ articulo, delta: this.n(21) - 10 }], 'CONTEO')
    if (tarea < 10 && venta) return this.cambiar(venta.idUuid)
    if (tarea < 13 && venta && venta.saldoPendiente > 0 && venta.estadoDocumento !== 'CANCELADA') {
      // Pays 5, or the rest if less is owed: of 12 it pays 5, of 3.20 it pays 3.20. The customer's
      // balance is used if it covers that amount. A sale without a known customer counts as having
      // none and is paid in cash.
      const monto = Math.min(venta.saldoPendiente, 5)
      const { saldoFavor = 0 } = this.clientes.porNumero(venta.idCliente ?? 0) ?? {}
      return registrarAbono(venta, { monto, metodoPago: saldoFavor >= monto ? 'SALDO_FAVOR' : 'EFECTIVO' })
    }
    if (tarea === 13) {
      // A refund always takes the whole refundable amount and is possible only if there is one. A
      // deposit is between 1 and 20.
      const libre = reembolsable(cliente)
      const tipo = libre > 0 && this.n(2) ? 'REEMBOLSO' : 'DEPOSITO'
      const monto = tipo === 'DEPOSITO' ? this.n(20) + 1 : libre
      return registrarSaldoFavor(cliente, { tipo, monto, metodoPago: 'EFECTIVO', nota: '' })
    }
    if (tarea === 19) return this.mover(articulo)
    if (tarea === 20) return this.entreSucursales(articulo)
    return this.vender(cliente.idCliente)
  }

  /** Two records turn out to be one product; whichever till sees it, the older one stays. */
  async unir() {
    const { todos } = this.articulos
    const una = () => todos[this.n(todos.length)]
    // The smaller UUID stays. Both tills know the same UUIDs, so if each merges the same pair on
    // its own, they agree on which record is left.
    const [queda, sobra] = [una(), una()].sort((a, b) => (a && b && a.idUuid < b.idUuid ? -1 : 1))
    // Both draws may hit the same product, and then nothing is merged. The data kept may come from
    // either record, whichever of them stays.
    if (queda && sobra && queda !== sobra)
      await new ServicioArticulos().unirArticulos([{ queda, sobra, datos: this.n(2) ? queda : sobra }])
  }

  /** Somebody tidies up the catalogue: products are changed, go, and come back. */
  async ordenarCatalogo() {
    const servicio = new ServicioArticulos()
    const { todos } = this.articulos
    const articulo = todos[this.n(todos.length)]
    const que = this.n(8)
    // Draws 0 and 1 bring a deleted product back. If there is none they fall through and hide one,
    // as 2 and 3 do.
    const eliminados = que < 2 ? await servicio.eliminados() : []
    const eliminado = eliminados[this.n(eliminados.length)]
    if (eliminado) return servicio.recuperarArticulos([eliminado])
    // With fewer than four products one is created instead, so hiding can't empty the catalogue.
    if (!articulo || todos.length < 4)
      return servicio.crearArticuloLocal({ nombre: `Artículo ${this.n(1000)}`, precioVenta: 5 })
    if (que < 4) return servicio.ocultarArticulos([articulo])
    // One time in four the note is cleared, so that an emptied field has to travel as well.
    const notasInternas = this.n(4) ? `Nota ${this.n(1000)}` : ''
    // Some have the same cents and other decimals.
    const monto = () => 5 + this.n(9) / 1000
    // Draws 4 and 7 change the sale price, 5 the purchase price and 6 the note. All three
    // candidates are built before one is picked, so two amounts are drawn whatever the choice.
    return servicio.actualizarArticuloSinConexion(
      articulo,
      [{ notasInternas }, { precioVenta: monto() }, { precioCompra: monto() }][que % 3]!,
    )
  }

  /** The shop opens another branch, the till moves there, or goods do. */
  private async entreSucursales(articulo: Articulo) {
    await this.sucursales.carga
    const { activas } = this.sucursales
    // Until three branches are active, this opens another. After that 0 closes one, 1 deletes it
    // unless it is MATRIZ, 2 to 4 move the till there, and 5 to 7 try a transfer. Draw 1 on MATRIZ
    // moves the till.
    if (activas.length < 3) return crearSucursal(`Sucursal ${this.n(1000)}`)
    const una = activas[this.n(activas.length)]!
    const que = this.n(8)
    if (que === 0) return activarSucursal(una, false)
    if (que === 1 && una.idUuid !== MATRIZ) return eliminarSucursal(una)
    if (que < 5) return operarEn(una)
    const traspaso = new ControladorTraspaso()
    await traspaso.empezar({ origen: una.idUuid })
    traspaso.renglones.agregar(articulo, 1)
    // One piece is sent only if the ledger shows at least one at the origin. Otherwise the form is
    // closed with nothing saved.
    const hay = await existenciasPorSucursal([articulo.idUuid])
    if (hay(articulo.idUuid, una.idUuid) >= 1) await traspaso.f.guardar()
    traspaso.alCerrar()
  }

  /** What each branch has of a product, wherever this till stands. */
  private async existencias() {
    // Also a check: for the branch where the till stands, the list and the ledger must agree
    // within 0.001, which allows for rounding of decimals. If they don't, it throws, and foto
    // fails with it.
    const uuids = this.articulos.todos.map(({ idUuid }) => idUuid)
    const existencia = await existenciasPorSucursal(uuids)
    // Sorted, so that the same position in the result means the same branch at every till.
    const sucursales = this.sucursales.sucursales.map(({ idUuid }) => idUuid).sort()
    const aqui = this.sucursales.aqui.idUuid
    for (const { idUuid, stock } of this.articulos.todos)
      if (Math.abs(existencia(idUuid, aqui) - stock) > 0.001)
        throw new Error(`La lista dice ${stock} de ${idUuid}, el libro ${existencia(idUuid, aqui)}`)
    return (uuid: string) => sucursales.map(sucursal => existencia(uuid, sucursal))
  }

  /** Goods come from a supplier, go back to him, or never came after all. */
  private async mover(articulo: Articulo) {
    const proveedor = proveedorDePrueba
    const cantidad = this.n(9) + 1
    const { ingresos } = obtenerIngresos()
    await ingresos.carga
    const ingreso = ingresos.todos[this.n(ingresos.todos.length)]
    // Draw 0 cancels a receipt if there is one, and 1 returns goods. All else, including 0 without
    // receipts, brings in 1 to 9 pieces.
    const que = this.n(4)
    if (que === 0 && ingreso) return obtenerIngresos().cancelarIngreso(ingreso, {} as never)
    if (que === 1)
      return obtenerDevoluciones().registrar({
        proveedor,
        motivo: '',
        referencia: '',
        descontarDeuda: false,
        lineas: [{ articulo, cantidad, series: [] }],
      })
    return obtenerIngresos().crearIngreso(
      {
        idProveedor: proveedor.idUuid,
        aCredito: false,
        fecha: momentoDeIngreso(),
        ...SIN_PAPELES,
        conIva: true,
        lineas: [{ articulo, cantidad, costo: this.n(9) + 1, nota: '' }],
      },
      { via: 'derecho' } as never,
    )
  }

  /**
   * Needs at least one product in the list, which its callers see to. Passing aCredito spares the
   * draw for it.
   */
  private documento(idCliente: number, aCredito = this.n(2) === 1): NuevoDocumento {
    const lineas = Array.from({ length: this.n(3) + 1 }, () => {
      const articulo = this.articulos.todos[this.n(this.articulos.todos.length)]!
      const { idArticulo, nombre, precioVenta } = articulo
      // Takes the first batch that still has goods. Where there is none, the line goes without a
      // batch.
      const linea = {
        idArticulo,
        idLote: obtenerLotes().quedan(articulo)[0]?.idUuid,
        nombreArticulo: nombre,
        precioUnitario: precioVenta,
        cantidad: this.n(4) + 1,
      }
      return leerLineaDocumento(linea)
    })
    const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
    return {
      uuid: nuevoUuid(),
      lineas,
      totales,
      idCliente,
      nombreCliente: 'x',
      descripcion: '',
      notas: '',
      aCredito,
    }
  }

  private async vender(idCliente: number) {
    const venta = await new ServicioVentas().crearVenta(this.documento(idCliente))
    // Noted only after the service has answered. A sale cut off by a death before that was never
    // promised, so its absence is no loss.
    this.confirmadas.add(venta.idUuid)
  }

  /** Somebody asks what it would cost, thinks it over, buys it, or doesn't: at whatever till he comes to. */
  async cotizar() {
    const cliente = this.clientes.todos[this.n(this.clientes.todos.length)]
    if (!cliente || !this.articulos.todos.length) return
    const ventas = new ServicioVentas()
    const abiertas = this.ventas.todos.filter(sigueAbierta)
    const abierta = abiertas[this.n(abiertas.length)]
    const cotizacion = abierta && (await ventas.cargarVentaLocal(abierta.idUuid))
    const documento = this.documento(cliente.idCliente)
    const que = this.n(5)
    // Without an open quote, or on 0, a new one is saved. Otherwise 1 cancels it, 2 rewrites it,
    // and 3 and 4 turn it into a sale with newly drawn lines, which may differ from those quoted.
    if (!cotizacion || que === 0) return ventas.guardarCotizacion(documento)
    if (que === 1) return cambiarEstadoCotizacion(cotizacion.idUuid, 'CANCELADA')
    if (que === 2) return ventas.guardarCotizacion(documento, cotizacion)
    const venta = await ventas.confirmarCotizacion(cotizacion, documento)
    this.confirmadas.add(venta.idUuid)
  }

  /** Takes a sale or a payment back, or gives a credit sale other lines. */
  private async cambiar(uuid: string) {
    const venta = await new ServicioVentas().cargarVentaLocal(uuid)
    const abono = venta?.abonos.find(a => !estaAnulado(a))
    const permiso = {} as never
    if (!venta) return
    // A payment still standing is taken back one time in three. Otherwise it is even odds between
    // new credit lines and cancelling.
    if (abono && this.n(3) === 0) return anularAbono(abono, permiso)
    if (this.n(2)) return guardarCredito(venta, this.documento(venta.idCliente ?? 0, true), permiso)
    return cancelarVenta(venta, permiso)
  }

  /** What the cloud hasn't taken yet. */
  enCola = () => this.abierta.base.consultar("SELECT op, estado, error FROM outbox WHERE estado <> 'hecho'")

  /** All that the user of this till sees, by UUID. */
  async foto() {
    // Sorting by UUID gives the same key order at every till, even where photos are compared as
    // text.
    const porId = <T extends { idUuid: string }>(lista: readonly T[], ver: (uno: T) => unknown[]) =>
      Object.fromEntries(
        lista.map(uno => [uno.idUuid, ver(uno)] as const).sort(([a], [b]) => (a < b ? -1 : 1)),
      )
    const { base } = this.abierta
    await this.leidas()
    const existencias = await this.existencias()
    // Holds UUIDs and values but none of the till's own numbers, which would differ between tills.
    // Debt and balance are shown as one figure: 30 owed with 10 kept reads 20, the same as 20 owed
    // and nothing kept.
    return {
      articulos: Object.fromEntries(
        this.articulos.todos
          .map(({ idUuid, nombre, precioVenta, precioCompra, notasInternas }) => [
            idUuid,
            { nombre, precioVenta, precioCompra, notasInternas, existencias: existencias(idUuid) },
          ])
          .sort() as [string, { existencias: number[] }][],
      ),
      clientes: porId(this.clientes.todos, c => [
        c.aliasCliente,
        c.telefonoCliente,
        c.deudaCliente - c.saldoFavor,
      ]),
      cintas: await this.cintas(),
      notasDobles: await this.notasDobles(),
      proveedores: porId(this.proveedores.todos, p => [p.nombre, p.telefono]),
      abonos: porId(
        this.ventas.abonos.filter(a => !estaAnulado(a.abono)),
        a => [a.abono.montoAbono, a.uuidVenta],
      ),
      lotes: await this.lotes(),
      ingresos: porId(obtenerIngresos().ingresos.todos, i => [i.totalCosto, i.cancelado]),
      ventas: porId(
        // A quote that was cancelled is still in the history of one till.
        this.ventas.todos.filter(v => esVenta(v) || sigueAbierta(v)),
        v => [v.tipoDocumento, v.total, v.estadoDocumento, v.saldoPendiente],
      ),
      vendido: await this.vendido(),
      errores: await revisarLibro(base),
      enCola: await this.enCola(),
    }
  }

  /** What is left of each batch, and where. */
  private async lotes() {
    // By batch UUID, the quantities in the order of the sorted branches.
    const { todos } = obtenerLotes()
    const uuids = todos.map(({ idUuid }) => idUuid).sort()
    const hay = await existenciasPorSucursal(uuids, 'lote')
    const sucursales = this.sucursales.sucursales.map(({ idUuid }) => idUuid).sort()
    return Object.fromEntries(uuids.map(uuid => [uuid, sucursales.map(sucursal => hay(uuid, sucursal))]))
  }

  /** What the reports tell: each day, and each product. */
  private async vendido() {
    // A span wide enough to take in all sales of the simulation.
    const dias = { desde: new Date(2000, 0, 1), hasta: new Date(2100, 0, 1) }
    const ver = async (por: 'dia' | 'articulo') =>
      (await this.vendidas.sumar(dias, por))
        .map(({ clave, ventas, cantidad, pagado, iva }) => [clave, ventas, cantidad, pagado, iva] as const)
        .sort(([una], [otra]) => (una < otra ? -1 : 1))
    return { dias: await ver('dia'), articulos: await ver('articulo') }
  }

  /** By customer, his lines: their order is that of their days. */
  private async cintas() {
    // Each line starts with its id, and the plain sort compares lines as text, so the order in
    // which they reached the till doesn't show.
    const cintas: Record<string, unknown[]> = {}
    for (const cliente of this.clientes.todos)
      cintas[cliente.idUuid] = (await leerRenglones(cliente))
        .map(uno => [uno.id, uno.monto, uno.iva, uno.captura, uno.grupo, uno.metodoPago, uno.guardado])
        .sort()
    return cintas
  }

  /** Notes whose debt stands on a tape more than once. What another till paid meanwhile may leave a rest of its own there. */
  private async notasDobles() {
    const todas = (await Promise.all(this.clientes.todos.map(leerRenglones))).flat()
    // Note and amount together form the key, and each repeat after the first is returned. "A 50",
    // "A 50", "A 20" gives one "A 50"; the 20 counts as a rest.
    const notas = todas.flatMap(({ deNota, monto }) => (deNota ? `${deNota} ${monto}` : []))
    return notas.filter((nota, i) => notas.indexOf(nota) < i)
  }

  /** Numbers belong to this till alone: each must lead back to its record. */
  numerosRotos = () =>
    this.articulos.todos.filter(
      a =>
        this.articulos.porNumero(a.idArticulo) !== a || asignarNumero('articulo', a.idUuid) !== a.idArticulo,
    )

  /**
   * Unlike morir, it doesn't count as a death. The folder stays known, so abrir can take it up
   * again.
   */
  cerrar = () => this.abierta.plataforma.cerrar()
}
