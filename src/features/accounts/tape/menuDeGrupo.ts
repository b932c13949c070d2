/*
 * Builds the menu behind one chip of a customer's tape and runs the dialogs that name, rename and
 * delete a subgroup. The name is looked up among the notes first and then among the subgroups; one
 * found in neither gets an empty menu. Labels, amounts and disabled entries are worked out when
 * the menu is built, not when an entry is pressed. Renaming and deleting ask first, await the
 * write and only then move the tape's selection, so a write that throws leaves the selection
 * alone.
 */
import type { Cliente } from '#business/customer/Cliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { facturarDocumento, seFactura, sePuedeFacturar } from '#features/invoicing/puertas'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { formatearDinero } from '#ui/text/formato'
import { abrirCargo, nombreCargo } from '../charges/accionesCargo'
import { crearCargoAuto } from '../charges/dialogoCargoAuto'
import { sigue, textoFrecuencia } from '../charges/ListaCargosAuto'
import { mismoNombre } from '../ListaSubgrupos'
import { abonarSubgrupo } from './accionesRenglon'
import { type CintaCliente, etiquetaNota, fallaDeNombre, RESUMEN } from './CintaCliente'
import { candadoDe } from './candado'
import { abrirFacturaCinta } from './dialogoFacturaCinta'
import { abrirFusion } from './dialogoFusion'
import { esFacturable } from './facturarCinta'
import { ivaDe, SALDO_ANTERIOR } from './RenglonCinta'
import { cargosDe, eliminarSubgrupo, renombrarSubgrupo, type Subgrupo, seFusiona } from './subgrupos'

export async function nuevoSubgrupo(cinta: CintaCliente): Promise<void> {
  const nombre = await ingresarTexto({
    titulo: 'Nuevo subgrupo',
    etiqueta: 'Subgrupo',
    pista: 'Recargas, Archivos, Puebla…',
    maximo: 80,
    guardar: 'Crear',
    validar: fallaDeNombre,
  })
  if (nombre) await cinta.abrirSubgrupo(nombre)
}

async function renombrar(cinta: CintaCliente, cliente: Cliente, subgrupo: Subgrupo): Promise<void> {
  // Left out by object identity, not by name: pass the very element of cinta.subgrupos, since a
  // copy would find its own name already taken.
  const otros = cinta.subgrupos.filter(uno => uno !== subgrupo)
  const nombre = await ingresarTexto({
    titulo: 'Renombrar subgrupo',
    etiqueta: 'Subgrupo',
    inicial: subgrupo.nombre,
    maximo: 80,
    // The general name check speaks first; the search for a duplicate runs only when it has no
    // complaint, and undefined accepts the text. Joining two subgroups goes through abrirFusion
    // instead.
    validar: texto =>
      fallaDeNombre(texto) ??
      (otros.some(uno => mismoNombre(uno.nombre, texto)) ? 'Ya hay uno: usa «Fusionar con…»' : undefined),
  })
  // Compared exactly, so a change of capitals alone still goes on to the rename.
  if (!nombre || nombre === subgrupo.nombre) return
  await renombrarSubgrupo(cliente, subgrupo, nombre)
  // The tape selects by name, so the new one is chosen only once the rename has gone through.
  cinta.elegir(nombre)
}

async function eliminar(cinta: CintaCliente, cliente: Cliente, nombre: string): Promise<void> {
  // Counts only charges that sigue accepts: of three with one refused, the warning speaks of 2. At
  // 0 the whole paragraph drops out.
  const cargos = cargosDe(cliente, nombre).filter(sigue).length
  const conCargos = cargos
    ? `\n\nTiene ${cargos === 1 ? '1 cargo automático: quedará en pausa y podrás continuarlo' : `${cargos} cargos automáticos: quedarán en pausa y podrás continuarlos`} en otro subgrupo o ${cargos === 1 ? 'terminarlo' : 'terminarlos'}.`
    : ''
  const acepta = await confirmar('Eliminar subgrupo', `¿Eliminar el subgrupo «${nombre}»?${conCargos}`, {
    confirmar: 'Eliminar',
    destructiva: true,
  })
  if (!acepta) return
  await eliminarSubgrupo(cliente, nombre)
  // The deleted name can't stay selected, so the tape falls back to the summary.
  cinta.elegir(RESUMEN)
  avisarHecho('Subgrupo eliminado')
}

/** What is done with a subgroup, or with a note, from its chip. */
export function menuDeGrupo(cinta: CintaCliente, cliente: Cliente, nombre: string): Acciones {
  if (!llevaCuentas()) return []
  // Notes are matched by their label, so a note hides a subgroup whose name reads the same.
  const nota = cinta.notas.find(una => etiquetaNota(una) === nombre)
  if (nota)
    return [
      {
        icono: 'payments_outlined',
        etiqueta: `Abonar ${formatearDinero(nota.saldoPendiente)}`,
        alPresionar: () => abrirRegistro('/abonos-venta', nota),
      },
      {
        icono: 'edit_outlined',
        etiqueta: 'Ver/Editar venta',
        alPresionar: () => mostrarDetalleDocumento(nota),
      },
      sePuedeFacturar(nota) && {
        icono: 'verified_user_outlined',
        etiqueta: 'Facturar venta',
        alPresionar: () => facturarDocumento(nota.idUuid),
      },
      {
        icono: 'merge',
        etiqueta: seFusiona(nota) ? 'Fusionar con…' : 'Fusionar (no disponible: tiene abonos o CFDI)',
        habilitado: seFusiona(nota),
        alPresionar: () => abrirFusion(cinta, cliente, nombre),
      },
    ]
  const subgrupo = cinta.subgrupos.find(uno => uno.nombre === nombre)
  if (!subgrupo) return []
  const vacio = subgrupo.renglones.length === 0
  const porPagar = cinta.porPagar(subgrupo)
  const facturado = subgrupo.todos.some(uno => candadoDe(uno)?.facturado)
  // Less than a cent counts as paid: 0.004 leaves false in the list instead of an entry, 0.01
  // offers the payment.
  const abonar = porPagar > 0.009 && {
    icono: 'payments_outlined',
    etiqueta: `Abonar ${formatearDinero(porPagar)}`,
    alPresionar: () => abonarSubgrupo(cinta, cliente, subgrupo),
  }
  // This balance can only be paid: it returns before invoicing, charges, renaming, merging and
  // deleting are offered.
  if (nombre === SALDO_ANTERIOR) return [abonar]
  return [
    abonar,
    seFactura() &&
      subgrupo.renglones.some(esFacturable) && {
        icono: 'verified_user_outlined',
        etiqueta: 'Facturar',
        alPresionar: () => abrirFacturaCinta(cliente, subgrupo),
      },
    ...cargosDe(cliente, nombre)
      .filter(sigue)
      .map(cargo => ({
        icono: 'event_repeat_outlined',
        // As much as its line will add.
        etiqueta: `${nombreCargo(cargo)} ${formatearDinero(cargo.monto + (subgrupo.conIva ? ivaDe(cargo.monto) : 0))} · ${textoFrecuencia(cargo)}`,
        alPresionar: () => abrirCargo(cargo),
      })),
    {
      icono: 'event_repeat_outlined',
      etiqueta: 'Cargo automático…',
      alPresionar: () => crearCargoAuto(cliente, nombre),
    },
    {
      icono: 'edit_outlined',
      etiqueta: facturado ? 'Editar nombre (tiene renglones facturados)' : 'Editar nombre',
      habilitado: !facturado,
      alPresionar: () => renombrar(cinta, cliente, subgrupo),
    },
    { icono: 'merge', etiqueta: 'Fusionar con…', alPresionar: () => abrirFusion(cinta, cliente, nombre) },
    {
      icono: 'delete_outline',
      etiqueta: vacio ? 'Eliminar' : 'Eliminar (primero quita o mueve sus renglones)',
      habilitado: vacio,
      destructiva: vacio,
      // eliminar doesn't look for remaining lines itself; habilitado above is what holds it back
      // here.
      alPresionar: () => eliminar(cinta, cliente, nombre),
    },
  ]
}
