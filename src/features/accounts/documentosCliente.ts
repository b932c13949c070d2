/*
 * Makes two PDFs about a customer, an account statement and a payment history, for a period that
 * the user picks. Each exported function gives `mostrar` its texts and a `generar`. `mostrar` asks
 * for the period, fetches his sales, runs `generar` behind a progress dialog and opens what comes
 * back.
 */
import type { Cliente } from '#business/customer/Cliente'
import { estaAnulado } from '#business/document/AbonoVenta'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { buscar } from '#registry'
import { avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { ejecutarConProgreso, elegirPeriodo } from '#ui/dialogs/dialogos'
import type { Periodo } from '#ui/dialogs/preguntas'
import { leerMovimientosPeriodo } from './movimientosPeriodo'

interface Documento {
  titulo: string
  archivo: string
  progreso: string
  /** Nothing where there is nothing to print: the user has been told. */
  generar: (cliente: Cliente, periodo: Periodo) => Promise<Uint8Array | undefined>
}

/**
 * Called once the sales are fetched, so the PDF takes the customer as the list has him by then; if
 * he isn't in it, the one passed in serves.
 */
const vigente = (cliente: Cliente) => buscar('ListaClientes').porUuid(cliente.idUuid) ?? cliente

async function mostrar(cliente: Cliente, { titulo, archivo, progreso, generar }: Documento): Promise<void> {
  const periodo = await elegirPeriodo(`${titulo} · periodo`, { aceptar: 'Generar PDF' })
  if (!periodo) return
  try {
    const pdf = await ejecutarConProgreso(progreso, async () => {
      // Has to finish before `generar`: `leerMovimientosPeriodo` takes purchases and payments from
      // what `ListaVentas` holds, without fetching them.
      await buscar('ListaVentas').traerDeCliente(cliente.idCliente)
      return generar(vigente(cliente), periodo)
    })
    // Still inside the `try`: a viewer that fails to open gives the same error notice.
    if (pdf) await abrirPdfEnVisor(pdf, archivo, { de: cliente })
  } catch (error) {
    await avisoError('No se pudo generar el PDF', { titulo, error })
  }
}

export const estadoCuentaCliente = (cliente: Cliente): Promise<void> =>
  mostrar(cliente, {
    titulo: 'Estado de cuenta',
    archivo: `estado_cuenta_cliente_${cliente.idCliente}.pdf`,
    progreso: 'Generando estado de cuenta…',
    async generar(actual, periodo) {
      const { pdfEstadoCuenta } = await import('./PdfEstadoCuenta')
      // Annulled payments go along here, unlike in the payment history.
      return pdfEstadoCuenta(actual, periodo, await leerMovimientosPeriodo(actual, periodo))
    },
  })

export const historialPagosCliente = (cliente: Cliente): Promise<void> =>
  mostrar(cliente, {
    titulo: 'Historial de pagos',
    archivo: `historial_pagos_${cliente.idCliente}_${Date.now()}.pdf`,
    progreso: 'Generando historial de pagos…',
    async generar(actual, periodo) {
      const { abonos, ...otros } = await leerMovimientosPeriodo(actual, periodo)
      // What was annulled he hasn't paid.
      const movimientos = { ...otros, abonos: abonos.filter(({ abono }) => !estaAnulado(abono)) }
      // Purchases alone don't count: three sales in the period, with no valid payment and no tape
      // line, end in the notice.
      if (!movimientos.abonos.length && !movimientos.cinta.length) {
        mostrarAviso('Historial de pagos', 'Sin movimientos ni abonos en ese periodo')
        return undefined
      }
      const { pdfHistorialPagos } = await import('./PdfEstadoCuenta')
      return pdfHistorialPagos(actual, periodo, movimientos)
    },
  })
