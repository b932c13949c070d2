/*
 * Fills customer service with appointments, tasks, a repeating task, service sheets, warranties
 * and a follow-up, most of them tied to the same customer. Dates are reckoned from today, so the
 * pages show past, present and coming work whenever this runs. It needs an open database with at
 * least one customer, and a registered supplier list that is not empty. Sheets are saved before
 * what hangs from them, because the materials and the document carry the sheet's id.
 */
import { nuevoUuid } from '#data/database/ids'
import { obtenerListaCitas } from '#features/crm/ListaCitas'
import { obtenerDocumentosHoja } from '#features/crm/ListaDocumentosHoja'
import { obtenerListaHojas, obtenerMaterialesHoja } from '#features/crm/ListaHojas'
import { obtenerSeguimientos } from '#features/crm/ListaSeguimientos'
import { obtenerSeriesTareas } from '#features/crm/ListaSeriesTareas'
import { obtenerListaTareas } from '#features/crm/ListaTareas'
import { obtenerGarantias } from '#features/crm/warranties/ListaGarantias'
import { ListaClientes } from '#features/customers/ListaClientes'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { fechaIso } from '#ui/text/formato'

const HORA = 3_600_000

/** Appointments of this week; the answer is the record of each page that shows one. */
export async function surtirCrm(): Promise<Record<string, string>> {
  // Whoever fills the shop runs it.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const clientes = registrar('ListaClientes', new ListaClientes())
  await clientes.carga
  const cliente = clientes.todos[0]!.idUuid
  const citas = obtenerListaCitas()
  await citas.carga
  const hoy = new Date()
  // Noon is the anchor for whole days: adding multiples of 24 hours stays on the intended date
  // even when the clocks change by an hour.
  hoy.setHours(12, 0, 0, 0)
  // Nothing here reminds of itself while other pages are being tried.
  const noche = new Date(new Date().setHours(23, 59, 0, 0))
  const callada = { recordarMinutosAntes: 0, avisarUnDiaAntes: false }
  const destino = { latitud: 25.6866, longitud: -100.3161, direccion: 'Av. Juárez 210, Centro' }
  // With noon as the start, -74 hours is 10:00 three days ago, +49 is 13:00 in two days and -50 is
  // 10:00 two days ago. The customer and the place are left out of some, so that cards with and
  // without them are seen.
  for (const cita of [
    { titulo: 'Instalar bomba de agua', cliente, inicio: noche, ...callada, ...destino },
    { titulo: 'Llamar por la cotización', cliente, inicio: new Date(+hoy - 74 * HORA) },
    {
      titulo: 'Entrega de material',
      inicio: new Date(+hoy + 49 * HORA),
      ...callada,
      notas: 'Llevar remisión',
    },
    { titulo: 'Revisar goteras', inicio: new Date(+hoy - 50 * HORA), estado: 'COMPLETADA' as const },
  ])
    await citas.guardar(citas.nuevo(cita))
  const tareas = obtenerListaTareas()
  await tareas.carga
  // A date as text, counted from today: on the 10th, dia(-1) is the 9th and dia(3) the 13th.
  const dia = (dias: number) => fechaIso(new Date(+hoy + dias * 24 * HORA))
  // One task is for today at the last minute, one is a day late, one is to come and one is done,
  // so each of these cases has a row.
  for (const tarea of [
    { titulo: 'Acomodar el pasillo de pinturas', dia: dia(0), hora: '23:59' },
    { titulo: 'Cotizar lámina para el techo', dia: dia(-1), descripcion: 'Pedir precio a dos proveedores' },
    { titulo: 'Contar herramienta de renta', dia: dia(3) },
    { titulo: 'Limpiar el almacén', dia: dia(-2), estado: 'COMPLETADA' as const, completadaEn: hoy },
  ])
    await tareas.guardar(tareas.nuevo(tarea))
  const series = obtenerSeriesTareas()
  await series.guardar(
    series.nuevo({ titulo: 'Revisar caducidades', dias: '1,4', hora: '23:59', inicio: dia(0) }),
  )
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  // The saved sheet is kept for its id, which the materials, the document and the detail page use.
  // The `computo_` fields go with the type COMPUTO; the camera sheet further down has none.
  const hoja = await hojas.guardar(
    hojas.nuevo({
      titulo: 'Laptop que no enciende',
      tipo: 'COMPUTO' as const,
      cliente,
      fechaProgramada: hoy,
      informe: '<p>Se cambió el centro de carga y se probó una hora.</p>',
      computo_tipo_equipo: 'LAPTOP',
      computo_marca: 'Acme',
      computo_enciende: 'N',
    }),
  )
  // Shared by both materials, one of each: 450 and 300 make 750 for the sheet.
  const renglon = { hoja: hoja.idUuid, cantidad: 1 }
  await materiales.guardar(materiales.nuevo({ ...renglon, descripcion: 'Centro de carga', precio: 450 }))
  await materiales.guardar(materiales.nuevo({ ...renglon, descripcion: 'Mano de obra', precio: 300 }))
  const documentos = obtenerDocumentosHoja()
  await documentos.carga
  // The document id is a fresh one, so this row gives the sheet a linked folio without a quotation
  // being made here.
  await documentos.guardar(
    documentos.nuevo({ hoja: hoja.idUuid, documento: nuevoUuid(), folio: 'C-118', tipo: 'COTIZACION' }),
  )
  await hojas.guardar(hojas.nuevo({ titulo: 'Poner cuatro cámaras', tipo: 'CAMARAS', fechaProgramada: hoy }))
  const garantias = obtenerGarantias()
  await garantias.carga
  // Taken from the registry, not loaded here, so whoever calls this must have registered and
  // filled the suppliers.
  const proveedor = buscar('ListaProveedores').todos[0]!.idUuid
  // Sent 20 days ago, expected 3 days ago and still in the workshop, so it is overdue, and the
  // customer has a tool on loan meanwhile. This is the one its page opens.
  const garantia = await garantias.guardar(
    garantias.nuevo({
      proveedor,
      cliente,
      equipo: 'Rotomartillo',
      serie: 'RM-2210',
      estado: 'EN_TALLER',
      envio: dia(-20),
      aproximada: dia(-3),
      prestado: true,
      prestamo: 'Taladro de la tienda',
    }),
  )
  // The contrast to the one above: a repair without a customer, due in five days.
  await garantias.guardar(
    garantias.nuevo({ tipo: 'COMPOSTURA', proveedor, equipo: 'Bomba', envio: dia(-2), aproximada: dia(5) }),
  )
  const seguimientos = obtenerSeguimientos()
  await seguimientos.guardar(
    seguimientos.nuevo({
      cliente,
      tipo: 'LLAMADA',
      titulo: 'Pidió precio por mayoreo',
      detalle: 'Llamar el lunes',
    }),
  )
  return {
    '/crm-servicio-detalle': hoja.idUuid,
    '/formulario-garantia-compostura': garantia.idUuid,
    '/crm-expediente': cliente,
  }
}
