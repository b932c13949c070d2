import { compareShallow, makeAutoObservable, observable, observableRef, reaction, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { filtrosConVentas } from '#business/document/conVentas'
import {
  estaTimbrada,
  esVenta,
  folioCfdiTexto,
  type ResumenVenta,
  seDebe,
} from '#business/document/DocumentoVenta'
import { FORMAS_DE_PAGO, formaDePago } from '#business/document/formaDePago'
import { alCambiarPersona } from '#data/session/alCambiarPersona'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { perfilActual, tieneAlguno } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, obtener } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fallaAlMarcar } from '../changes/unirNotas'
import { conAnteriores } from '../conAnteriores'
import { obtenerIndiceVentas } from '../IndiceVentas'
import { traerPorFolio } from '../traerPorFolio'
import { buscarContenido } from './buscarContenido'
import { ESTADOS_FILTRADOS, estadoFiltrado, textosBuscables } from './textosHistorial'

declare module '#registry' {
  interface Servicios {
    ControladorHistorialVentas: ControladorHistorialVentas
  }
}

const PAUSA_MS = 120
const CLAVE_POR_FOLIO = 'historial_ventas_ordenar_por_folio'

const NINGUNA: ReadonlySet<string> = new Set()

const RFC = /^[A-ZÑ&]{3,4}\d{6}[A-Z\d]{3}$/
/** A part of one at least; fewer figures are an amount or a folio of the shop. */
const FOLIO_FISCAL = /^(?=.{8})[\dA-F]{4,8}[\dA-F-]*$/

/** Whoever types goes on within this time. */
const PAUSA_FOLIO_MS = 500

/**
 * Whoever asks for A-1, a sale or an invoice, doesn't mean all in which something begins with a 1: these would be hundreds, and
 * an old one not among them. Nothing where nobody has that folio.
 */
async function deEseFolio(busqueda: string): Promise<readonly string[] | undefined> {
  const folio = busqueda.toUpperCase()
  if (!/^[A-Z]+-\d+$/.test(folio)) return undefined
  const ventas = buscar('ListaVentas')
  const halladas = await obtenerIndiceVentas().buscar(folio, { enteras: true })
  await ventas.traer(halladas)
  const suyas = halladas.filter(uuid => {
    const venta = ventas.porUuid(uuid)
    return venta && [venta.folio, folioCfdiTexto(venta)].some(suyo => suyo.trim().toUpperCase() === folio)
  })
  return suyas.length ? suyas : undefined
}

const fiadaSinPagar = (venta: ResumenVenta) => esVenta(venta) && seDebe(venta)

type OrdenHistorial = 'fecha' | 'folio'

/** Sales and quotes, found by all that people remember of them. It outlives its page. */
export class ControladorHistorialVentas {
  /** Only what this customer bought. */
  cliente: Cliente | undefined
  private pideCinta = false
  /** The search also looks into notes and serial numbers. */
  enContenido = false
  /** Only sales that have this vehicle, plate or part number in them. */
  private tecnico: { texto: string; claves: ReadonlySet<string> } | undefined
  readonly lista: ListaFiltrada<ResumenVenta, OrdenHistorial> = new ListaFiltrada({
    fuente: () => {
      const { recientes, cargada, falla, desde } = buscar('ListaVentas')
      const enteras = this.pedidas ? this.enteras === this.pedidas : this.tecnico !== undefined
      return { todos: recientes, cargada, falla, hayMas: desde !== '' && !enteras }
    },
    ademas: venta => this.deContenido.has(venta.idUuid) || this.deFactura(venta),
    clave: venta => venta.idUuid,
    texto: textosBuscables,
    fecha: venta => venta.fechaDocumento,
    ordenes: {
      fecha: { etiqueta: 'Más recientes' },
      folio: { etiqueta: 'Por folio', por: venta => ordenFolio(venta.folio), descendente: true },
    },
    recuerda: {
      leer: () => (plataforma().preferencias.leer(CLAVE_POR_FOLIO) === true ? 'folio' : 'fecha'),
      guardar: orden => plataforma().preferencias.guardar(CLAVE_POR_FOLIO, orden === 'folio'),
    },
    filtros: [
      { clave: 'todos', etiqueta: 'Todos', grupo: 'tipo', deTodo: true },
      { clave: 'ventas', etiqueta: 'Ventas', grupo: 'tipo', pasa: esVenta },
      { clave: 'cotizaciones', etiqueta: 'Cotizaciones', grupo: 'tipo', pasa: venta => !esVenta(venta) },
      {
        clave: 'credito',
        etiqueta: 'Crédito pendiente',
        grupo: 'tipo',
        pasa: fiadaSinPagar,
        // The till sells on credit with the module off, too.
        visible: () => moduloEnUso('credito') || buscar('ListaVentas').recientes.some(fiadaSinPagar),
      },
      {
        clave: 'facturado',
        etiqueta: 'Facturado',
        grupo: 'tipo',
        pasa: estaTimbrada,
        visible: () => moduloEnUso('cfdi') && buscar('ListaVentas').recientes.some(estaTimbrada),
      },
      {
        clave: 'talleres',
        etiqueta: 'Solo talleres',
        icono: 'build_outlined',
        raro: true,
        pasa: ({ idCliente = 0 }) => obtenerPerfilesTaller().talleres.has(idCliente),
        visible: () => obtenerPerfilesTaller().talleres.size > 0,
      },
      ...filtrosConVentas(),
    ],
    elecciones: [
      {
        clave: 'estado',
        etiqueta: 'Estado',
        todos: 'Estado: Todos',
        valor: estadoFiltrado,
        enOrden: ESTADOS_FILTRADOS,
      },
      {
        clave: 'forma',
        etiqueta: 'Forma de pago',
        todos: 'Forma de pago: Todas',
        valor: formaDePago,
        enOrden: FORMAS_DE_PAGO,
      },
      {
        clave: 'sucursal',
        etiqueta: 'Sucursal',
        todos: 'Todas las sucursales',
        valor: ({ idSucursal }) => lugarDe(idSucursal),
        visible: () => (buscarOpcional('ListaSucursales')?.todos.length ?? 0) > 1,
      },
    ],
    otros: () => {
      const { cliente, tecnico } = this
      return [
        ...(cliente
          ? [
              {
                etiqueta: cliente.aliasCliente.trim() || cliente.nombreCliente,
                pasa: (venta: ResumenVenta) => venta.idCliente === cliente.idCliente,
                quitar: () => this.fijarCliente(undefined),
                seQueda: true as const,
              },
            ]
          : []),
        ...(tecnico
          ? [
              {
                etiqueta: tecnico.texto,
                pasa: (venta: ResumenVenta) => tecnico.claves.has(venta.idUuid),
                quitar: () => this.filtrarTecnico(''),
              },
            ]
          : []),
      ]
    },
    alLimpiar: () => this.fijarEnContenido(false),
    fallaAlMarcar,
    paraMarcar: 'Unir cotizaciones o ventas a crédito',
  })

  /** Sales in whose lines or notes the search was found, however old they are. */
  private porContenido: { busqueda: string; claves: ReadonlySet<string> } = { busqueda: '', claves: NINGUNA }
  /** Of whom or of what all sales are here, as `pedidas` names it. */
  private enteras = ''
  #trayendo = false
  #folioBuscado = ''
  #tecnicoPedido = ''
  readonly #soltar: (() => void)[]

  constructor() {
    makeAutoObservable<this, 'porContenido' | 'tecnico' | 'pideCinta'>(
      this,
      {
        lista: false,
        pideCinta: observable,
        cliente: observableRef,
        tecnico: observableRef,
        porContenido: observableRef,
      },
      { autoBind: true },
    )
    const { lista } = this
    this.#soltar = [
      // Whoever comes next looks for something else.
      alCambiarPersona(() => {
        lista.empezarDeNuevo()
        this.fijarEnCinta(false)
      }),
      reaction(
        () => [lista.busqueda.trim(), this.enContenido, this.hallables] as const,
        ([busqueda, todo]) => conAnteriores(() => this.buscarEnTodas(busqueda, todo)),
        { delay: PAUSA_MS, equals: compareShallow },
      ),
      // Sold for that vehicle since, or found only now.
      reaction(
        () => this.tecnico && this.loHallable,
        si => si && conAnteriores(() => this.filtrarTecnico(this.textoTecnico)),
      ),
      // What somebody asks for by a filter may be older than what is read from the start.
      reaction(
        () => lista.rango,
        rango => rango && void conAnteriores(ventas => ventas.traerPeriodo(rango.desde, rango.hasta)),
      ),
      reaction(
        () => this.pedidas,
        pedidas => pedidas && void this.traerEnteras(pedidas),
      ),
      reaction(
        () => lista.tieneFiltro('cotizaciones'),
        si => si && void conAnteriores(ventas => ventas.traerCotizaciones()),
      ),
    ]
  }

  /** One customer's sales, or all that are owed: few enough to be read at once, however old they are. */
  private get pedidas(): string {
    if (this.cliente) return String(this.cliente.idCliente)
    return this.lista.tieneFiltro('credito') ? 'credito' : ''
  }

  private async traerEnteras(pedidas: string) {
    // Another business may have been opened since they were here.
    this.enteras = ''
    await conAnteriores(async ventas => {
      await (pedidas === 'credito' ? ventas.traerPorCobrar() : ventas.traerDeCliente(Number(pedidas)))
      // Somebody may have asked for another one's meanwhile.
      runInAction(() => {
        if (pedidas === this.pedidas) this.enteras = pedidas
      })
    })
  }

  /** While somebody goes on typing, those found so far stay until the next ones are there. */
  private get deContenido(): ReadonlySet<string> {
    const { busqueda, claves } = this.porContenido
    return busqueda && this.lista.busqueda.trim().startsWith(busqueda) ? claves : NINGUNA
  }

  /** Of a search by what stands on an invoice: its fiscal folio, or the RFC of whom it names. */
  private get buscadoEnFacturas() {
    const texto = this.lista.busqueda.trim().toUpperCase()
    const clientes = RFC.test(texto)
      ? buscar('ListaClientes').todos.filter(({ rfcCliente }) => rfcCliente.trim().toUpperCase() === texto)
      : []
    return {
      folio: FOLIO_FISCAL.test(texto) ? texto : '',
      ids: new Set(clientes.map(({ idCliente }) => idCliente)),
      nombres: new Set(clientes.map(({ nombreFacturacion }) => nombreFacturacion.trim()).filter(Boolean)),
    }
  }

  private deFactura({ uuidCfdi, idCliente = 0, nombreCliente }: ResumenVenta): boolean {
    const { folio, ids, nombres } = this.buscadoEnFacturas
    return (
      (folio !== '' && uuidCfdi.toUpperCase().includes(folio)) ||
      ids.has(idCliente) ||
      nombres.has(nombreCliente)
    )
  }

  /** Changes when a search that has had its answer could find more: sold since then, or read only now. */
  private get hallables(): string {
    return this.porContenido.busqueda && this.loHallable
  }

  private get loHallable(): string {
    return `${buscarOpcional('IndiceVentas')?.leido} ${buscarOpcional('ListaVentas')?.recientes[0]?.idUuid}`
  }

  private get visibles(): ReadonlySet<ResumenVenta> {
    return new Set(this.lista.visibles)
  }

  /** Those of a day that the list shows. */
  delDia(dia: Date): ResumenVenta[] {
    const todas = buscar('ListaVentas').delDia(dia)
    return this.lista.filtrada ? todas.filter(venta => this.visibles.has(venta)) : todas
  }

  /** Those whose later lines count on other days than their own. */
  get ampliadas(): readonly ResumenVenta[] {
    const { ampliadas } = buscar('ListaVentas')
    return this.lista.filtrada ? ampliadas.filter(venta => this.visibles.has(venta)) : ampliadas
  }

  /** Until all sales have been indexed, which takes a shop of many years a while, an old folio is looked for among them. */
  private async traerPorFolio(busqueda: string) {
    const folio = busqueda.toUpperCase()
    if (folio === this.#folioBuscado) return
    this.#folioBuscado = folio
    if (!obtenerIndiceVentas().leido) return
    await new Promise(seguir => setTimeout(seguir, PAUSA_FOLIO_MS))
    const sigue = () => folio === this.#folioBuscado
    if (sigue()) await traerPorFolio(folio, sigue)
  }

  private async buscarEnTodas(busqueda: string, todo: boolean) {
    void this.traerPorFolio(busqueda)
    const hallados = busqueda ? ((await deEseFolio(busqueda)) ?? (await buscarContenido(busqueda, todo))) : []
    if (busqueda !== this.lista.busqueda.trim() || todo !== this.enContenido) return
    await buscar('ListaVentas').traer(hallados)
    runInAction(() => {
      if (busqueda === this.lista.busqueda.trim()) this.porContenido = { busqueda, claves: new Set(hallados) }
    })
  }

  /** Whoever has come to the end of the list goes on with older ones. */
  async traerMas() {
    const ventas = buscar('ListaVentas')
    if (this.#trayendo || this.pedidas || !this.lista.hayMas || this.lista.busqueda.trim()) return
    this.#trayendo = true
    try {
      const habia = this.lista.visibles.length
      // A rare kind may not be among the next ones.
      for (let vez = 0; vez < 8 && ventas.desde && this.lista.visibles.length <= habia; vez++)
        await ventas.traerAnteriores()
    } finally {
      this.#trayendo = false
    }
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }

  fijarCliente(cliente: Cliente | undefined) {
    this.cliente = cliente
  }

  /** Whoever collects may look at the tapes from here. */
  get conCinta(): boolean {
    const cobra = perfilActual().cobra || tieneAlguno(['mod.cobranza', 'pag.ventas.cobranza'])
    return moduloEnUso('cobranza') && cobra
  }

  /** In place of the sales, what stands on the customers' tapes: as long as there is a way back from them. */
  get enCinta(): boolean {
    return this.pideCinta && this.conCinta
  }

  fijarEnCinta(en: boolean) {
    this.pideCinta = en
  }

  fijarEnContenido(enContenido: boolean) {
    this.enContenido = enContenido
  }

  get textoTecnico(): string {
    return this.tecnico?.texto ?? ''
  }

  /** An empty text lets all through again. */
  async filtrarTecnico(texto: string) {
    const pedido = texto.trim()
    this.#tecnicoPedido = pedido
    const claves = pedido ? await buscarContenido(pedido, true) : []
    await buscar('ListaVentas').traer(claves)
    // Taken away, or another one, meanwhile.
    if (pedido !== this.#tecnicoPedido) return
    runInAction(() => {
      this.tecnico = pedido ? { texto: pedido, claves: new Set(claves) } : undefined
    })
  }
}

/** "V-10" comes after "V-9". */
const ordenFolio = (folio: string) => folio.replace(/\d+/g, numero => numero.padStart(12, '0'))

export const obtenerHistorialVentas = (): ControladorHistorialVentas =>
  obtener('ControladorHistorialVentas', () => new ControladorHistorialVentas())
