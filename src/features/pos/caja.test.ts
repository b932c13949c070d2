/*
 * Runs the till as a seller would use it, on a real local database, and checks what ends up on its
 * tickets, in the records, in the stock and in the notices. `abrirCaja` gives a fresh till with
 * its lists, or one on the folder of an earlier till to play a restart. Windows aren't drawn: the
 * till puts them on the navigator and waits, while `responder` answers them by name. A step that
 * asks something therefore has to run side by side with its answers. Prices are given without VAT,
 * and the totals are expected with 16 % on them.
 */
import { runInAction } from 'mobx'
import type { ReactElement } from 'react'
import { describe, expect, it, vi } from 'vitest'
import { leerCliente } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { textoFormaPago } from '#business/document/cobros'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { EN_EFECTIVO, type FormaPagoElegida, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { ponerLote, quedanEnLotes } from '#business/goods/pruebas'
import { precioConIva } from '#business/price/precioConIva'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { guardarDeNube, guardarEnEquipo } from '#data/sync/operaciones'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import type { PrecargaArticulo } from '#features/catalogue/editor/DatosArticulo'
import { obtenerListaFichasKit } from '#features/catalogue/ListaFichasKit'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { estadoVenta, pagosDe } from '#features/sales/history/textosHistorial'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { navegador } from '#nav/routes/navegador'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { avisarHecho, avisos } from '#ui/dialogs/avisos'
import { ponerDocumento } from './abrirDocumento'
import { agregarProductoLibre } from './agregarProductoLibre'
import { ControladorVenta } from './ControladorVenta'
import { dejarEnEspera } from './enEspera'
import { abrirCaja, alContado, responder, ultimoAviso } from './pruebas'

// There is no page here.
vi.mock('#ui/forms/mostrarCampoInvalido', () => ({ mostrarCampoInvalido: () => {} }))

/**
 * With VAT one costs 23.20, the sum that most of the totals below are made of.
 */
const refresco = { nombre: 'Refresco', precioVenta: 20, stock: 10, codigoBarras: '7501000111222', sku: 'R1' }
/**
 * With VAT one costs 116.00, which is more than Ana's credit of 100. Half a one, at 58.00, fits.
 */
const queso = { nombre: 'Queso', precioVenta: 100, stock: 5, plu: 42 }
const ana = { nombreCliente: 'Ana Ruiz', creditoCliente: 100, telefonoCliente: '5551234567' }

describe('a cash sale', () => {
  it('is in the list at once, with its stock, and leaves a blank document', async () => {
    const { caja, ventas, articulo, base } = await abrirCaja({ articulos: [refresco] })
    caja.buscador.escribir('7501000111222')
    await caja.buscador.enviar()
    // The same code again raises the quantity of the line: two at 20 are 40, with 6.40 of VAT.
    caja.buscador.escribir('7501000111222')
    await caja.buscador.enviar()
    expect(caja.actual.totales).toMatchObject({ subtotal: 40, iva: 6.4, total: 46.4 })

    // The charge stops at the payment window until it is answered, so awaiting it alone would
    // never end.
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(venta).toMatchObject({
      total: 46.4,
      formaPago: 'CONTADO',
      estadoCobro: 'PAGADO',
      tipoDocumento: 'VENTA',
    })
    expect(ventas.todos).toMatchObject([
      { idUuid: venta!.idUuid, folio: venta!.folio, total: 46.4, saldoPendiente: 0 },
    ])
    expect(articulo('Refresco').stock).toBe(8)
    expect(caja.actual.lineas).toEqual([])
    // The change comes with the prepared answer and isn't worked out from the total. The sales of
    // 23.20 further down show 3.60 as well.
    expect(caja.cobro.ultimo?.pago.cambio).toBe(3.6)
    expect(ultimoAviso()).toBe(`Ventas: Venta guardada en este equipo: ${venta!.folio}.`)

    const [fila] = await base.consultar('SELECT payloadJson FROM venta_local')
    expect(leerDocumentoVenta(JSON.parse(String(fila!.payloadJson)))).toMatchObject({
      total: 46.4,
      tipoCobro: 'EFECTIVO',
      items: [{ nombreArticulo: 'REFRESCO', cantidad: 2, precioUnitario: 20 }],
    })
    // The rows lie either directly in the entry or one level deeper under `payload`, and both
    // forms are read.
    const [entrada] = await base.consultar('SELECT payloadJson FROM outbox')
    const filas =
      JSON.parse(String(entrada!.payloadJson)).payload?.filas ??
      JSON.parse(String(entrada!.payloadJson)).filas
    // The row of the line holds its amount with VAT, 40 and 6.40, although its price on the ticket
    // is kept without.
    expect(filas).toMatchObject([
      { tabla: 'ventas', campos: { total: 46.4, forma_pago: 'efectivo', estado: 'cerrada' } },
      {
        tabla: 'venta_detalle',
        campos: { cantidad: 2, importe: 46.4, id_producto: articulo('Refresco').idUuid },
      },
    ])
  })

  it('leaves the next customer what is scanned while it is saved', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [refresco, queso] })
    await caja.agregarArticulo(articulo('Refresco'))
    const cobro = caja.cobrarVenta()
    await responder(...alContado)
    // The payment is answered but the sale isn't awaited yet, so the cheese arrives while it is
    // being saved. It has to miss the bill of 23.20 and land on the ticket that follows.
    await Promise.all([cobro, caja.agregarArticulo(articulo('Queso'), 0.5)])
    expect(ventas.todos).toMatchObject([{ total: 23.2 }])
    expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'QUESO' }])
  })

  it.each([
    ['what is typed while it is saved', 'queso', 'queso'],
    ['nothing of what was typed before', 'ref', ''],
  ])('leaves the next customer %s', async (_caso, escrito, queda) => {
    const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    caja.buscador.escribir('ref')
    const cobro = caja.cobrarVenta()
    await responder(...alContado)
    // In the second case the text is the same as before the charge, so it counts as left over and
    // is cleared. In the first it differs, and so belongs to whoever comes next.
    caja.buscador.escribir(escrito)
    await cobro
    expect(caja.buscador.texto).toBe(queda)
  })

  /** One refreshment waits on the first ticket, another one was sold on the second. */
  const conUnoEnEspera = async () => {
    const caja = await abrirCaja({ articulos: [refresco, { idArticulo: 2, nombre: 'Pan', precioVenta: 5 }] })
    // Else a notice says some time later that no ticket came out.
    await buscar('PreferenciasApp').cambiar({ deshabilitarImpresion: true })
    await caja.caja.agregarArticulo(caja.articulo('Refresco'))
    // The first ticket keeps its refreshment and waits. Once the second one is charged, the till
    // goes back to the first by itself, and that is where the tests below begin.
    caja.caja.nuevaPestana()
    await caja.caja.agregarArticulo(caja.articulo('Refresco'))
    await Promise.all([caja.caja.cobrarVenta(), responder(...alContado)])
    return caja
  }

  it('brings the ticket that waits on screen, and leaves it to its customer: the next article begins a new one', async () => {
    const { caja } = await conUnoEnEspera()
    expect(caja.actual.lineas).toHaveLength(1)
    expect(ultimoAviso()).toMatch(/Continuando con ticket: Ticket 1 · Venta guardada en este equipo: \S+$/)
    expect(caja.cobro.ultimo?.pago.cambio).toBe(3.6)
    // Nobody has touched the waiting ticket since it came back by itself, so this scan opens a new
    // one. The second scan goes on with that new one, hence one piece on the first ticket and two
    // on the other.
    await caja.buscador.escanear('7501000111222')
    await caja.buscador.escanear('7501000111222')
    expect(caja.pestanas.map(({ lineas }) => lineas.map(({ cantidad }) => cantidad))).toEqual([[1], [2]])
    // Choosing a ticket by hand ends the display of the last change, and going on to the other one
    // doesn't bring it back.
    caja.cambiarPestana(0)
    expect(caja.cobro.ultimo).toBeUndefined()
    caja.cambiarPestana(1)
    // He is back already, and takes that too.
    avisos.quitar(avisos.banner!.id)
    expect(ultimoAviso()).toBe('Ticket nuevo: Ticket 1 sigue en espera')
    // The notice offers to put both tickets together just while nothing is taken off the new one.
    // With a discount of 1 it withdraws, and with the field empty it offers again.
    const seOfrece = ['1', ''].map(descuento => {
      caja.actual.fijarDescuento(descuento)
      return avisos.banner!.accion!.mientras!()
    })
    expect(seOfrece).toEqual([false, true])
    // The one piece that waited and the two scanned since become a single line of three, and one
    // ticket is left.
    await avisos.banner!.accion!.alPresionar()
    expect(caja.pestanas.map(({ lineas }) => lineas.map(({ cantidad }) => cantidad))).toEqual([[3]])
  })

  // Needs no record in the list: choosing a customer is enough to count as touching the ticket.
  const clienteAna = { ...leerCliente({}), idUuid: nuevoUuid(), idCliente: 7, nombre: 'Ana Ruiz' }

  // Whatever the seller does on purpose with the ticket that came back makes it the current one.
  // The bread then joins it as a second line instead of opening another ticket. Opening the
  // payment and going back, the last case, counts as well.
  it.each<[string, (caja: ControladorVenta) => unknown]>([
    ['chosen its ticket', caja => caja.cambiarPestana(0)],
    ['changed something on it', caja => caja.lineas.incrementar(caja.actual.lineas[0]!)],
    ['said whose it is', caja => caja.seleccionarCliente(clienteAna)],
    ['taken something off', caja => caja.actual.fijarDescuento('1')],
    [
      'told him what it comes to',
      caja => Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', undefined])]),
    ],
  ])('goes on with the ticket that waited, once somebody has %s', async (_caso, tocar) => {
    const { caja, articulo } = await conUnoEnEspera()
    await tocar(caja)
    await caja.agregarArticulo(articulo('Pan'))
    expect(caja.pestanas.map(({ lineas }) => lineas.length)).toEqual([2])
  })

  it('shows its change at the ticket that waited until another one got articles', async () => {
    const { caja } = await conUnoEnEspera()
    // An empty ticket in between changes nothing, and the change of 3.60 is still there on the way
    // back. It goes once that ticket has an article.
    caja.nuevaPestana()
    caja.cambiarPestana(0)
    expect(caja.cobro.ultimo?.pago.cambio).toBe(3.6)
    caja.cambiarPestana(1)
    await caja.buscador.escanear('7501000111222')
    caja.cambiarPestana(0)
    expect(caja.cobro.ultimo).toBeUndefined()
  })

  it('goes on with the ticket of a known customer once it is put on his account', async () => {
    const { caja, articulo, cliente } = await abrirCaja({ articulos: [refresco], clientes: [ana] })
    // The waiting ticket has its customer from the start. That alone doesn't make it the one in
    // use after the other sale.
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.agregarArticulo(articulo('Refresco'))
    caja.nuevaPestana()
    await caja.agregarArticulo(articulo('Refresco'))
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    // Putting it on his account is a step taken for this customer, so the next refreshment raises
    // his line to two instead of opening a new ticket.
    await caja.fiar()
    await caja.agregarArticulo(articulo('Refresco'))
    expect(caja.pestanas.map(({ lineas }) => lineas.map(({ cantidad }) => cantidad))).toEqual([[2]])
  })

  it('is the next customer’s, too, what was scanned while the last one paid', async () => {
    const { caja, articulo } = await conUnoEnEspera()
    caja.nuevaPestana()
    await caja.agregarArticulo(articulo('Pan'))
    const cobro = caja.cobrarVenta()
    // From here on the bill is made up. Without this wait the scan might come before it and would
    // rightly be part of the sale.
    await vi.waitFor(() => expect(caja.cobro.cuentaHecha).toBe(true))
    const escaneo = caja.buscador.escanear('7501000111222')
    await responder(...alContado)
    await Promise.all([cobro, escaneo])
    // The piece scanned during the payment is neither on the bread's bill nor on the ticket that
    // waited since the start, but on one of its own.
    expect(caja.pestanas.map(({ lineas }) => lineas.length)).toEqual([1, 1])
  })

  it('has what was scanned right before, though the catalogue is still being read', async () => {
    const { caja, ventas } = await abrirCaja({ articulos: [refresco], sinEsperar: true })
    // Not awaited on purpose. The charge has to wait for the running scan by itself, or it would
    // find an empty ticket.
    void caja.buscador.escanear('7501000111222')
    await Promise.all([caja.cobro.accionCobrar(), responder(...alContado)])
    expect(ventas.todos).toMatchObject([{ total: 23.2 }])
  })

  it('is of whoever stood there when it was scanned, though the next customer is on screen by now', async () => {
    const { caja } = await abrirCaja({ articulos: [refresco], sinEsperar: true })
    await caja.abierta
    void caja.buscador.escanear('7501000111222')
    // The ticket changes before the article is found. The scan keeps the one it was made on, so
    // the line lands on the first and the second stays empty.
    caja.nuevaPestana()
    await caja.buscador.enCurso
    expect(caja.pestanas.map(({ lineas }) => lineas.length)).toEqual([1, 0])
    await caja.buscador.enCurso
    // An empty ticket with nothing on its way is used again, so there are still two.
    caja.nuevaPestana()
    expect(caja.pestanas).toHaveLength(2)
    // This time a scan is under way for the empty ticket. It no longer counts as free, and a third
    // one is opened.
    void caja.buscador.escanear('7501000111222')
    caja.nuevaPestana()
    await caja.buscador.enCurso
    expect(caja.pestanas.map(({ lineas }) => lineas.length)).toEqual([1, 1, 0])
  })

  it.each<[string, (caja: ControladorVenta) => Promise<unknown>]>([
    ['quoted', caja => caja.cobro.accionCotizar()],
    ['put on hold', dejarEnEspera],
  ])('has it too when it is %s right behind the scan, and the next customer hasn’t', async (_, guardar) => {
    const { caja, ventas } = await abrirCaja({ articulos: [refresco], sinEsperar: true })
    await caja.abierta
    // Ten pesos of ice make 11.60 with VAT. Together with the refreshment of 23.20 they give the
    // 34.80 that shows the scan was waited for.
    caja.agregarLineaLibre('Hielo', 1, 10)
    void caja.buscador.escanear('7501000111222')
    await guardar(caja)
    // The till was opened without waiting, so its list of sales may still be loading when the
    // ticket is already saved.
    await Promise.all([caja.buscador.enCurso, ventas.carga])
    expect(ventas.todos).toMatchObject([{ total: 34.8 }])
    expect(caja.actual.lineas).toEqual([])
  })

  it('takes the size whose own barcode was scanned, without a question', async () => {
    const { caja, articulo } = await abrirCaja({ articulos: [refresco], modulos: { variantes: true } })
    const idProducto = articulo('Refresco').idUuid
    const variante = { idProducto, color: '', stock: 0, sku: '', nombre: '' }
    const lista = obtenerListaVariantes()
    await lista.guardar({ ...variante, idUuid: nuevoUuid(), talla: '1 L', codigoBarras: '501' })
    // This size has a price of its own, 30, which goes before the 20 of the article. The other
    // size has none, so a mix-up would show.
    await lista.guardar({ ...variante, idUuid: nuevoUuid(), talla: '2 L', codigoBarras: '502', precio: 30 })
    await caja.buscador.escanear('502')
    expect(caja.actual.lineas).toMatchObject([{ tallaVariante: '2 L', precioUnitario: 30 }])
  })

  it('refuses what would cost more than its cents have room for, and says so', async () => {
    const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    // The new quantity is refused as a whole: the line keeps its one piece and the total stays at
    // 23.20.
    caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 9_999_999_999)
    expect(caja.actual.totales.total).toBe(23.2)
    expect(ultimoAviso()).toContain('El importe es demasiado grande')
    // What stayed out isn't told as added.
    await caja.buscador.escanear('999999999*7501000111222')
    expect(caja.actual.totales.total).toBe(23.2)
    expect(ultimoAviso()).toContain('El importe es demasiado grande')
  })

  it('says that the VAT of joined documents is gone, and nothing hides it', async () => {
    const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
    caja.agregarLineaLibre('Bomba', 1, 100)
    // Sets by hand what joining documents would leave behind, a VAT amount that doesn't follow
    // from the lines. MobX wants changes from outside made within an action.
    runInAction(() => {
      caja.actual.ivaFijo = 7.5
    })
    await caja.buscador.elegir({ articulo: articulo('Refresco') })
    expect(ultimoAviso()).toMatch(/^IVA: Al editar partidas se aplica IVA 16.0%/)
    // The fixed 7.50 is gone and the rate counts again: 16 % of 100 and 20 is 19.20.
    expect(caja.actual.totales.iva).toBe(19.2)
  })

  // Without other lines the fixed amount returns: 100 + 4 + 7.50 is 111.50. With the pipe of 16
  // added in between it no longer fits the goods, so the rate applies: 120 with 16 % is 139.20.
  it.each([
    [false, 111.5],
    [true, 139.2],
  ])(
    'has the VAT of joined documents again when a line that was removed is back; others came: %s',
    async (otra, total) => {
      const { caja } = await abrirCaja()
      caja.agregarLineaLibre('Bomba', 1, 100)
      caja.agregarLineaLibre('Cable', 1, 4)
      runInAction(() => {
        caja.actual.ivaFijo = 7.5
      })
      caja.lineas.eliminar(caja.lineas.todas[1]!)
      // Taken now, because adding another line may put a different notice on top.
      const { accion } = avisos.banner!
      if (otra) caja.agregarLineaLibre('Tubo', 1, 16)
      await accion!.alPresionar()
      expect(caja.actual.totales.total).toBe(total)
    },
  )

  it('has the VAT of what it costs now, where another customer gets the same for less', async () => {
    const { caja, articulo, cliente } = await abrirCaja({
      modulos: { niveles_precio_cliente: true },
      articulos: [queso],
      clientes: [ana],
    })
    const perfiles = obtenerPerfilesTaller()
    await perfiles.carga
    // This level takes a tenth off, so the cheese falls from 100 to 90. The VAT fixed for the old
    // price can't stay, and 16 % of 90 makes 14.40.
    await perfiles.guardar({ ...perfiles.deCliente(cliente('Ana Ruiz')), nivelPrecio: 'mecanico' })
    await caja.agregarArticulo(articulo('Queso'))
    runInAction(() => {
      caja.actual.ivaFijo = 12
    })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    // The terms of a customer are read after he is chosen. Until then the lines still have the old
    // price.
    await caja.actual.comprador.perfilListo
    expect(caja.actual.totales).toMatchObject({ subtotal: 90, iva: 14.4, total: 104.4 })
  })

  it('names a line that was given a format by its words', async () => {
    const { caja } = await abrirCaja()
    caja.agregarLineaLibre('Bomba', 1, 10)
    // A formatted name holds markup, which the notice must not show.
    const nombreArticulo = '<p>Bomba <strong>1 HP</strong></p>'
    caja.lineas.cambiar(caja.lineas.todas[0]!, { nombreArticulo, nombreArticuloEsHtml: true })
    caja.lineas.eliminar(caja.lineas.todas[0]!)
    expect(ultimoAviso()).toBe('Carrito: Bomba 1 HP eliminado')
  })

  it('keeps the piece that was scanned while the name of its line was being edited', async () => {
    const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    // This is the line as it was with one piece, the way an open editor holds it. The change
    // through it may set the name but must not bring the old quantity back.
    const abierta = caja.lineas.todas[0]!
    await caja.agregarArticulo(articulo('Refresco'))
    caja.lineas.cambiar(abierta, { nombreArticulo: 'REFRESCO FRIO' })
    expect(caja.lineas.todas).toMatchObject([{ nombreArticulo: 'REFRESCO FRIO', cantidad: 2 }])
  })

  describe('a line that was removed', () => {
    async function quitarUna() {
      const { caja, articulo, cliente } = await abrirCaja({ articulos: [refresco, queso], clientes: [ana] })
      await caja.agregarArticulo(articulo('Refresco'))
      await caja.agregarArticulo(articulo('Queso'))
      caja.lineas.eliminar(caja.lineas.todas[0]!)
      // Hands out the action of the notice that stands after the removal. Its `mientras` tells
      // whether undoing is still offered.
      return { caja, cliente, deshacer: avisos.banner!.accion! }
    }

    it.each([
      ['is being paid for', 'CONTADO', 'forma-de-pago'],
      ['is being put on an account', 'CREDITO', 'tipo-de-venta'],
    ] as const)(
      'isn’t offered back while the rest %s, and is again on the way back',
      async (_, formaPago, pregunta) => {
        const { caja, cliente, deshacer } = await quitarUna()
        await caja.seleccionarCliente(cliente('Ana Ruiz'))
        await caja.cambiarFormaPago(formaPago)
        expect(deshacer.mientras!()).toBe(true)
        const cobro = caja.cobrarVenta()
        // Charging first has to reach its question. Before that the offer would still stand, and
        // the next check would come too early.
        await vi.waitUntil(() => navegador.tope?.nombre === pregunta)
        expect(deshacer.mientras!()).toBe(false)
        // A step without an answer means going back, which ends the charge without a sale.
        await responder([pregunta])
        await cobro
        expect(deshacer.mientras!()).toBe(true)
        deshacer.alPresionar()
        // The line returns to its old place before the cheese, not to the end, and is the selected
        // one again.
        expect(caja.actual.lineas.map(linea => linea.nombreArticulo)).toEqual(['REFRESCO', 'QUESO'])
        expect(caja.lineas.elegida?.nombreArticulo).toBe('REFRESCO')
      },
    )

    // Each of these ways ends with an empty ticket on screen. An undo that still worked there
    // would put the refreshment on the bill of somebody else.
    it.each([
      ['charged', (caja: ControladorVenta) => Promise.all([caja.cobrarVenta(), responder(...alContado)])],
      ['put aside', dejarEnEspera],
      ['quoted', (caja: ControladorVenta) => Promise.all([caja.cobro.accionCotizar()])],
      ['left for another one', async (caja: ControladorVenta) => caja.nuevaPestana()],
    ] as const)('never comes to the next customer once its ticket was %s', async (_, dejar) => {
      const { caja, deshacer } = await quitarUna()
      await dejar(caja)
      expect(caja.actual.lineas).toEqual([])
      expect(deshacer.mientras!()).toBe(false)
    })
  })

  it.each([
    ['touched before is on the bill', 'agregarArticulo', [116 + 23.2], []],
    ['asked for its size until the bill was made is for the next one', 'lineas', [116], ['REFRESCO']],
  ] as const)('loses nothing that is still on its way: what was %s', async (_, por, vendido, queda) => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [refresco, queso] })
    await caja.agregarArticulo(articulo('Queso'))
    let soltar = () => {}
    // Holds back the terms of the customer, so the article stays on its way for as long as the
    // test wants.
    caja.actual.comprador.perfilListo = new Promise(listo => {
      soltar = listo
    })
    // Both calls add the same article, but the till keeps track of its own. It waits for what was
    // added through `caja` before making the bill, and not for what went straight to the lines.
    const agregado = (por === 'lineas' ? caja.lineas : caja).agregarArticulo(articulo('Refresco'))
    const cobro = caja.cobrarVenta()
    // In the second case the article may arrive only once the bill is made, so the payment window
    // has to be open before the terms are let go.
    if (por === 'lineas') await vi.waitUntil(() => navegador.tope?.nombre === 'forma-de-pago')
    soltar()
    await Promise.all([cobro, agregado, responder(...alContado)])
    expect(ventas.todos.map(({ total }) => total)).toEqual(vendido)
    expect(caja.actual.lineas.map(linea => linea.nombreArticulo)).toEqual(queda)
  })

  it('is made once, whatever is pressed twice', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    // Three presses before the first answer. One payment is answered, and the other two calls must
    // neither ask again nor save a second sale.
    const cobros = [caja.cobrarVenta(), caja.cobro.accionCobrar(), caja.cobrarVenta()]
    await responder(...alContado)
    await Promise.all(cobros)
    expect(ventas.todos).toHaveLength(1)
    // After the sale the ticket is empty, so another press finds nothing to charge and says so.
    await caja.cobrarVenta()
    expect(ventas.todos).toHaveLength(1)
    expect(ultimoAviso()).toBe('Ventas: Agrega al menos un articulo')
  })

  // Each case names the window where somebody turns back. The payment is left without an answer,
  // and the credit question is answered with no.
  it.each([
    ['the payment', 'CONTADO', [['forma-de-pago']]],
    ['the question before a credit', 'CREDITO', [['tipo-de-venta', false]]],
  ] as [string, 'CONTADO' | 'CREDITO', [string, unknown?][]][])(
    'leaves the document alone when somebody goes back from %s',
    async (_, formaPago, pasos) => {
      const { caja, ventas, articulo, cliente } = await abrirCaja({ articulos: [refresco], clientes: [ana] })
      await caja.agregarArticulo(articulo('Refresco'))
      await caja.seleccionarCliente(cliente('Ana Ruiz'))
      await caja.cambiarFormaPago(formaPago)
      const [venta] = await Promise.all([caja.cobrarVenta(), responder(...pasos)])
      // No sale is returned or listed, the line is still there, and the till is free again. Left
      // busy, it would refuse the next try.
      expect([venta, ventas.todos.length, caja.actual.lineas.length, caja.cobro.ocupado]).toEqual([
        undefined,
        0,
        1,
        false,
      ])
    },
  )

  it('counts as made when only the answer got lost', async () => {
    const { caja, ventas, articulo, base } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    const guardar = base.transaccion.bind(base)
    // The sale reaches the disk and the failure comes afterwards. Trusting the error alone would
    // leave the ticket open and have the goods charged twice.
    vi.spyOn(base, 'transaccion').mockImplementationOnce(async pasos => {
      await guardar(pasos)
      throw new Error('se cortó')
    })
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(venta?.total).toBe(23.2)
    // Reads the list from the disk again, so the single sale is what was stored and not merely
    // what the screen believed.
    await ventas.recargar()
    expect(ventas.todos).toHaveLength(1)
  })

  it('that could not be saved stays open, with the reason', async () => {
    const { caja, ventas, articulo, base } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    // Here nothing is stored, unlike the test before. The ticket has to stay as it was so that it
    // can be charged again.
    vi.spyOn(base, 'transaccion').mockRejectedValueOnce(new Error('Disco lleno'))
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect([ventas.todos.length, caja.actual.lineas.length]).toEqual([0, 1])
    await responder(['aviso'])
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    // Stock 9 of 10 shows that the failed try took nothing from the shelf.
    expect([ventas.todos.length, articulo('Refresco').stock]).toEqual([1, 9])
  })
})

describe('what a restart finds', () => {
  it('all open documents, the one on screen too', async () => {
    const antes = await abrirCaja({ articulos: [refresco, queso], clientes: [ana] })
    await antes.caja.agregarArticulo(antes.articulo('Refresco'), 3)
    await antes.caja.seleccionarCliente(antes.cliente('Ana Ruiz'))
    antes.caja.nuevaPestana()
    await antes.caja.agregarArticulo(antes.articulo('Queso'), 0.5)
    antes.caja.cambiarPestana(0)
    // The draft is written in the background. Closing before it is on the disk would lose the last
    // changes.
    await antes.caja.guardado()
    await antes.plataforma.cerrar()

    // The same folder makes this a restart: the new till finds the drafts, the articles and the
    // customers of the one before.
    const { caja } = await abrirCaja({ carpeta: antes.plataforma.carpeta })
    expect(caja.titulos).toEqual(['Ana Ruiz', 'Ticket 2'])
    expect(caja.indice).toBe(0)
    expect(caja.pestanas.map(p => p.lineas.map(l => [l.nombreArticulo, l.cantidad]))).toEqual([
      [['REFRESCO', 3]],
      [['QUESO', 0.5]],
    ])

    // Whoever was quicker than the disk goes on with what is before his eyes.
    const otra = new ControladorVenta()
    // Added before the drafts are read. It gets a ticket of its own behind the two restored ones
    // and stays on screen: one line of 25, or 29.00 with VAT.
    otra.agregarLineaLibre('Copia de llave', 1, 25)
    await otra.abierta
    expect([otra.pestanas.length, otra.actual.lineas.length, otra.actual.totales.total]).toEqual([3, 1, 29])
    otra.alCerrar()
    const tercera = new ControladorVenta()
    // Adding an article waits for the drafts, unlike the free line above. The cheese therefore
    // joins the ticket with the copied key, which was the one on screen.
    await tercera.agregarArticulo(antes.articulo('Queso'))
    expect(tercera.pestanas.map(p => p.lineas.length)).toEqual([1, 1, 2])
    tercera.alCerrar()
  })

  it('what the owner had open when he made his account, and no seller does', async () => {
    const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    await caja.guardado()
    caja.alCerrar()
    const lineas = async (idUsuario: number, rol: string) => {
      // The role and the session are set before the till is made, since the till reads the draft
      // of whoever is signed in.
      buscar('RolActual').fijarRol(rol)
      buscar('EstadoSesion').abrirSesionNube('token', { idUsuario, usuario: 'x', rol })
      const otra = new ControladorVenta()
      await otra.abierta
      otra.alCerrar()
      return otra.actual.lineas.length
    }
    // The seller comes first on purpose. He gets an empty ticket and must not use up the draft
    // either, for the owner still finds his line afterwards.
    expect([await lineas(8, 'VENDEDOR'), await lineas(7, 'ADMINISTRADOR')]).toEqual([0, 1])
  })

  it('no document that was charged just before the end', async () => {
    const antes = await abrirCaja({ articulos: [refresco] })
    await antes.caja.agregarArticulo(antes.articulo('Refresco'))
    await antes.caja.guardado()
    // The program ends after the sale was saved and before its draft was cleared.
    const borrador = antes.plataforma.preferencias.leer('app.ventas.borrador.0')
    // The draft was copied just before this, with the refreshment still on it. Charging clears the
    // real one.
    await Promise.all([antes.caja.cobrarVenta(), responder(...alContado)])
    await antes.caja.guardado()
    // Puts the old draft back, so the disk holds both the finished sale and the ticket it came
    // from. The next start has to see that this one is already paid.
    await antes.plataforma.preferencias.guardar('app.ventas.borrador.0', borrador!)
    await antes.plataforma.cerrar()

    const { caja, ventas } = await abrirCaja({ carpeta: antes.plataforma.carpeta })
    expect(caja.actual.lineas).toEqual([])
    expect(ventas.todos).toHaveLength(1)
  })

  it('a credit sale to which something was being added; once that is saved, or another till was quicker, nothing', async () => {
    const antes = await abrirCaja({
      articulos: [refresco, queso],
      clientes: [{ ...ana, creditoCliente: 1000 }],
    })
    // The steps up to the sale give a credit note of 23.20. Its limit is raised to 1000 so that
    // the cheese still fits.
    await antes.caja.agregarArticulo(antes.articulo('Refresco'))
    await antes.caja.seleccionarCliente(antes.cliente('Ana Ruiz'))
    await antes.caja.cambiarFormaPago('CREDITO')
    const preguntas = responder(['tipo-de-venta', true], ['comprobante-credito'])
    const [venta] = await Promise.all([antes.caja.cobrarVenta(), preguntas])
    // Opens the saved note again for adding. What follows changes that sale and doesn't make a new
    // one.
    await ponerDocumento(antes.caja, venta!, 'credito')
    await antes.caja.agregarArticulo(antes.articulo('Queso'))
    await antes.caja.guardado()
    await antes.plataforma.cerrar()

    const { caja, ventas, cliente, plataforma } = await abrirCaja({ carpeta: antes.plataforma.carpeta })
    expect([caja.actual.notaCredito, caja.actual.lineas.length]).toEqual([true, 2])
    // Copied while the cheese is still unsaved, to be put back further down as if this till had
    // heard nothing of the saving.
    const borrador = plataforma.preferencias.leer('app.ventas.borrador.0')
    await caja.cobro.accionCobrar()
    // There is still one sale, and the debt equals its new total. Were the old note counted beside
    // it, the customer would owe the first 23.20 twice.
    expect([ventas.todos.length, cliente('Ana Ruiz').deudaCliente]).toEqual([1, ventas.todos[0]!.total])
    expect(ventas.todos[0]!.total).toBeGreaterThan(venta!.total)
    await caja.guardado()
    await plataforma.preferencias.guardar('app.ventas.borrador.0', borrador!)
    const otra = new ControladorVenta()
    await otra.abierta
    // The draft belongs to an addition that is already in the record. Offering it again would
    // charge the cheese a second time.
    expect(otra.actual.tieneContenido).toBe(false)
    otra.alCerrar()
  })

  it('a credit sale to which something is being added also while the file of the business changes', async () => {
    const { caja, articulo, cliente } = await abrirCaja({
      articulos: [refresco, queso],
      clientes: [{ ...ana, creditoCliente: 1000 }],
    })
    await caja.agregarArticulo(articulo('Refresco'))
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    const preguntas = responder(['tipo-de-venta', true], ['comprobante-credito'])
    const [venta] = await Promise.all([caja.cobrarVenta(), preguntas])
    await ponerDocumento(caja, venta!, 'credito')
    // This line exists in the draft alone. It would be lost if the open tickets were simply read
    // anew from the saved note.
    await caja.agregarArticulo(articulo('Queso'))
    await caja.guardado()
    // The shop gets an account, and its data another name.
    await buscar('BaseLocal').pasarA('nueva')
    await caja.abierta
    // The ticket is still tied to the credit note and has both the saved and the added line.
    expect([caja.actual.notaCredito, caja.actual.lineas.length]).toEqual([true, 2])
  })

  it('a quote that was left open, with what came to it since; it is charged once', async () => {
    const antes = await abrirCaja({ articulos: [refresco, queso] })
    await antes.caja.agregarArticulo(antes.articulo('Refresco'))
    const cotizacion = await antes.caja.generarCotizacion()
    // The cheese comes after the quote was saved, so the draft holds more than the record. After
    // the restart the draft counts.
    await antes.caja.agregarArticulo(antes.articulo('Queso'))
    await antes.caja.guardado()
    await antes.plataforma.cerrar()

    const { caja, ventas } = await abrirCaja({ carpeta: antes.plataforma.carpeta })
    expect(caja.actual.lineas).toHaveLength(2)
    // The lines are there at once, while the quote they belong to is found a moment later.
    // Charging has to go on with that quote, or there would be two documents.
    await vi.waitUntil(() => caja.actual.documento?.folio === cotizacion!.folio)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    // The sale has the id of the quote: the document was turned into a sale, and none was added.
    expect(ventas.todos).toMatchObject([{ idUuid: cotizacion!.idUuid, tipoDocumento: 'VENTA' }])

    // Another tab may still show it as a quote.
    const nuevo = { ...cotizacion!, uuid: cotizacion!.idUuid, lineas: [], aCredito: false }
    // The amounts don't matter, because saving is refused before they could be used. A late tab
    // must not turn a paid sale back into a quote.
    const totales = { subtotal: 0, tasaIva: 0, iva: 0, descuento: 0, total: 0 }
    const guardar = buscar('ServicioVentas').guardarCotizacion({ ...nuevo, totales }, cotizacion)
    await expect(guardar).rejects.toThrow('ya no está abierta')
    expect(ventas.todos).toMatchObject([{ tipoDocumento: 'VENTA' }])
  })
})

it('what was cleared comes back, beside what was begun since', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [refresco, queso] })
  await caja.agregarArticulo(articulo('Refresco'))
  await Promise.all([caja.limpiarVenta(), responder(['limpiar-venta', 'limpiar'])])
  expect(caja.actual.lineas).toEqual([])
  // Kept now, since adding the cheese may put another notice on top.
  const deshacer = avisos.banner!.accion!.alPresionar
  await caja.agregarArticulo(articulo('Queso'))
  // Pressed twice at once, it still brings the ticket back a single time. The cheese stays on its
  // own, and the restored ticket is shown.
  await Promise.all([deshacer(), deshacer()])
  expect(caja.pestanas.map(({ lineas }) => lineas.map(linea => linea.nombreArticulo))).toEqual([
    ['QUESO'],
    ['REFRESCO'],
  ])
  expect(caja.indice).toBe(1)
})

it('a discount goes with the lines that it was for, and comes back with them', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
  await caja.agregarArticulo(articulo('Refresco'))
  caja.actual.fijarDescuento('5')
  // With the last line the discount of 5 goes too. Otherwise it would wait for the goods of the
  // next customer.
  caja.lineas.eliminar(caja.actual.lineas[0]!)
  expect(caja.actual.totales.total).toBe(0)
  avisos.banner!.accion!.alPresionar()
  // Undoing brings back both: 23.20 less 5 is 18.20.
  expect(caja.actual.totales.total).toBe(18.2)
})

describe('credit', () => {
  it('is for customers who have it, up to their limit', async () => {
    const { caja, ventas, articulo, cliente } = await abrirCaja({ articulos: [queso], clientes: [ana] })
    // No customer is chosen yet, and a debt needs somebody who owes it.
    await caja.cambiarFormaPago('CREDITO')
    expect(ultimoAviso()).toContain('Público en general no tiene crédito')
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    // Half a cheese is 58.00 with VAT and within the limit of 100, so no one else has to agree.
    await caja.agregarArticulo(articulo('Queso'), 0.5)
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
    expect(venta).toMatchObject({
      formaPago: 'CREDITO',
      estadoCobro: 'PENDIENTE',
      saldoPendiente: 58,
      idCliente: cliente('Ana Ruiz').idCliente,
    })
    expect(ventas.todos[0]).toMatchObject({ saldoPendiente: 58 })
    expect(cliente('Ana Ruiz').deudaCliente).toBe(58)

    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    // The debt of the first sale already counts: 100 less 58 leaves 42.
    expect(caja.actual.comprador.creditoDisponible).toBe(42)
  })

  it('asked for twice for somebody who has none, leads to where he gets it', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Rosa', creditoCliente: 0 }] })
    await caja.seleccionarCliente(cliente('Rosa'))
    await caja.cambiarFormaPago('CREDITO')
    expect(ultimoAviso()).toContain('no tiene credito autorizado')
    // The first try just explains and opens nothing. The second, for the same customer, opens the
    // page.
    expect(navegador.pila.some(({ esPagina }) => esPagina)).toBe(false)
    await caja.cambiarFormaPago('CREDITO')
    expect(ultimoAviso() ?? '').not.toContain('credito')
    expect(navegador.tope?.esPagina).toBe(true)
  })

  it('falls due when the customer’s record says, and the note names the day', async () => {
    const { caja, articulo, cliente } = await abrirCaja({
      modulos: { niveles_precio_cliente: true },
      articulos: [refresco],
      clientes: [ana],
    })
    const perfiles = obtenerPerfilesTaller()
    await perfiles.carga
    await perfiles.guardar({ ...perfiles.deCliente(cliente('Ana Ruiz')), diasCredito: 7 })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.actual.comprador.perfilListo
    // A cash sale has no day to be paid by, so the seven days show only once it is on credit.
    expect(caja.actual.comprador.vence).toBeUndefined()
    await caja.cambiarFormaPago('CREDITO')
    await caja.agregarArticulo(articulo('Refresco'))
    await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
    const [venta] = buscar('ListaVentas').todos
    const dia = new Date(venta!.fechaDocumento!)
    // The day is counted on the local calendar, from midnight. The `Date` constructor carries over
    // the end of a month: the 28th of a month with 30 days plus 7 is the 5th.
    expect(venta!.vence).toEqual(new Date(dia.getFullYear(), dia.getMonth(), dia.getDate() + 7))
    // Whoever takes it up again reads the day that was agreed then.
    await perfiles.guardar({ ...perfiles.deCliente(cliente('Ana Ruiz')), diasCredito: 30 })
    await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(venta!.idUuid))!, 'credito')
    await caja.actual.comprador.perfilListo
    // The customer now has 30 days, but this note was agreed with 7 and keeps its day. Reading the
    // record anew would move a date that is already on paper.
    expect(caja.actual.vence).toEqual(venta!.vence)
  })

  it('costs him what was agreed while his ticket was open', async () => {
    const { caja, articulo, cliente } = await abrirCaja({
      modulos: { niveles_precio_cliente: true },
      articulos: [refresco],
      clientes: [ana],
    })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.actual.comprador.perfilListo
    await caja.agregarArticulo(articulo('Refresco'))
    const antes = caja.actual.totales.total
    const perfiles = obtenerPerfilesTaller()
    // The record changes while the refreshment is already on the ticket. Its price follows without
    // the line being added again: 23.20 becomes about 11.60.
    await perfiles.guardar({ ...perfiles.deCliente(cliente('Ana Ruiz')), descuentoFijoPct: 50 })
    expect(caja.actual.totales.total).toBeCloseTo(antes / 2, 1)
  })

  it('is given to him on the way, and this ticket is on it then', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Beto' }] })
    await caja.seleccionarCliente(cliente('Beto'))
    caja.agregarLineaLibre('Flete', 1, 10)
    await caja.cambiarFormaPago('CREDITO')
    // Beto has no limit yet, so the ticket stays a cash sale and the notice offers the way to his
    // record.
    expect(caja.actual.comprador.esCredito).toBe(false)
    avisos.banner!.accion!.alPresionar()
    const pagina = await vi.waitUntil(() => navegador.tope, { interval: 1 })
    await obtenerServicioClientes().guardarCliente(cliente('Beto'), { creditoCliente: 300 })
    // Closing the page with an answer tells the till to go on. The ticket turns to credit by
    // itself, without the button being pressed again.
    navegador.cerrarEntrada(pagina, true)
    await vi.waitUntil(() => caja.actual.comprador.esCredito)
  })

  it('stays one where it is charged right after a start', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [ana] })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    caja.agregarLineaLibre('Flete', 1, 10)
    // A list that hasn't read its customers yet, as right after a start. The charge has to wait
    // for it: a customer who isn't found would seem to have no credit.
    registrar('ListaClientes', new ListaClientes())
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
    expect(venta).toMatchObject({ formaPago: 'CREDITO' })
  })

  it('asks what he gets on paper, unless nothing is printed or nothing is owed any more', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }] })
    const fiar = async (sinImpresion: boolean) => {
      // With printing off there is no choice to make, so the question about the paper mustn't come
      // up.
      await buscar('PreferenciasApp').cambiar({ deshabilitarImpresion: sinImpresion })
      await caja.seleccionarCliente(cliente('Ana'))
      await caja.cambiarFormaPago('CREDITO')
      caja.agregarLineaLibre('Flete', 1, 10)
      await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
      // The window on top after the sale tells whether he was asked. The helper leaves it open.
      return navegador.tope?.nombre
    }
    expect(await fiar(true)).not.toBe('comprobante-credito')
    expect(await fiar(false)).toBe('comprobante-credito')
  })

  it('says where the price agreed with him stops at the cost', async () => {
    const { caja, articulo, cliente } = await abrirCaja({
      modulos: { niveles_precio_cliente: true },
      articulos: [{ ...refresco, precioCompra: 19 }],
      clientes: [ana],
    })
    const perfiles = obtenerPerfilesTaller()
    // Half of 20 would be 10, below the cost of 19. The price stops at the cost, and the seller is
    // told why the discount looks smaller than agreed.
    await perfiles.guardar({ ...perfiles.deCliente(cliente('Ana Ruiz')), descuentoFijoPct: 50 })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.buscador.elegir({ articulo: articulo('Refresco') })
    expect(ultimoAviso()).toBe('Tarifa protegida: Precio ajustado al piso de costo en Refresco.')
  })

  it('is for whoever left money in advance, too', async () => {
    // Beto has no credit limit at all. What allows him the credit sale is the money he leaves
    // first.
    const { caja, cliente } = await abrirCaja({
      clientes: [{ nombreCliente: 'Beto' }, { nombreCliente: 'Ana', creditoCliente: 1000 }],
    })
    const anticipo = { tipo: 'DEPOSITO', monto: 500, metodoPago: 'EFECTIVO', nota: '' } as const
    /** It pays for what he takes, if he says so. */
    const llevar = async (nombre: string, precio: number) => {
      await registrarSaldoFavor(cliente(nombre), anticipo)
      await caja.seleccionarCliente(cliente(nombre))
      await caja.cambiarFormaPago('CREDITO')
      expect(caja.actual.comprador.esCredito).toBe(true)
      caja.agregarLineaLibre('Flete', 1, precio)
      // The second answer says yes to using his balance for this sale.
      await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true], ['dialogo', true])])
      return caja.cobro.ultimo?.venta
    }
    expect(await llevar('Beto', 100)).toMatchObject({ total: 116, saldoPendiente: 0 })
    // From 500 the whole 116 is taken, which leaves 384 and no debt. Ana's 580 is more than her
    // 500, so 80 stays owed.
    expect(cliente('Beto')).toMatchObject({ saldoFavor: 384, deudaCliente: 0 })
    // What stands on screen, and on the ticket that opens from there, is what is still owed.
    expect(await llevar('Ana', 500)).toMatchObject({ total: 580, saldoPendiente: 80 })
  })

  it('keeps the next ticket closed while that is charged, though what he left here is still being taken off this one', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }] })
    const anticipo = { tipo: 'DEPOSITO', monto: 500, metodoPago: 'EFECTIVO', nota: '' } as const
    await registrarSaldoFavor(cliente('Ana'), anticipo)
    caja.agregarLineaLibre('Flete', 1, 10)
    caja.nuevaPestana()
    caja.agregarLineaLibre('Flete', 1, 20)
    await caja.seleccionarCliente(cliente('Ana'))
    await caja.cambiarFormaPago('CREDITO')
    // This is the ticket of 23.20 on screen, on Ana's account. The other one, of 11.60, waits
    // behind it.
    const primera = caja.cobrarVenta()
    await responder(['tipo-de-venta', true], ['dialogo', true])
    // Pressed while the balance is still being taken off the first sale. By then the waiting
    // ticket is on screen, so this charges that one.
    const segunda = caja.cobrarVenta()
    await primera
    // The end of the first sale must not free the till, since the second one is still at its
    // payment. Without this the ticket could be charged twice.
    expect(caja.cobro.ocupado).toBe(true)
    await responder(...alContado)
    expect(await segunda).toMatchObject({ total: 11.6 })
    expect(caja.cobro.ocupado).toBe(false)
  })

  it('isn’t needed to pay with money that was left here: the window of a cash sale takes it for all or a part', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Beto' }] })
    // The drawer is read here for the first time, so that the deposit and the sales below are
    // counted in its summary.
    await registrar('ServicioCaja', new ServicioCaja()).lectura
    const anticipo = { tipo: 'DEPOSITO', monto: 150, metodoPago: 'TRANSFERENCIA', nota: '' } as const
    await registrarSaldoFavor(cliente('Beto'), anticipo)
    const llevar = async (pago: FormaPagoElegida) => {
      await caja.seleccionarCliente(cliente('Beto'))
      caja.agregarLineaLibre('Flete', 1, 100)
      const [venta] = await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', pago])])
      const { saldoFavor, deudaCliente } = cliente('Beto')
      const {
        efectivo,
        abonos,
        pendiente,
        credito,
        saldoFavor: usado,
      } = buscar('ServicioCaja').resumen(new Date())
      return [
        [venta?.saldoPendiente, saldoFavor, deudaCliente, efectivo, abonos, pendiente, credito, usado],
        textoFormaPago(venta!),
        pagosDe(venta!),
      ]
    }
    // The balance of 150 pays all of 116 and leaves 34. The drawer got no cash, shows the 150 that
    // came in by transfer as a deposit, and counts the 116 as used and not as credit.
    expect(await llevar({ ...SIN_PAGO, aFavor: 116 })).toEqual([
      [0, 34, 0, 0, 150, 0, 0, 116],
      'SALDO A FAVOR',
      [{ forma: 'De su saldo a favor', monto: 116 }],
    ])
    // The last 34 and 82 in cash make 116. The balance is empty, the used part adds up to 150, and
    // just the 82 are in the drawer.
    expect(await llevar({ ...EN_EFECTIVO, aFavor: 34 })).toEqual([
      [0, 0, 0, 82, 150, 82, 0, 150],
      'CONTADO: efectivo $82.00 · de su saldo a favor $34.00',
      [
        { forma: 'De su saldo a favor', monto: 34 },
        { forma: 'Efectivo', monto: 82 },
      ],
    ])
    // An empty list means that the ledger found no sum that disagrees with its entries.
    expect(await revisarLibro()).toEqual([])
  })

  it('pays with what two tills took too much for one note, and nothing of the next one is left to pay', async () => {
    const { caja, ventas, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Beto' }] })
    await registrar('ServicioCaja', new ServicioCaja()).lectura
    // A payment of 150 that arrives from the cloud without naming a note. As the customer owes
    // nothing, the whole of it becomes his balance.
    const campos = { tipo: 'liquidacion', monto: 150, id_cliente: cliente('Beto').idUuid }
    const json = JSON.stringify({ ...campos, fecha_abono: '2026-03-05T18:00:00Z' })
    await guardarDeNube([{ tabla: 'abonos', id: nuevoUuid(), campos }], (tx, filas) => {
      for (const { tabla, id } of filas) tx.guardar('sync_hecho', { tabla, id, json, updatedAt: '' })
    })
    const llevar = async (pago: FormaPagoElegida) => {
      await caja.seleccionarCliente(cliente('Beto'))
      caja.agregarLineaLibre('Flete', 1, 100)
      const [venta] = await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', pago])])
      const { saldoFavor, deudaCliente } = cliente('Beto')
      // The sale is looked up in the history as well. What is owed has to be zero both in the sale
      // returned by the till and in the list.
      const enHistorial = ventas.porUuid(venta!.idUuid)!
      const debe = enHistorial.saldoPendiente
      const textos = [textoFormaPago(venta!), estadoVenta(enHistorial)]
      return [...textos, venta!.saldoPendiente, debe, saldoFavor, deudaCliente]
    }
    expect(cliente('Beto').saldoFavor).toBe(150)
    expect(await llevar({ ...SIN_PAGO, aFavor: 116 })).toEqual([
      'SALDO A FAVOR',
      'Saldo a favor',
      0,
      0,
      34,
      0,
    ])
    expect(await llevar({ ...EN_EFECTIVO, aFavor: 34 })).toEqual([
      'CONTADO: efectivo $82.00 · de su saldo a favor $34.00',
      'Efectivo y saldo a favor',
      ...[0, 0, 0, 0],
    ])
    // For the drawer it was no credit either.
    expect(buscar('ServicioCaja').resumen(new Date())).toMatchObject({ credito: 0 })
    // The payment from the cloud and the two sales that used it up have to agree in the ledger.
    expect(await revisarLibro()).toEqual([])
  })

  it('stays with a customer whose name was written over by a slip or a scanned code', async () => {
    const { caja, cliente } = await abrirCaja({ clientes: [ana] })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    const { comprador } = caja.actual
    const { nombre, idCliente } = comprador
    // Digits typed or scanned over the name come one after the other, and then the old name is
    // back. The customer isn't let go for them, so his id and his credit are still there.
    for (const texto of ['7', '75', nombre]) comprador.escribirNombre(texto)
    expect(comprador).toMatchObject({ nombre, idCliente, esCredito: true })
    // Another real name is another person. The id goes back to 0 and the sale to cash, or the debt
    // would be written to Ana.
    comprador.escribirNombre('Otra')
    expect(comprador).toMatchObject({ nombre: 'Otra', idCliente: 0, esCredito: false })
  })

  it('is refused to whom the tax lists have blocked since, before anybody has to agree: he can pay at once', async () => {
    const { caja, ventas, articulo, cliente } = await abrirCaja({ articulos: [queso], clientes: [ana] })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    await caja.agregarArticulo(articulo('Queso'))
    // He is blocked after the ticket was already set to credit, so the check at that moment isn't
    // enough and is made again on charging.
    await obtenerServicioClientes().guardarCliente(cliente('Ana Ruiz'), { severidadListaSat: 'bloquea' })
    // The notice is the sole window answered. Had the till asked about the credit first, this
    // answer would find no window of its name.
    await Promise.all([caja.cobrarVenta(), responder(['aviso'])])
    // The ticket has been switched to cash by then, and the next press goes on to the payment.
    expect([ventas.todos.length, caja.actual.comprador.formaPago]).toEqual([0, 'CONTADO'])
    await Promise.all([caja.cobrarVenta(), responder(['aviso'], ...alContado)])
    expect(ventas.todos).toMatchObject([{ formaPago: 'CONTADO' }])
  })

  it('over the limit a seller needs the owner', async () => {
    const { caja, ventas, articulo, cliente } = await abrirCaja({
      rol: 'VENDEDOR',
      articulos: [queso],
      clientes: [ana],
    })
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    await caja.agregarArticulo(articulo('Queso'))
    // One cheese is 116 against a limit of 100. The seller confirms the credit, but the owner says
    // no, and nothing is saved.
    await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true], ['autorizacion', false])])
    expect(ventas.todos).toHaveLength(0)
    expect(ultimoAviso()).toContain('supera el crédito disponible')
    await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true], ['autorizacion', true])])
    expect(ventas.todos).toHaveLength(1)
  })
})

describe('before charging', () => {
  it('who may not sell is told so, however he came to the till', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ rol: 'INSTALADOR', articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    await Promise.all([caja.cobrarVenta(), responder(['aviso'])])
    // The refusal costs nothing: the ticket keeps its line, and somebody who may sell can charge
    // it.
    expect([ventas.todos.length, caja.actual.lineas.length]).toEqual([0, 1])
  })

  it('a seller needs the owner for a discount and for less than the list price', async () => {
    const { caja, articulo } = await abrirCaja({ rol: 'VENDEDOR', articulos: [queso] })
    await caja.agregarArticulo(articulo('Queso'))
    caja.actual.fijarDescuento('5')
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    // After the no there is no window left, so the payment was never opened.
    expect(navegador.pila).toEqual([])
    caja.actual.fijarDescuento('0')
    const [cambiado] = await Promise.all([
      caja.lineas.cambiarPrecio(caja.actual.lineas[0]!, 80),
      responder(['autorizacion', false]),
    ])
    // The price is asked about at once, not on charging. Refused, it reports false and the line
    // keeps its 100.
    expect([cambiado, caja.actual.lineas[0]!.precioUnitario]).toEqual([false, 100])
  })

  it('the discount that a credit sale was made with stays on it, whoever adds an article', async () => {
    const { caja, articulo, cliente } = await abrirCaja({
      articulos: [queso, refresco],
      clientes: [{ ...ana, creditoCliente: 1000 }],
    })
    await caja.agregarArticulo(articulo('Queso'))
    // The owner takes 16 off 116, which leaves a debt of 100.
    caja.actual.fijarDescuento('16')
    await caja.seleccionarCliente(cliente('Ana Ruiz'))
    await caja.cambiarFormaPago('CREDITO')
    const preguntas = responder(['tipo-de-venta', true], ['comprobante-credito'])
    const [venta] = await Promise.all([caja.cobrarVenta(), preguntas])
    buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
    await ponerDocumento(caja, venta!, 'credito')
    await caja.agregarArticulo(articulo('Refresco'))
    // One peso more than the note was made with, so the seller has to ask. The no leaves the debt
    // at 100.
    caja.actual.fijarDescuento('17')
    await Promise.all([caja.cobro.accionCobrar(), responder(['autorizacion', false])])
    expect(cliente('Ana Ruiz').deudaCliente).toBe(100)
    // With the old discount nobody is asked. The refreshment adds 23.20, which makes 123.20.
    caja.actual.fijarDescuento('16')
    await caja.cobro.accionCobrar()
    expect(cliente('Ana Ruiz').deudaCliente).toBe(123.2)
  })

  it('what was agreed to isn’t asked again while it stays the same, and is on the record', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ rol: 'VENDEDOR', articulos: [queso] })
    await caja.agregarArticulo(articulo('Queso'))
    caja.actual.fijarDescuento('5')
    // The owner agrees, and then the payment is left without an answer. The ticket stays open and
    // the agreement with it.
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', true], ['forma-de-pago'])])
    // Agreed was a discount of 5 on this total. Another amount is another question, and a no to it
    // doesn't take the first agreement away.
    caja.actual.fijarDescuento('6')
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    caja.actual.fijarDescuento('5')
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    // The text names the discount and the total before it: 111 and 5 are the 116. The refused 6
    // isn't in the record.
    expect(ventas.todos[0]?.cambios).toMatchObject([
      { que: 'Descuento de $5.00 en $116.00', constancia: expect.stringContaining('código local') },
    ])
  })

  it('leaving the VAT out is a lower price, and asks like one', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ rol: 'VENDEDOR', articulos: [queso] })
    await caja.agregarArticulo(articulo('Queso'))
    caja.actual.cambiarIva(false)
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    expect(ventas.todos).toEqual([])
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', true], ['forma-de-pago'])])
    // Who agreed to $16.00 less hasn't agreed to what came on the ticket afterwards.
    await caja.agregarArticulo(articulo('Queso'))
    // Two cheeses without VAT are 32 less and not 16, so the agreement no longer covers it.
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    // Back to one piece the first agreement fits again, and just the payment is answered.
    caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 1)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(ventas.todos).toMatchObject([{ total: 100, cambios: [{ que: 'Cobrada sin IVA' }] }])
  })

  it('a quote without VAT has none on its own goods, and no others', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [queso, refresco] })
    await caja.agregarArticulo(articulo('Queso'))
    caja.actual.cambiarIva(false)
    const { idUuid } = (await caja.cobro.accionCotizar())!
    buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
    await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'continuar')
    // The refreshment wasn't part of the quote. Without VAT it would be sold for less than anybody
    // agreed to.
    await caja.agregarArticulo(articulo('Refresco'))
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    caja.lineas.eliminar(
      caja.actual.lineas.find(linea => linea.idArticulo === articulo('Refresco').idArticulo)!,
    )
    // With the quoted goods alone no one has to agree, and the cheese is sold for 100.
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(ventas.todos).toMatchObject([{ tipoDocumento: 'VENTA', total: 100 }])
  })

  it('what the owner quoted at a special price is sold by anybody, and no more of it than that', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [queso] })
    await caja.agregarArticulo(articulo('Queso'), 2)
    await caja.lineas.cambiarPrecio(caja.actual.lineas[0]!, 80)
    caja.actual.cambiarIva(false)
    caja.actual.fijarDescuento('10')
    // Quoted are two at 80, without VAT and with 10 off, so 150 in all. Price, VAT and discount
    // were all decided by the owner.
    const { idUuid } = (await caja.cobro.accionCotizar())!
    buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
    await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'continuar')
    // The third piece is beyond the quote, and for it the seller would need somebody who agrees.
    caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 3)
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 2)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(ventas.todos).toMatchObject([{ tipoDocumento: 'VENTA', total: 150 }])
  })

  it('what the owner took off a quote is taken off its goods, and not off what somebody puts in their place', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [queso, { ...refresco, stock: 99 }] })
    await caja.agregarArticulo(articulo('Queso'), 2)
    caja.actual.fijarDescuento('20')
    const { idUuid } = (await caja.cobro.accionCotizar())!
    buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
    await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'continuar')
    // However much those cost.
    await caja.agregarArticulo(articulo('Refresco'), 30)
    // Now there are thirty refreshments and no cheese. The 20 were agreed for the cheese, so on
    // these goods they have to be asked for, however small a share they are.
    caja.lineas.eliminar(caja.actual.lineas[0]!)
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    // One of two cheeses, for half of it.
    await caja.agregarArticulo(articulo('Queso'))
    // Takes the refreshments off, which leaves one of the two quoted cheeses.
    caja.lineas.eliminar(caja.actual.lineas[0]!)
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    // Half of the goods carry half of the discount: 10 needs nobody, where 20 did. 116 less 10 is
    // 106.
    caja.actual.fijarDescuento('10')
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(ventas.todos).toMatchObject([{ tipoDocumento: 'VENTA', total: 106 }])
  })

  it('a clock that was set back is asked about, once', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [refresco] })
    const vender = async (...antes: [string, unknown][]) => {
      await caja.agregarArticulo(articulo('Refresco'))
      await Promise.all([
        caja.cobrarVenta(),
        responder(...antes, ...(antes[0]?.[1] === false ? [] : alContado)),
      ])
      return ventas.todos.length
    }
    await vender()
    const ayer = Date.now() - 86_400_000
    // Just the date is replaced. With the timers stopped too, whatever waits for a window would
    // wait for ever.
    vi.useFakeTimers({ now: ayer, toFake: ['Date'] })
    expect(await vender(['app-modal-pantalla-completa', false])).toBe(1)
    // The refused sale left its refreshment on the ticket, and the next one starts from none.
    caja.limpiarDocumento()
    expect(await vender(['app-modal-pantalla-completa', true])).toBe(2)
    // Once confirmed, the clock isn't asked about again: the third sale needs no more than its
    // payment.
    expect(await vender()).toBe(3)
    vi.useRealTimers()
  })

  it('a discount that is no number of pesos is refused in words', async () => {
    const { caja, ventas, articulo } = await abrirCaja({ articulos: [refresco] })
    await caja.agregarArticulo(articulo('Refresco'))
    // A percentage isn't read as an amount. The total stays as if nothing had been typed, and
    // charging stops instead of dropping the discount silently.
    caja.actual.fijarDescuento('10%')
    expect(caja.actual.totales.total).toBe(23.2)
    await caja.cobrarVenta()
    expect(ultimoAviso()).toBe('Descuento: “10%”: Escribe solo un número, como 1,250.50')
    // One cent more than the sale itself. It isn't applied either, so the total never falls below
    // zero.
    caja.actual.fijarDescuento('23.21')
    expect(caja.actual.totales.total).toBe(23.2)
    await caja.cobrarVenta()
    expect(ultimoAviso()).toBe('Descuento: “23.21”: Es más que la venta: $23.20')
    expect(ventas.todos).toEqual([])
  })

  it('more than there is gets a question, or a no', async () => {
    const { caja, articulo, ventas } = await abrirCaja({ articulos: [queso, refresco] })
    // Six of a stock of five. While negative stock is allowed this is a question, and the no
    // leaves the sale unmade.
    await caja.agregarArticulo(articulo('Queso'), 6)
    await Promise.all([caja.cobrarVenta(), responder(['app-modal-pantalla-completa', false])])
    expect(ventas.todos).toHaveLength(0)
    const { buscar } = await import('#registry')
    await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
    await caja.cobrarVenta()
    expect(ultimoAviso()).toBe('Inventario: No hay existencia suficiente de QUESO (hay 5)')
    // With negative stock forbidden the article isn't even added, and undefined says so to the
    // caller.
    expect(await caja.agregarArticulo(articulo('Queso'))).toBeUndefined()
    // The next one that is sold doesn't take the notice away: this one may be in the bag.
    await caja.buscador.elegir({ articulo: articulo('Refresco') })
    expect(ultimoAviso()).toContain('Queso')
  })

  it('nobody is asked about the stock of what was never counted', async () => {
    const { caja, articulo, ventas } = await abrirCaja({ articulos: [{ ...refresco, stock: 0 }] })
    for (const vendidas of [1, 2]) {
      await caja.agregarArticulo(articulo('Refresco'))
      await Promise.all([caja.cobrarVenta(), responder(...alContado)])
      // The stock goes to -1 and then to -2 without a question. Zero here means that nobody
      // counted, so a warning on each sale would say nothing.
      expect([ventas.todos.length, articulo('Refresco').stock]).toEqual([vendidas, -vendidas])
    }
  })

  // The owner's answer also goes into the catalogue, from where the next sale takes it. A seller's
  // answer counts for his sale alone, and the catalogue stays at 0.
  it.each([
    ['ADMINISTRADOR', 92.8],
    ['VENDEDOR', 0],
  ])('nothing is given away because its price was never put in: %s says it once', async (rol, deCatalogo) => {
    const { caja, articulo, ventas } = await abrirCaja({ rol, articulos: [{ ...queso, precioVenta: 0 }] })
    await caja.agregarArticulo(articulo('Queso'), 2)
    // The question about the price is left without an answer, so nothing is sold for nothing.
    await Promise.all([caja.cobrarVenta(), responder(['dialogo'])])
    expect(ventas.todos).toHaveLength(0)
    await Promise.all([caja.cobrarVenta(), responder(['dialogo', '92.80'], ...alContado)])
    // The price is typed with VAT: two at 92.80 are 185.60.
    expect(ventas.todos).toMatchObject([{ total: 185.6 }])
    expect(precioConIva(articulo('Queso').precioVenta)).toBe(deCatalogo)
  })
})

it('takes from the oldest batches, sells the rest without one, and lowers them with the sale', async () => {
  const { caja, articulo } = await abrirCaja({ modulos: { lotes: true }, articulos: [queso] })
  const lote = (existencia: number, mes: number) =>
    ponerLote(articulo('Queso'), existencia, { costoUnitario: 60, fechaEntrada: new Date(2025, mes, 1) })
  // The newer batch is put in first, so the order of the lines below can come from the dates and
  // not from the order of entry.
  const nuevo = await lote(2, 1)
  const viejo = await lote(1.2, 0)
  // Four pieces are split into 1.2 of the January batch, 2 of the February one and 0.8 without a
  // batch, for which no cost is known.
  await caja.agregarArticulo(articulo('Queso'), 4)
  expect(caja.actual.lineas.map(l => [l.idLote, l.cantidad, l.costoLote])).toEqual([
    [viejo.idUuid, 1.2, 60],
    [nuevo.idUuid, 2, 60],
    [undefined, 0.8, undefined],
  ])
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Both batches are used up by the sale, and the part without one doesn't pull any of them below
  // zero.
  expect(await quedanEnLotes()).toEqual([])
})

it('quotes no other customer’s ticket where the key was pressed twice', async () => {
  const { caja, ventas } = await abrirCaja()
  caja.agregarLineaLibre('De otro', 1, 50)
  caja.nuevaPestana()
  caja.agregarLineaLibre('Flete', 1, 100)
  // The quote takes the ticket of 116 off the screen, and the one that waited comes up in its
  // place.
  await caja.cobro.accionCotizar()
  // Pressed again at once, this would hit the ticket of the other customer. Neither it nor the
  // charge after it does anything.
  await caja.cobro.accionCotizar()
  await caja.cobro.accionCobrar()
  expect(ventas.todos.map(({ total }) => total)).toEqual([116])
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'DE OTRO' }])
  // Moves the clock on by 600 ms. By then a press is meant for the ticket on screen, and that one
  // is quoted.
  const reloj = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 600)
  await caja.cobro.accionCotizar()
  expect(ventas.todos).toHaveLength(2)
  reloj.mockRestore()
})

it('saves a quote, which later becomes one sale with the same folio', async () => {
  const { caja, ventas, articulo } = await abrirCaja({ articulos: [queso] })
  await caja.agregarArticulo(articulo('Queso'), 2)
  const cotizacion = (await caja.generarCotizacion())!
  expect(cotizacion).toMatchObject({ tipoDocumento: 'COTIZACION', estadoDocumento: 'ABIERTA', total: 232 })
  // A quote reserves nothing: the shelf still has all five.
  expect(articulo('Queso').stock).toBe(5)
  // The quote can still change before it is sold. The sale takes three at 116, which is 348, and
  // two of the five are left.
  caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 3)
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  expect(venta).toMatchObject({
    folio: cotizacion.folio,
    idUuid: cotizacion.idUuid,
    tipoDocumento: 'VENTA',
    total: 348,
  })
  expect(ventas.todos).toMatchObject([{ tipoDocumento: 'VENTA', total: 348 }])
  expect(articulo('Queso').stock).toBe(2)
})

it('takes a scan as it is, whatever was left in the field', async () => {
  const { caja } = await abrirCaja({ articulos: [refresco, queso] })
  const { buscador } = caja
  const escanear = (codigo: string) => {
    // Lets the keyboard report what came in as a scan, which the test can't produce by speed. It
    // does so once, for the next `enviar`.
    vi.spyOn(teclado.rafaga, 'sinSobras').mockReturnValueOnce(codigo)
    buscador.escribir(buscador.texto + codigo)
    return buscador.enviar()
  }
  buscador.escribir('2*que')
  // The field now reads “2*que7501000111222”. The typed letters are left out of the search, but
  // the quantity before the asterisk still counts.
  await escanear('7501000111222')
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'REFRESCO', cantidad: 2 }])
  await escanear('9999999999999')
  expect(ultimoAviso()).toBe('Artículo no encontrado: No existe ningún artículo con el código: 9999999999999')
  expect(avisos.banner!.tono).toBe('aviso')
})

it('shows the change of a sale until other cash goes into the drawer or out of it', async () => {
  const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const anotar = (tipo: 'DEPOSITO' | 'REEMBOLSO', metodoPago: string) =>
    registrarSaldoFavor(cliente('Ana'), { tipo, monto: 20, metodoPago, nota: '' })
  // Cash that moved before the sale has no influence on the change shown after it.
  await anotar('DEPOSITO', 'EFECTIVO')
  caja.agregarLineaLibre('Flete', 1, 40)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // A transfer doesn't touch the drawer, so the change of 3.60 is still in view.
  await anotar('DEPOSITO', 'TRANSFERENCIA')
  expect(caja.cobro.ultimo?.pago.cambio).toBe(3.6)
  // Cash paid back is counted out of the same drawer. A change that still stood there could be
  // handed out a second time.
  await anotar('REEMBOLSO', 'EFECTIVO')
  expect(caja.cobro.ultimo).toBeUndefined()
  await buscar('ServicioCaja').registrarCorte({} as never)
  expect(caja.cobro.ultimo).toBeUndefined()
})

it('shows no longer what was paid by card once that sale is cancelled', async () => {
  const { caja } = await abrirCaja()
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  caja.agregarLineaLibre('Flete', 1, 40)
  // Without cash there is no movement in the drawer that could take the display away, so the
  // cancelling itself has to do it.
  const tarjeta = { ...SIN_PAGO, formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO' }
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', tarjeta])])
  expect(caja.cobro.ultimo?.venta.idUuid).toBe(venta!.idUuid)
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(venta!.idUuid))!, {} as never)
  expect(caja.cobro.ultimo).toBeUndefined()
})

it('begins a new product with the code that was just scanned in vain, while the notice of it stands', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
  // Opens the form for a new product, reads the barcode it would start with and closes it again
  // without an answer.
  const codigoNuevo = async () => {
    void caja.buscador.crearArticulo()
    const formulario = await vi.waitUntil(
      () => navegador.tope?.nombre === 'formulario-articulo' && navegador.tope,
    )
    // The window isn't rendered. Drawing it gives the React element, and its props show what the
    // form was opened with.
    const { props } = formulario.dibujar!(() => {}) as ReactElement<{ precarga: PrecargaArticulo }>
    navegador.cerrarEntrada(formulario)
    return props.precarga.codigoBarras
  }
  await caja.buscador.escanear('7509999999999')
  expect(await codigoNuevo()).toBe('7509999999999')
  await caja.buscador.escanear('7509999999999')
  // Once the notice is gone the code is forgotten too. A product made later has nothing to do with
  // it.
  avisos.quitar(avisos.banner!.id)
  expect(await codigoNuevo()).toBeUndefined()

  // Of two the first comes back once the second is settled, and it is named to the next customer, too.
  await caja.buscador.escanear('7508888888888')
  await caja.buscador.escanear('7507777777777')
  // Of two unknown codes the form takes the one whose notice is on top.
  expect(await codigoNuevo()).toBe('7507777777777')
  avisos.quitar(avisos.banner!.id)
  expect(await codigoNuevo()).toBe('7508888888888')
  // That the second is saved now lies over the first.
  avisarHecho('Producto guardado')
  // A plain message lies over the notice but doesn't settle it, so the code is still offered.
  expect(await codigoNuevo()).toBe('7508888888888')
  avisos.quitar(avisos.banner!.id)
  await caja.agregarArticulo(articulo('Refresco'))
  // The ticket on which it was scanned is still open, and therefore the notice outlives the step
  // to a new one.
  caja.nuevaPestana()
  expect(ultimoAviso()).toContain('7508888888888')
  expect(await codigoNuevo()).toBe('7508888888888')
})

it('names a code that no product has no longer than the ticket is open for which it was scanned', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
  // Starts without notices, since the check at the end expects none at all.
  avisos.vaciar()
  await caja.agregarArticulo(articulo('Refresco'))
  await caja.buscador.escanear('7509999999999')
  expect(ultimoAviso()).toContain('7509999999999')
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Takes away the notice of the sale. The one about the unknown code would show beneath it, had
  // it not gone with its ticket.
  avisos.quitar(avisos.banner!.id)
  expect(ultimoAviso()).toBeUndefined()
})

it('sells on credit to somebody whose name was only typed, once he has a record', async () => {
  const { caja, articulo, cliente } = await abrirCaja({ articulos: [refresco], clientes: [ana] })
  await caja.agregarArticulo(articulo('Refresco'))
  // Writing a name links no record, so there is nobody yet to whom a debt could be written.
  caja.actual.comprador.escribirNombre('Ana')
  // Asking for credit leads to the quick record first. Its answer becomes the customer of the
  // ticket, which turns to credit in the same step.
  await Promise.all([caja.fiar(), responder(['alta-rapida-cliente', cliente('Ana Ruiz')])])
  expect(caja.actual.comprador).toMatchObject({ esCredito: true, creditoDisponible: 100 })
})

it('says no longer that a product is missing once it was added under another name', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [refresco] })
  caja.buscador.escribir('galle')
  await caja.buscador.enviar()
  expect(ultimoAviso()).toContain('galle')
  const hecho = caja.buscador.crearArticulo()
  const formulario = await vi.waitUntil(
    () => navegador.tope?.nombre === 'formulario-articulo' && navegador.tope,
  )
  // The form answers with an article whose name doesn't contain “galle”. The notice has to go
  // because the question was settled, not because the search now finds something.
  navegador.cerrarEntrada(formulario, articulo('Refresco'))
  await hecho
  expect(caja.actual.lineas).toHaveLength(1)
  expect(ultimoAviso()).not.toContain('galle')
})

describe('what was asked for one customer, and answered once another one was served', () => {
  const libre = { descripcion: 'FLETE', cantidad: 1, precioUnitario: 50 }
  // Each row gives what is asked, the window it opens and the step that opens it. All of them wait
  // for an answer while the till can go on with others.
  const formas: [string, string, (caja: ControladorVenta) => unknown][] = [
    ['a new product', 'formulario-articulo', caja => caja.buscador.crearArticulo()],
    [
      'a product that was scanned in vain',
      'formulario-articulo',
      async caja => {
        await caja.buscador.escanear('7509999999999')
        return avisos.banner!.accion!.alPresionar()
      },
    ],
    ['something that isn’t in the catalogue', 'producto-libre', agregarProductoLibre],
    ['a debtor', 'alta-rapida-cliente', caja => caja.fiar()],
  ]
  it.each(formas)('is his alone, and nobody’s once he has left: %s', async (_, nombre, pedir) => {
    // Runs each case twice: once with the first customer's ticket still waiting, and once with it
    // already finished.
    for (const sigueAhi of [true, false]) {
      const { caja, articulo, cliente } = await abrirCaja({ articulos: [refresco], clientes: [ana] })
      caja.actual.comprador.escribirNombre('Ana')
      const suyo = caja.actual
      const pedido = pedir(caja)
      const entrada = await vi.waitUntil(() => navegador.tope?.nombre === nombre && navegador.tope)
      // Lets the till finish starting, so that nothing but the open question is under way when the
      // tickets change.
      await caja.lista()
      // Half done it waits among the things to finish.
      navegador.apartar(entrada)
      caja.nuevaPestana()
      const otro = caja.actual
      // Ends his ticket while his question is still open. The answer then has no place to go and
      // must not fall to the one on screen.
      if (!sigueAhi) caja.terminar(suyo)
      navegador.recuperar(entrada)
      const respuestas: Record<string, unknown> = {
        'formulario-articulo': articulo('Refresco'),
        'alta-rapida-cliente': cliente('Ana Ruiz'),
        'producto-libre': libre,
      }
      navegador.cerrarEntrada(entrada, respuestas[nombre])
      await pedido
      // An article or a linked customer counts as an answer that arrived. The name typed at the
      // start doesn't, because it has no id.
      const tiene = ({ lineas, comprador }: typeof suyo) => lineas.length > 0 || comprador.idCliente > 0
      // His ticket has the answer just when he is still there. The other one never does.
      expect([suyo, otro].map(tiene)).toEqual([sigueAhi, false])
    }
  })
})

it('offers no new product to a seller who may not add one, but the way to sell it all the same', async () => {
  const { caja } = await abrirCaja({ rol: 'VENDEDOR', articulos: [refresco] })
  await caja.buscador.escanear('7509999999999')
  expect(ultimoAviso()).toMatch(/producto libre/)
  // A button he may not use would lead him nowhere, so the notice has none and names the free
  // product instead.
  expect(avisos.banner?.accion).toBeUndefined()
})

it('sells no kit whose parts are not on the shelf', async () => {
  const { caja, articulo, ventas } = await abrirCaja({ articulos: [queso] })
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  await obtenerListaKits().carga
  const componentes = [{ id_producto: articulo('Queso').idUuid, cantidad: 3 }]
  const json = JSON.stringify({ id: 'k1', nombre: 'Botana', sku: 'BOT-1', precio: 150, componentes })
  // Writes the kit as a row that has already come from the cloud, which is where the list of kits
  // reads it.
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  await caja.buscador.escanear('BOT-1')
  // The kit needs three cheeses and these are three more. Each fits into the stock of five, but
  // together they are six.
  await caja.agregarArticulo(articulo('Queso'), 3)
  await caja.cobrarVenta()
  expect(ultimoAviso()).toBe('Inventario: No hay existencia suficiente de Queso (hay 5)')
  expect(ventas.todos).toEqual([])
})

it('what a kit is called on the invoice goes with it, and comes back with it', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [queso] })
  const fichas = obtenerListaFichasKit()
  await Promise.all([obtenerListaKits().carga, fichas.carga])
  const componentes = [{ id_producto: articulo('Queso').idUuid, cantidad: 1 }]
  const json = JSON.stringify({ id: 'k1', nombre: 'Botana', sku: 'BOT-1', precio: 150, componentes })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  // The text for the invoice isn't part of the kit's row but is kept beside it, so both have to be
  // stored before the scan.
  const vacia = fichas.deKit('k1')
  const { enEquipo } = fichas.cambioDe('k1', { ...vacia, lineaFactura: 'BOTANA PARA 4' }, vacia)!
  await guardarEnEquipo(enEquipo)
  const { pie } = caja.actual
  // Something is written there already. The kit's text is put behind it and later taken off again
  // without harm to it.
  pie.cambiar('factura', 'ENTREGA EN SALÓN')
  // Two kits bring their text once, not once per piece.
  await caja.buscador.escanear('2*BOT-1')
  expect(pie.factura).toBe('ENTREGA EN SALÓN BOTANA PARA 4')
  caja.lineas.eliminar(caja.actual.lineas[0]!)
  expect(pie.factura).toBe('ENTREGA EN SALÓN')
  avisos.banner?.accion?.alPresionar()
  expect(pie.factura).toBe('ENTREGA EN SALÓN BOTANA PARA 4')
})

it('sells a kit as one line, and a template as its articles', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [refresco, { ...queso, stock: 6 }] })
  // The second part belongs to no known article. The kit and the template both have to go on
  // without it and count it as left out.
  const partes = [
    { id_producto: articulo('Queso').idUuid, cantidad: 2 },
    { id_producto: 'otro', cantidad: 1 },
  ]
  const renglones = partes.map(parte => ({ ...parte, precio: 90, nombre: 'Queso rallado' }))
  const filas = {
    kits: [{ id: 'k1', nombre: 'Botana', sku: 'BOT-1', precio: 150, componentes: partes }],
    plantillas_venta: [
      { id: 'p1', nombre: 'Lunes', renglones },
      { id: 'p2', activo: false },
    ],
  }
  await Promise.all([obtenerListaKits().carga, obtenerListaPrecargas().carga])
  await guardarEnEquipo(tx => {
    for (const [tabla, suyas] of Object.entries(filas))
      for (const fila of suyas)
        tx.guardar('sync_hecho', { tabla, id: fila.id, json: JSON.stringify(fila), updatedAt: '' })
  })
  // The code is found whatever its case, and a kit can be sold in fractions.
  caja.buscador.escribir('1.5*bot-1')
  // One of its parts is gone: nobody sells it whole without knowing.
  await Promise.all([caja.buscador.enviar(), responder([MODAL_COMPLETO, true])])
  expect(ultimoAviso()).toBe('Kit: Botana: 1 línea agregada (1 omitido(s))')
  // Of the two templates stored, the one marked as inactive isn't offered.
  expect(caja.conjuntos.precargas).toHaveLength(1)
  await caja.conjuntos.aplicarPrecarga(caja.conjuntos.precargas[0]!)
  expect(ultimoAviso()).toBe('Precarga: Lunes: 1 línea(s) (1 omitido(s))')
  // The kit stays one line of 1.5 at its own price and keeps its parts with it: two cheeses each
  // make three. The template has no line of its own, and its cheese comes in at the price and
  // under the name it gives.
  expect(caja.actual.lineas).toMatchObject([
    {
      nombreArticulo: 'BOTANA',
      sku: 'BOT-1',
      cantidad: 1.5,
      precioUnitario: 150,
      componentesKit: [{ nombre: 'Queso', cantidad: 3 }],
    },
    { nombreArticulo: 'QUESO RALLADO', cantidad: 2, precioUnitario: 90 },
  ])
  expect(caja.conjuntos.buscarKits('botan').kits).toMatchObject([{ sku: 'BOT-1' }])
  await obtenerListaKits().guardar(obtenerListaKits().nuevo({ nombreKit: 'Antojo' }))
  const eleccion = caja.conjuntos.elegirKit()
  const { dibujar } = await vi.waitUntil(() => navegador.tope)
  // The window isn't drawn on a page, so its choices are read from the props of its element.
  const { opciones } = (dibujar!(() => {}) as ReactElement<{ opciones: { etiqueta: string }[] }>).props
  expect(opciones.map(({ etiqueta }) => etiqueta)).toEqual(['Antojo', 'Botana'])
  await responder(['dialogo'])
  // Leaving the choice without an answer reports that nothing was added.
  expect(await eleccion).toBe(false)
  // The sale lowers the stock of the parts, not of the kit, so it is the cheese that has to be
  // compared.
  const antes = articulo('Queso').stock
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Three in the kits, two by the template.
  expect(articulo('Queso').stock).toBe(antes - 5)
})

it('leads to the first template whoever works with them, and nobody else', async () => {
  for (const kits of [false, true]) {
    const { conjuntos } = (await abrirCaja({ modulos: { kits } })).caja
    // Whether templates are offered depends on the module for kits. Asking for one directly is
    // possible in both cases and says that there are none.
    expect(conjuntos.ofrecePrecargas).toBe(kits)
    expect(await conjuntos.elegirPrecarga()).toBe(false)
    expect(ultimoAviso()).toBe('Precargas: No hay precargas creadas.')
  }
})

it('names all of a template that isn’t on the shelf, and not only the last one', async () => {
  const sinNada = ['Cable', 'Cámara'].map(nombre => ({ nombre, stock: 0 }))
  const { caja, articulo } = await abrirCaja({ articulos: [...sinNada, queso] })
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  // Two of the three articles have no stock, and negative stock is forbidden. The cheese between
  // them still goes in, and both refusals are told in one notice, where the later would otherwise
  // cover the earlier.
  await caja.conjuntos.aplicarPrecarga({
    idPrecarga: 1,
    nombrePrecarga: 'Lunes',
    notas: '',
    oculto: false,
    items: ['Cable', 'Queso', 'Cámara'].map(nombre => ({
      idArticulo: articulo(nombre).idArticulo,
      cantidad: 1,
      precioUnitario: 0,
      nombreLinea: '',
    })),
  })
  expect(caja.actual.lineas).toHaveLength(1)
  expect(ultimoAviso()).toBe('Precarga: No entraron en la venta: Cable, Cámara')
})

it('has the goods of a template right after a start, too', async () => {
  const antes = await abrirCaja({ articulos: [queso] })
  const { idArticulo } = antes.articulo('Queso')
  // Opened on the same folder without waiting, so the catalogue may not be read yet. The template
  // has to wait for it, or its article would count as unknown and be left out.
  const { caja } = await abrirCaja({ carpeta: antes.plataforma.carpeta, sinEsperar: true })
  await caja.conjuntos.aplicarPrecarga({
    idPrecarga: 1,
    nombrePrecarga: 'Lunes',
    notas: '',
    oculto: false,
    items: [{ idArticulo, cantidad: 2, precioUnitario: 90, nombreLinea: '' }],
  })
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'QUESO', cantidad: 2 }])
})
