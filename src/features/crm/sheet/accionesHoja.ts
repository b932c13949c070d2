import { pedirPermiso } from '#business/consent/pedirPermiso'
import { elegirCliente } from '#features/customers/puertas'
import { cobrarEncargo } from '#features/pos/puertas'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmarSiNo, elegirOpcion } from '#ui/dialogs/dialogos'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero } from '#ui/text/formato'
import { documentosDe, nombrarDocumento, obtenerDocumentosHoja, sigueEnPie } from '../ListaDocumentosHoja'
import {
  cantidadesDe,
  clienteDeHoja,
  fechaDeHoja,
  type Hoja,
  materialesDe,
  materialesPorCobrar,
  obtenerListaHojas,
  totalMateriales,
} from '../ListaHojas'

async function terminar(hoja: Hoja) {
  await obtenerListaHojas().guardar(
    { ...hoja, estado: 'CERRADA', fechaCierre: new Date(), alCerrar: cantidadesDe(hoja.idUuid) },
    hoja,
  )
  avisarHecho('Hoja cerrada')
}

/** Its materials are sold at the till, and the sheet closes with that sale; or it closes as it is. */
export async function cerrarHoja(hoja: Hoja): Promise<void> {
  const materiales = materialesDe(hoja.idUuid)
  await obtenerDocumentosHoja().carga
  const documentos = documentosDe(hoja).filter(sigueEnPie)
  // They may stand in it already: charged again, the customer would pay twice.
  const enVenta = documentos.find(({ esVenta }) => esVenta)
  const enCotizacion = documentos.find(({ esVenta, venta }) => !esVenta && venta)
  if (materiales.length && !hoja.venta && tienePermiso('pag.ventas.crear')) {
    const total = formatearDinero(totalMateriales(materiales))
    const cerrar = {
      valor: 'cerrar',
      etiqueta: enVenta ? `Cerrar: ya están en la ${nombrarDocumento(enVenta)}` : 'Cerrar sin cobrar',
      icono: 'lock_outlined',
    } as const
    const que = await elegirOpcion(`Cerrar hoja · materiales por ${total}`, [
      ...(enVenta ? [cerrar] : []),
      ...(enCotizacion
        ? [
            {
              valor: 'ver',
              etiqueta: `Ver la ${nombrarDocumento(enCotizacion)} para cobrarla`,
              icono: 'request_quote_outlined',
            } as const,
          ]
        : []),
      {
        valor: 'cobrar',
        etiqueta: enVenta ? 'Cobrar los materiales aparte' : 'Cobrar los materiales en la caja',
        icono: 'point_of_sale',
      },
      ...(enVenta ? [] : [cerrar]),
    ])
    if (que === 'ver') return mostrarDetalleDocumento(enCotizacion!)
    if (que === 'cobrar')
      return cobrarEncargo({
        encargo: { tipo: 'hoja', id: hoja.idUuid, titulo: `Hoja de ${clienteDeHoja(hoja)}` },
        cliente: hoja.cliente,
        lineas: materialesPorCobrar(hoja.idUuid),
      })
    if (que === 'cerrar') await terminar(hoja)
    return
  }
  const pendiente = materiales.length && !hoja.venta && !enVenta ? ' Sus materiales quedan sin cobrar.' : ''
  if (await confirmarSiNo('Cerrar hoja', `Cerrada ya no se puede cambiar.${pendiente} ¿Continuar?`))
    await terminar(hoja)
}

/** What was sold stays sold. */
export async function reabrirHoja(hoja: Hoja): Promise<void> {
  const permiso = await pedirPermiso('acc.crm.reabrir_hoja', {
    titulo: 'Reabrir hoja',
    lineas: [hoja.titulo, clienteDeHoja(hoja)],
  })
  if (!permiso) return
  await obtenerListaHojas().guardar({ ...hoja, estado: 'ABIERTA', fechaCierre: undefined }, hoja)
  avisarHecho('Hoja abierta otra vez')
}

export async function eliminarHoja(hoja: Hoja): Promise<void> {
  const si = await confirmarSiNo(
    'Eliminar hoja',
    `¿Eliminar “${hoja.titulo}”? Sus ventas y tareas se quedan como están.`,
  )
  if (!si) return
  await obtenerListaHojas().borrar([hoja])
  avisarHecho('Hoja eliminada')
}

export async function verPdfHoja(hoja: Hoja): Promise<void> {
  const { reporteHoja } = await import('../papers/reporteHoja')
  const { abrirPdfEnVisor } = await import('#features/documents/puertas')
  const faltan = [!hoja.firmaCliente && 'el nombre del cliente', !hoja.firmaTecnico && 'el de quien lo hizo']
  const texto = faltan.filter(Boolean).join(' y ')
  if (texto && hoja.tipo !== 'COTIZACION') void mostrarAviso('PDF reporte', `Falta ${texto} en las firmas.`)
  const { bytes, incompleto } = await reporteHoja(hoja)
  if (incompleto)
    void mostrarAviso('PDF', 'Hoja generada sin anexo: no se pudo cargar el documento vinculado')
  await abrirPdfEnVisor(bytes, `hoja_trabajo_${hoja.idUuid.slice(-8)}.pdf`)
}

/** All work for one customer in the list's period, closed or not, whatever else the list leaves out. */
export async function verHistorialHojas({
  todos,
  visibles,
  rango,
}: Pick<ListaFiltrada<Hoja>, 'todos' | 'visibles' | 'rango'>): Promise<void> {
  const clientes = new Set((visibles.length ? visibles : todos).map(({ cliente }) => cliente))
  const [unico] = clientes
  // Where the list shows those of several, somebody says whose.
  const cliente = clientes.size === 1 ? unico : (await elegirCliente())?.idUuid
  if (cliente === undefined) return
  const suyas = todos.filter(hoja => {
    const fecha = fechaDeHoja(hoja)
    return hoja.cliente === cliente && (!rango || !fecha || (fecha >= rango.desde && fecha < rango.hasta))
  })
  const { generarHistorialHojas } = await import('../papers/pdfHistorialHojas')
  const { abrirPdfEnVisor } = await import('#features/documents/puertas')
  const enteras = await obtenerListaHojas().completar(suyas)
  const bytes = await generarHistorialHojas(clienteDeHoja({ cliente }), enteras, rango)
  await abrirPdfEnVisor(bytes, `historial_hojas_cliente_${cliente.slice(-8) || 'general'}.pdf`)
}
