import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { DeQuien } from '#business/drawer/PersonaCaja'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { veTodasLasVentas } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { avisoError, avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import {
  abrirDialogo,
  confirmarSiNo,
  ejecutarConProgreso,
  mostrarModalPantallaCompleta,
} from '#ui/dialogs/dialogos'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { formatearDinero } from '#ui/text/formato'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { CorteCaja } from './CorteCaja'
import { ErrorCaja } from './ServicioCaja'

const dialogos = () => import('./dialogosCaja')
const DialogoEntrega = vistaPerezosa(async () => (await dialogos()).DialogoEntrega)
const DialogoGasto = vistaPerezosa(async () => (await dialogos()).DialogoGasto)
const DialogoCorte = vistaPerezosa(async () => (await dialogos()).DialogoCorte)
const DesgloseCaja = vistaPerezosa(async () => (await import('./DesgloseCaja')).DesgloseCaja)

const deQuien = (): DeQuien | undefined =>
  veTodasLasVentas() ? undefined : buscar('EstadoSesion').usuarioActual

/** No form shows $0.00 of a drawer that is still being read, or couldn't be. */
async function conCajaLeida(): Promise<boolean> {
  const caja = buscar('ServicioCaja')
  while (!caja.cargada) {
    await ejecutarConProgreso('Leyendo la caja…', caja.leer)
    if (caja.cargada) break
    const otraVez = await confirmarSiNo('Caja', caja.falla ?? 'La caja aún no se ha leído.', {
      si: 'Reintentar',
      no: 'Cerrar',
    })
    if (!otraVez) return false
  }
  return true
}

/** What the last cut said of the money that it left: untrue once some of it has been handed over. */
let quedaDicho = ''

export async function entregarDinero(): Promise<void> {
  if (!(await conCajaLeida())) return
  const hecho = await abrirDialogo<true>(
    cerrar => <DialogoEntrega quien={deQuien()} cerrar={cerrar} />,
    'entregar-dinero',
  )
  if (!hecho) return
  avisos.retirar(quedaDicho)
  avisarGuardado('Entrega registrada', 'Entrega pendiente', 'Caja')
}

export async function registrarGastoDialogo(): Promise<void> {
  const hecho = await abrirDialogo<true>(cerrar => <DialogoGasto cerrar={cerrar} />, 'gasto-caja')
  if (hecho) avisarGuardado('Salida registrada', 'Gasto pendiente', 'Gasto')
}

/** The cut on paper, to look at, print or share. */
export async function verPdfCorte(corte: CorteCaja): Promise<void> {
  const nombre = `corte_caja_${corte.fecha.slice(0, 10).replaceAll('-', '')}_f${corte.folio}.pdf`
  const pdf = await ejecutarConProgreso('Generando PDF del corte…', async () =>
    (await import('./pdfCorte')).pdfCorte(corte),
  )
  const { abrirPdfEnVisor } = await import('#features/documents/puertas')
  await abrirPdfEnVisor(pdf, nombre, {
    enTicket: async () => (await import('./pdfTicketCorte')).pdfTicketCorte(corte),
  })
}

/** Who may not see everybody's sales needs somebody's consent for it, and closes her day all the same. */
export const ofreceCorte = (): boolean => veTodasLasVentas() || puedeCobrar()

/** Shows what the cut will hold, makes it, and opens its PDF. */
export async function realizarCorte(): Promise<CorteCaja | undefined> {
  if (!(await conCajaLeida())) return undefined
  const permiso = await pedirPermiso('acc.ventas.ver_todas', {
    titulo: 'Realizar corte',
    lineas: ['Corte de la caja del equipo'],
  })
  if (!permiso) return undefined
  if (!(await abrirDialogo<true>(cerrar => <DialogoCorte cerrar={cerrar} />, 'realizar-corte')))
    return undefined
  let corte: CorteCaja
  try {
    corte = await buscar('ServicioCaja').registrarCorte(permiso)
  } catch (error) {
    const motivo =
      error instanceof ErrorCaja ? error.message : 'No se pudo realizar el corte. Nada ha cambiado.'
    await avisoError(motivo, { titulo: 'Corte', error })
    return undefined
  }
  const queda = corte.pendiente > 0.009 ? `. Quedan ${formatearDinero(corte.pendiente)} por entregar` : ''
  quedaDicho = `Corte #${corte.folio} registrado${queda}`
  mostrarBannerAviso({
    titulo: 'Corte',
    mensaje: quedaDicho,
    tono: 'exito',
    // It is still there when the paper has been read.
    ...(queda && { segundos: 60 }),
    ...(queda && puedeCobrar() && { accion: { etiqueta: 'Entregar', alPresionar: entregarDinero } }),
  })
  // The cut is made: what fails from here on is only its paper.
  await verPdfCorte(corte).catch(error =>
    avisoError('Corte guardado, pero no se abrió el PDF. Está en el historial de cortes.', {
      titulo: 'Corte',
      error,
    }),
  )
  return corte
}

type AccionCaja = AccionEncabezado & { readonly tecla: string; readonly alPresionar: () => unknown }

function Desglose({ acciones }: { acciones: readonly AccionCaja[] }) {
  useAtajos(
    20,
    acciones.map(({ tecla, etiqueta, alPresionar }) => ({ tecla, etiqueta, accion: alPresionar })),
  )
  return <DesgloseCaja />
}

/** What the cash card is made of, and what is done with the money. */
export function abrirVentasDelCorte(): Promise<void> {
  const todas: (AccionCaja | false)[] = [
    ofreceCorte() && {
      icono: 'point_of_sale',
      etiqueta: 'Realizar corte',
      estilo: 'principal',
      tecla: 'F2',
      alPresionar: realizarCorte,
    },
    puedeCobrar() && {
      icono: 'money_off',
      etiqueta: 'Gasto',
      tecla: 'F4',
      alPresionar: registrarGastoDialogo,
    },
    puedeCobrar() && {
      icono: 'payments_outlined',
      etiqueta: 'Entregar dinero',
      tecla: 'F7',
      alPresionar: entregarDinero,
    },
  ]
  const acciones = todas.filter(accion => accion !== false)
  return mostrarModalPantallaCompleta<void>(
    buscar('ServicioCaja').cortes.length > 0 ? 'Ventas desde el último corte' : 'Ventas y caja',
    () => <Desglose acciones={acciones} />,
    { icono: 'point_of_sale', acciones: () => acciones },
  )
}
