/*
 * Decides how a customer's payment starts from his tape, and lists the actions for the page's bar
 * and menu. The list is worked out from the present state of the tape, so entries come, go or are
 * disabled as it loads, gets paid or has lines put away.
 */
import type { Cliente } from '#business/customer/Cliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { abrirRuta } from '#nav/routes/navegador'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { historialPagosCliente } from '../documentosCliente'
import { abonarSubgrupo } from './accionesRenglon'
import { type CintaCliente, RESUMEN } from './CintaCliente'
import { copiarImagen, copiarTexto, enviarPorWhatsApp, limpiarPagados } from './compartirCinta'
import { elegirFacturaCinta, facturasDeCinta } from './dialogoFacturaCinta'
import { SALDO_ANTERIOR } from './RenglonCinta'

/**
 * What is open is what he pays. In the summary, what stands on one subgroup, or is an old balance alone, is paid on the spot; among
 * several, or notes, somebody chooses first.
 */
export async function cobrar(cinta: CintaCliente, cliente: Cliente): Promise<void> {
  const { nota, subgrupo } = cinta
  if (nota) return void abrirRegistro('/abonos-venta', nota)
  // An open subgroup that isn't loaded, or has nothing left to pay, falls through to the choice
  // below.
  if (cinta.cargada && subgrupo && cinta.porPagar(subgrupo) > 0.009)
    return abonarSubgrupo(cinta, cliente, subgrupo)
  // Given the shape of a subgroup, so that it can be filtered and paid like one.
  const anterior = { nombre: SALDO_ANTERIOR, total: cinta.anteriorPorCobrar }
  // Taking two shows whether there is exactly one: totals of 300 and 0 leave `otro` undefined, 300
  // and 50 fill both.
  const [unico, otro] = [...cinta.abiertos, anterior].filter(({ total }) => total > 0.009)
  if (!cinta.cargada || !unico || otro || cinta.notas.length)
    return void abrirRegistro('/cobranza/abonar', cliente)
  // `abonarSubgrupo` selects the subgroup it collects, so the return to the summary has to come
  // after it. The comparison works by identity, because `filter` keeps the same object.
  await abonarSubgrupo(cinta, cliente, unico)
  // Nothing else is written there.
  if (unico === anterior) cinta.elegir(RESUMEN)
}

/** What the bar of the page offers. */
export const accionesCinta = (cinta: CintaCliente, cliente: Cliente): Acciones => [
  {
    icono: 'payments_outlined',
    etiqueta: 'Abonar',
    habilitado: cinta.total > 0.009 && llevaCuentas(),
    alPresionar: () => cobrar(cinta, cliente),
  },
  {
    icono: 'chat_outlined',
    etiqueta: 'Compartir por WhatsApp',
    habilitado: cinta.cargada,
    alPresionar: () => enviarPorWhatsApp(cinta),
  },
  {
    icono: 'content_copy',
    etiqueta: 'Copiar texto',
    enMenu: true,
    habilitado: cinta.cargada,
    alPresionar: () => copiarTexto(cinta),
  },
  {
    icono: 'image_outlined',
    etiqueta: 'Copiar imagen',
    habilitado: cinta.cargada,
    enMenu: true,
    alPresionar: () => copiarImagen(cinta),
  },
  {
    icono: 'event_repeat_outlined',
    etiqueta: 'Cargos automáticos',
    enMenu: true,
    alPresionar: () => abrirRuta('/cobranza/cargos-auto', { consulta: { cliente: cliente.idUuid } }),
  },
  {
    icono: 'picture_as_pdf_outlined',
    etiqueta: 'Historial PDF',
    enMenu: true,
    separadorAntes: true,
    alPresionar: () => historialPagosCliente(cliente),
  },
  facturasDeCinta(cliente).length && {
    icono: 'verified_user_outlined',
    etiqueta: 'Facturas de la cinta',
    enMenu: true,
    // Without invoices the length is 0, and the entry drops out.
    alPresionar: () => elegirFacturaCinta(cliente),
  },
  cinta.saldados.size &&
    llevaCuentas() && {
      icono: 'cleaning_services_outlined',
      etiqueta: 'Limpiar pagados (PDF)',
      enMenu: true,
      alPresionar: () => limpiarPagados(cinta),
    },
  cinta.hayGuardados && {
    icono: 'inventory_outlined',
    etiqueta: cinta.conGuardados ? 'Ocultar archivados' : 'Ver archivados',
    enMenu: true,
    // The same entry shows and hides, so its label follows `conGuardados`.
    alPresionar: () => cinta.verGuardados(!cinta.conGuardados),
  },
]
