/*
 * Runs what a user can do with a work sheet: close, charge, reopen, assign or delete it, take over
 * editing, and print it or a customer's history as PDF. Closing and charging share one path: the
 * linked documents are fetched, formasDeCerrar turns materials, quotes and sales into a list of
 * options, and elegirForma shows them and runs the one picked. The changes of state and assignee
 * made here save a copy of the sheet together with the one it was made from. The PDF code is
 * imported when it is asked for.
 */
import { when } from 'mobx'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { elegirCliente } from '#features/customers/puertas'
import { cobrarCotizacion, cobrarEncargo } from '#features/pos/puertas'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, confirmarSiNo, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import type { OpcionLista } from '#ui/dialogs/preguntas'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { cotizarMateriales, materialesSinDocumento } from '../cotizarMateriales'
import {
  documentosDe,
  nombrarDocumento,
  sigueEnPie,
  traerDocumentos,
  vinculosDe,
} from '../ListaDocumentosHoja'
import {
  cantidadesDe,
  claveDeCliente,
  clienteDeHoja,
  estaCerrada,
  type Hoja,
  materialesComoLineas,
  materialesDe,
  nombreEnHoja,
  notaDeHoja,
  obtenerListaHojas,
  obtenerMaterialesHoja,
  POR_COBRAR,
  tituloDeHoja,
  totalMateriales,
} from '../ListaHojas'
import {
  fueraDeVentas,
  materialesPorCobrar,
  porAtender,
  queFalta,
  seSabeVendido,
  sinCobrar,
  textoMateriales,
} from '../sinCobrar'
import { type ControlHoja, ocupadaPor } from './ControlHoja'
import { type Firmante, firmaVigente, loHizoElDueno, nombresDeFirmas } from './evidenciasHoja'

/**
 * Verb forms for the answer of queFalta, so that one text serves both cases: 'cobrar' gives “Ya no
 * se cobra”, 'cotizar' gives “Ya no se cotiza”.
 */
const SE_HACE = { cobrar: 'cobra', cotizar: 'cotiza' } as const

/**
 * Also runs on a sheet that is closed already, to settle that its materials won't be charged or
 * quoted any more; the notice tells the two cases apart. Without a second argument, or with
 * undefined, alCerrar records the quantities the sheet has now.
 */
async function terminar(hoja: Hoja, alCerrar = cantidadesDe(hoja.idUuid)) {
  // The default applies to undefined alone, so a sheet that was closed before keeps its first
  // closing date.
  const { fechaCierre = new Date() } = hoja
  await obtenerListaHojas().guardar({ ...hoja, estado: 'CERRADA', fechaCierre, alCerrar }, hoja)
  avisarHecho(estaCerrada(hoja) ? `Ya no se ${SE_HACE[queFalta(hoja)]}` : 'Hoja cerrada')
}

/**
 * An option that carries its own action. elegirForma finds it again by valor, so no two options in
 * one list may share a valor.
 */
interface Opcion extends OpcionLista<string> {
  readonly hacer: () => unknown
}

/** How a sheet can end that has something to charge; the usual way first. */
export async function formasDeCerrar(hoja: Hoja): Promise<Opcion[]> {
  // Reads the linked documents as they stand in memory: the caller has to await traerDocumentos
  // first, as cerrarHoja and cobrarHoja do, or an existing sale is overlooked and its materials
  // are offered for charging again.
  const documentos = documentosDe(hoja).filter(sigueEnPie)
  const encargo = { tipo: 'hoja', id: hoja.idUuid, titulo: `Hoja de ${clienteDeHoja(hoja)}` }
  const lineas = materialesPorCobrar(hoja.idUuid)
  const gratis = totalMateriales(lineas) === 0
  const cerrar = (etiqueta: string, detalle?: string): Opcion => ({
    valor: 'cerrar',
    etiqueta,
    detalle,
    icono: 'lock_outlined',
    // Passes no alCerrar, so whoever picks this settles the materials at their present quantities,
    // unlike the POR_COBRAR that cerrarHoja can store.
    hacer: () => terminar(hoja),
  })
  const cobrar = (etiqueta: string, detalle?: string): Opcion => ({
    valor: 'cobrar',
    etiqueta,
    detalle,
    icono: 'point_of_sale',
    // Doesn't call terminar: the till gets the sheet as encargo, and the closing comes with the
    // sale.
    hacer: () =>
      cobrarEncargo({
        encargo,
        cliente: hoja.cliente,
        // The sale names him also where he was deleted since, or never had a record.
        nombreCliente: nombreEnHoja(hoja),
        nota: notaDeHoja(hoja),
        lineas,
      }),
  })
  const cotizar: Opcion = {
    valor: 'cotizar',
    etiqueta: 'Cotizar los materiales',
    icono: 'request_quote_outlined',
    // The quote has to exist before the sheet closes: where none comes back, the sheet stays as it
    // was. A sheet that is already closed isn't saved again, and the quote is shown last, once the
    // link and the state are settled.
    hacer: async () => {
      const cotizacion = await cotizarMateriales(hoja)
      if (!cotizacion) return
      if (estaCerrada(hoja)) avisarHecho('Cotización vinculada a la hoja')
      else await terminar(hoja)
      await mostrarDetalleDocumento(cotizacion)
    },
  }
  const enVenta = documentos.find(({ esVenta }) => esVenta)
  // With a sale present, what counts is the materials outside of sales; with none, all that
  // materialesPorCobrar gave. An empty result next to a sale means there is nothing left to sell.
  const sinVender = enVenta ? fueraDeVentas(hoja, materialesDe(hoja.idUuid)) : lineas
  const cotizaciones = documentos.filter(({ esVenta, venta }) => venta && !esVenta)
  // The first of the quotes, of which there may be more; whether it is the sole one is tested by
  // the length further down.
  const [unica] = cotizaciones
  const cobrarla: Opcion[] = []
  const vinculos = vinculosDe(hoja.idUuid)
  // One that somebody wrote at the till may have them under other names.
  const deMateriales = cotizaciones.every(({ vinculados }) =>
    vinculos.some(({ documento, materiales }) => vinculados.includes(documento) && materiales),
  )
  // What was added to the sheet after it was quoted. It is looked up just where a quote exists,
  // the quotes were made from the sheet's materials and something is unsold; otherwise names that
  // differ would make quoted goods look missing.
  const faltan = unica && deMateriales && sinVender.length ? await materialesSinDocumento(hoja) : []
  // Who only came to quote hasn't sold anything yet.
  const porHacer = queFalta(hoja)
  // Decides the order of the options further down: for a sheet that came for a quote, quoting or
  // leaving it as a quote goes first, and charging goes last.
  const soloCotiza = porHacer === 'cotizar'
  // Whoever sells the quote later charges only what is in it.
  const dejar = cerrar(
    'Dejar como cotización',
    faltan.length ? `Sin ${porHacer}: ${textoMateriales(faltan)}` : undefined,
  )
  // A single quote can be turned into a sale directly, with the later materials added to it. With
  // two, nobody can tell here which one the customer accepted, so each gets an entry that opens
  // it, with its own id as valor to keep them distinct.
  if (unica && cotizaciones.length === 1) {
    cobrarla.push({
      valor: 'vender',
      etiqueta: `Confirmar como venta: ${nombrarDocumento(unica)}`,
      icono: 'point_of_sale',
      detalle: faltan.length ? `Con lo que se usó después: ${textoMateriales(faltan)}` : undefined,
      hacer: () =>
        cobrarCotizacion({
          encargo,
          lineas,
          cotizacion: unica.idUuid,
          cliente: hoja.cliente,
          nombreCliente: nombreEnHoja(hoja),
          faltan: materialesComoLineas(faltan),
        }),
    })
  } else
    for (const cotizacion of cotizaciones)
      cobrarla.push({
        valor: cotizacion.idUuid,
        etiqueta: `Ver la ${nombrarDocumento(cotizacion)} para cobrarla`,
        icono: 'request_quote_outlined',
        hacer: () => mostrarDetalleDocumento(cotizacion),
      })
  // They may stand in it already: charged again, the customer would pay twice.
  if (enVenta && !sinVender.length) {
    // The sale covers everything, so closing comes first and charging apart last. The warning is
    // firm where seSabeVendido confirms that these materials were sold, and conditional where the
    // sale may hold other things.
    const suya = nombrarDocumento(enVenta)
    const aparte = seSabeVendido(hoja) ? 'El cliente los pagaría dos veces' : `Si no vienen en la ${suya}`
    return [
      cerrar(`Cerrar: ya están en la ${suya}`),
      ...cobrarla,
      ...(lineas.length ? [cobrar('Cobrar los materiales aparte', aparte)] : []),
    ]
  }
  // No quote to build on: charge at the till or close without charging. The remark on stock
  // appears just for sheets that should be charged and have at least one line with an articulo.
  if (!unica) {
    const formas = [
      // What a warranty covers leaves the shop all the same.
      cobrar(gratis ? 'Entregar los materiales en la caja, sin costo' : 'Cobrar los materiales en la caja'),
      cerrar(
        estaCerrada(hoja) ? `Ya no se ${SE_HACE[porHacer]}` : `Cerrar sin ${porHacer}`,
        !soloCotiza && lineas.some(({ articulo }) => articulo)
          ? 'Lo usado no se descuenta del inventario'
          : undefined,
      ),
    ]
    // For a sheet that wants a quote the order becomes quote, close, charge; otherwise it is
    // charge, close.
    return soloCotiza ? [cotizar, ...formas.toReversed()] : formas
  }
  // The single quote wasn't made from these materials, so selling it may leave them out; they can
  // be charged on their own as well.
  if (cotizaciones.length === 1 && !deMateriales && lineas.length)
    cobrarla.push(cobrar('Cobrar los materiales en la caja'))
  // Quoting again is offered just while something is missing from the quote. Example with one
  // complete quote: a sheet to be quoted gets “Dejar como cotización”, then “Confirmar como
  // venta”; one to be charged gets the same two the other way round.
  return soloCotiza ? [...(faltan.length ? [cotizar] : []), dejar, ...cobrarla] : [...cobrarla, dejar]
}

const PEDIR_PERMISO = 'necesitarás el permiso de un administrador'

/** What it has to charge is sold at the till, and the sheet closes with that sale; or it closes as it is. */
export async function cerrarHoja(hoja: Hoja): Promise<void> {
  const materiales = materialesDe(hoja.idUuid)
  await traerDocumentos(hoja)
  const documentos = documentosDe(hoja).filter(sigueEnPie)
  const enVenta = documentos.some(({ esVenta }) => esVenta)
  // A quote without any materials on the sheet is still something to charge, unless a sale stands
  // beside it. No materials and one quote gives true; no materials, one quote and one sale gives
  // false.
  const hayQueCobrar = materiales.length > 0 || (!enVenta && documentos.some(({ venta }) => venta))
  const sinPermiso = !tienePermiso('acc.crm.reabrir_hoja')
  if (hayQueCobrar && !hoja.venta && tienePermiso('pag.ventas.crear'))
    return elegirForma(hoja, 'Cerrar hoja', sinPermiso ? `Para cambiarla después ${PEDIR_PERMISO}.` : '')
  // Reached with materials left when the user may not create sales. The question then tells him
  // that the sheet goes on to whoever sells, and POR_COBRAR is stored in place of the quantities
  // to mark it as still open for charging.
  const queda = !hoja.venta && porAtender(hoja, materiales).length > 0
  const porHacer = queFalta(hoja)
  const pendiente = queda
    ? ` Sus materiales los ${SE_HACE[porHacer]} quien vende: le aparecen en “Falta ${porHacer}”.`
    : ''
  if (
    await confirmarSiNo(
      'Cerrar hoja',
      `¿Cerrar la hoja “${tituloDeHoja(hoja)}”? Para cambiarla después ${sinPermiso ? PEDIR_PERMISO : 'habrá que reabrirla'}.${pendiente}`,
    )
  )
    await terminar(hoja, queda ? POR_COBRAR : undefined)
}

/** What is still to be charged, by name where the rest was sold before. */
export function porCobrarDe(hoja: Hoja): { cuanto: string; mensaje?: string } {
  const todos = materialesDe(hoja.idUuid)
  const faltan = fueraDeVentas(hoja, todos)
  // Compares what is unsold with the whole. Of 500 with 500 unsold the title says “materiales por”
  // 500; of 500 with 200 unsold it says “faltan” 200, and the message names those materials, since
  // the amount alone wouldn't tell which they are.
  const [total, falta] = [todos, faltan].map(totalMateriales) as [number, number]
  if (!faltan.length) return { cuanto: '' }
  return falta === total
    ? { cuanto: ` · materiales por ${formatearDinero(total)}` }
    : { cuanto: ` · faltan ${formatearDinero(falta)}`, mensaje: textoMateriales(faltan) }
}

/**
 * The options are worked out before the dialog opens, so its amounts and actions belong to the
 * same moment. The amount goes into the title, the names and the warning into the message, one per
 * line.
 */
async function elegirForma(hoja: Hoja, titulo: string, aviso = '') {
  const formas = await formasDeCerrar(hoja)
  const { cuanto, mensaje } = porCobrarDe(hoja)
  const elegida = await elegirOpcion(`${titulo}${cuanto}`, formas, undefined, {
    mensaje: [mensaje, aviso].filter(Boolean).join('\n'),
  })
  // A dialog left without a choice matches no valor, so nothing runs.
  await formas.find(({ valor }) => valor === elegida)?.hacer()
}

/** One that was closed by somebody who may not sell. */
export async function cobrarHoja(hoja: Hoja): Promise<void> {
  // Must come before elegirForma, which decides by the documents in memory.
  await traerDocumentos(hoja)
  await elegirForma(hoja, queFalta(hoja) === 'cobrar' ? 'Cobrar' : 'Cotizar')
}

/** One touch too many mustn't shut out a colleague in the middle of a word. */
export async function tomarControl(control: ControlHoja): Promise<void> {
  const pregunta = `¿Tomar el control de esta hoja? La está usando ${control.ocupadaPor}: mientras la tengas tú, solo podrá leerla.`
  if (!(await confirmarSiNo('Tomar control', pregunta, { si: 'Tomar control' }))) return
  await control.tomar()
  // Control may still lie with somebody else after the attempt; success is announced just where
  // nobody else holds the sheet.
  if (!control.ocupadaPor) avisarHecho('Ahora eres el editor de la hoja')
}

/** What was sold stays sold. */
export async function reabrirHoja(hoja: Hoja): Promise<void> {
  // The day on which it was closed is lost. Who has to ask somebody for it doesn't do it by mistake.
  const alInstante = tienePermiso('acc.crm.reabrir_hoja')
  const pregunta = `¿Reabrir la hoja “${tituloDeHoja(hoja)}”?`
  // Who holds the permission gets this question. For the others the request for permission, which
  // shows the title and the customer, takes its place.
  if (alInstante && !(await confirmarSiNo('Reabrir hoja', pregunta, { si: 'Reabrir' }))) return
  const permiso = await pedirPermiso('acc.crm.reabrir_hoja', {
    titulo: 'Reabrir hoja',
    lineas: [tituloDeHoja(hoja), clienteDeHoja(hoja)],
  })
  if (!permiso) return
  // Clearing the date makes the next closing stamp a new one, because terminar keeps any date it
  // finds.
  await obtenerListaHojas().guardar({ ...hoja, estado: 'ABIERTA', fechaCierre: undefined }, hoja)
  avisarHecho('Hoja reabierta')
}

/** To a colleague, or to whoever of them comes first. */
export async function asignarHoja(hoja: Hoja): Promise<void> {
  if (estaCerrada(hoja))
    return mostrarAviso('Asignar', 'No se puede reasignar una hoja cerrada. Reábrela primero.')
  const usuarios = obtenerListaUsuarios()
  // Without the loaded list, colleagues would be missing from the choice and the present assignee
  // might not be recognised.
  await usuarios.carga
  const { yo, colegas } = usuarios
  const actual = usuarios.actual(hoja.persona)
  const opciones = [
    ...colegas.map(({ idUuid, nombre }) => ({
      valor: idUuid,
      etiqueta: idUuid === yo ? `${nombre} (yo)` : nombre,
      icono: idUuid === actual ? 'check_circle' : 'person_outline',
      detalle: idUuid === actual ? 'Asignado actualmente' : undefined,
    })),
    { valor: '', etiqueta: 'Todos', icono: actual ? 'groups' : 'check_circle' },
  ]
  const persona = await elegirOpcion('Asignar hoja a', opciones, undefined, { mensaje: tituloDeHoja(hoja) })
  if (persona === undefined) return
  if (persona === actual) return mostrarAviso('Asignar', 'Ya está asignada a ese usuario')
  await obtenerListaHojas().guardar({ ...hoja, persona }, hoja)
  avisarHecho(`Hoja asignada a ${usuarios.nombreDe(persona) || 'todos'}`)
}

/** What nobody would ask money for once the sheet is gone. */
async function pendientesDe(hoja: Hoja) {
  // Both have to be there before the count, or the question before deleting could leave out money
  // that is still owed. A sheet that is closed or has a sale is judged by sinCobrar, an open one
  // by the materials it has now.
  await Promise.all([obtenerMaterialesHoja().carga, traerDocumentos(hoja)])
  if (estaCerrada(hoja) || hoja.venta) return sinCobrar(hoja)
  return porAtender(hoja, materialesDe(hoja.idUuid))
}

/** Whether it is gone. */
export async function eliminarHoja(hoja: Hoja): Promise<boolean> {
  const quien = ocupadaPor(hoja)
  const pendientes = await pendientesDe(hoja)
  // Each paragraph after the first appears just where it applies: unpaid materials with their
  // total, and the name of whoever has the sheet open.
  const si = await confirmar(
    'Eliminar hoja',
    [
      `¿Eliminar la hoja “${tituloDeHoja(hoja)}”? Sus ventas y tareas se quedan como están.`,
      pendientes.length > 0 &&
        `Materiales sin ${queFalta(hoja)}: ${formatearDinero(totalMateriales(pendientes))}.`,
      quien && `La tiene abierta ${quien}.`,
    ]
      .filter(Boolean)
      .join('\n\n'),
    { confirmar: 'Eliminar', destructiva: true },
  )
  if (!si) return false
  const lista = obtenerListaHojas()
  // The watch below has to start after this: set up earlier, it would find the sheet still in the
  // list and announce its return at once. It fires a single time.
  await lista.borrar([hoja])
  avisarHecho('Hoja eliminada')
  // Somebody had worked on it without a line.
  when(
    () => lista.porUuid(hoja.idUuid) !== undefined,
    () =>
      mostrarAviso(
        'Hoja de trabajo',
        `“${tituloDeHoja(hoja)}” volvió: en otro equipo siguieron trabajando en ella.`,
        {
          accion: { etiqueta: 'Ver', alPresionar: () => abrirRegistro('/crm-servicio-detalle', hoja) },
        },
      ),
  )
  return true
}

/** What of the signatures nobody has given yet: the paper can be signed by hand. */
function faltaFirmar(hoja: Hoja): string {
  // A quote isn't signed, so nothing can be missing.
  if (hoja.tipo === 'COTIZACION') return ''
  const { cliente, tecnico } = nombresDeFirmas(hoja)
  const delDueno = loHizoElDueno(hoja)
  // A signature counts whether it was given on this device or is known from another one.
  const firmo = (quien: Firmante) => {
    const { aqui, deOtro } = firmaVigente(hoja.idUuid, quien)
    return aqui || deOtro !== ''
  }
  // Joins what is missing for one person: no name and no signature gives “el nombre y la firma del
  // cliente”; with both present the result is empty and gets filtered out.
  const faltaDe = (quien: Firmante, suyo: string, nombre: string) => {
    const falta = [!nombre && 'el nombre', !firmo(quien) && 'la firma'].filter(Boolean).join(' y ')
    return falta && `${falta} ${suyo}`
  }
  const faltan = [
    faltaDe('cliente', 'del cliente', cliente),
    !delDueno && faltaDe('tecnico', 'de quien realizó el servicio', tecnico),
  ].filter(Boolean)
  return faltan.length ? `Falta ${faltan.join(', ')}.` : ''
}

export async function verPdfHoja(hoja: Hoja): Promise<void> {
  const { abrirPdfEnVisor } = await import('#features/documents/puertas')
  // The catch shows the error and yields undefined, which ends the function below without opening
  // a viewer.
  const reporte = await ejecutarConProgreso('Generando PDF…', async () =>
    (await import('../papers/reporteHoja')).reporteHoja(hoja),
  ).catch((error: unknown) => void avisoError('No se pudo generar el reporte', { titulo: 'PDF', error }))
  if (!reporte) return
  const { bytes, incompleto } = reporte
  // In one notice: a second one would take the place of the first.
  const falta = [
    faltaFirmar(hoja),
    incompleto && 'Hoja generada sin anexo: no se pudo cargar el documento vinculado.',
  ]
  // Missing signatures or a missing annex don't hold the PDF back; the notice comes first and the
  // viewer opens all the same.
  if (falta.some(Boolean)) mostrarAviso('PDF', falta.filter(Boolean).join(' '), { segundos: 7 })
  const de = buscar('ListaClientes').porUuid(hoja.cliente)
  await abrirPdfEnVisor(bytes, `hoja_trabajo_${hoja.idUuid.slice(-8)}.pdf`, { de })
}

type FiltrosHistorial = Pick<
  ListaFiltrada<Hoja>,
  'visibles' | 'elecciones' | 'filtradosSin' | 'rango' | 'busqueda' | 'nombreElegido'
>

/**
 * All work for one customer that the list's filters let through, whether it is closed or not, and whoever did it: who opens the
 * list begins with his own sheets, and the fault may have been a colleague's case.
 */
export async function verHistorialHojas(lista: FiltrosHistorial, deCliente?: string): Promise<void> {
  // Drops just the filters for state and person; the others, such as period and search, still
  // limit the history.
  const hojas = lista.filtradosSin('estado', 'persona')
  const { visibles } = lista
  // The customer is read from the rows on screen, or from the wider set where the screen shows
  // none. One distinct key settles it; none or several lead to the question, unless the caller
  // named the customer.
  const clientes = new Set((visibles.length ? visibles : hojas).map(claveDeCliente))
  const [unico] = clientes
  // Where the list shows those of several, somebody says whose.
  const cliente = deCliente ?? (clientes.size === 1 ? unico : (await elegirCliente())?.idUuid)
  if (cliente === undefined) return
  const { abrirPdfEnVisor } = await import('#features/documents/puertas')
  const elegido = (clave: string) => {
    const eleccion = lista.elecciones.find(una => una.clave === clave)
    return eleccion && lista.nombreElegido(eleccion)
  }
  const bytes = await ejecutarConProgreso('Generando historial PDF…', async () => {
    const { generarHistorialHojas } = await import('../papers/pdfHistorialHojas')
    const suyas = await obtenerListaHojas().completar(hojas.filter(hoja => claveDeCliente(hoja) === cliente))
    return generarHistorialHojas(clienteDeHoja(suyas[0] ?? { cliente, nombreCliente: '' }), suyas, {
      periodo: lista.rango,
      sucursal: elegido('sucursal'),
      tipo: elegido('tipo'),
      busqueda: lista.busqueda.trim(),
    })
  }).catch(
    (error: unknown) => void avisoError('No se pudo generar el resumen', { titulo: 'Historial', error }),
  )
  const de = buscar('ListaClientes').porUuid(cliente)
  if (bytes)
    await abrirPdfEnVisor(bytes, `historial_hojas_cliente_${de?.idUuid.slice(-8) ?? 'general'}.pdf`, { de })
}
