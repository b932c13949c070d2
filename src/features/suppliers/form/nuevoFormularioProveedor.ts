/*
 * Builds the form behind a supplier, with its fields, its check for duplicates and its way of
 * saving. Saving goes in a fixed order: wait for the list, look for a duplicate, see whether the
 * debt was really changed, ask permission for that, store the record and last move the debt. The
 * debt never travels with the other typed data; it goes through `ajustarDeuda`. `mostrada`
 * remembers across attempts which debt the user has been shown.
 */
import { formaClave } from '#business/article/textosBusqueda'
import { RFC_GENERICOS } from '#business/customer/publicoGeneral'
import { claveProveedor } from '#business/supplier/claveProveedor'
import type { Proveedor } from '#business/supplier/Proveedor'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { pedirPermisoDeuda } from '#features/accounts/pedirPermisoDeuda'
import { buscar } from '#registry'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { ajustarDeuda } from '../debt/deudas'

/** Many have none, or that of everybody. */
const conRfcPropio = (rfc: string) => rfc !== '' && !RFC_GENERICOS.includes(rfc)

/** Debts, receipts and invoices of one supplier would go to either of his records. */
function yaEsta({ idUuid, nombre, rfc }: Pick<Proveedor, 'idUuid' | 'nombre' | 'rfc'>, antes?: Proveedor) {
  // The record itself is left out, or saving it again would find it as its own duplicate.
  const otros = buscar('ListaProveedores').todos.filter(otro => otro.idUuid !== idUuid)
  // The RFC is checked just when it has changed, so records that already share one can still be
  // edited. Generic ones are shared by many and prove nothing.
  const deRfc = rfc !== antes?.rfc && conRfcPropio(rfc) && otros.find(otro => otro.rfc === rfc)
  if (deRfc) return { campo: 'rfc' as const, mensaje: `Ya lo tiene «${deRfc.nombre}»` }
  // An unchanged name isn't held against him either; this comes after the RFC, which is the
  // stronger proof.
  if (nombre === antes?.nombre) return undefined
  const clave = claveProveedor(nombre)
  // The same name in search form is a duplicate whatever the RFCs say. The same supplier key is
  // one too, unless both have an RFC of their own and these differ; if one of them has none, it
  // still counts.
  const tocayo = otros.find(
    otro =>
      formaClave(otro.nombre) === formaClave(nombre) ||
      // "Norte, S.A." and "Norte, S.C." may be two: their RFC tells.
      (clave &&
        claveProveedor(otro.nombre) === clave &&
        !(conRfcPropio(rfc) && conRfcPropio(otro.rfc) && otro.rfc !== rfc)),
  )
  // Says so when he is hidden, since the user may have looked for him in the list in vain.
  const donde = tocayo?.oculto ? 'Ya lo tienes, oculto' : 'Ya está en tu lista'
  return tocayo && { campo: 'nombre' as const, mensaje: `${donde}: «${tocayo.nombre}»` }
}

/** A supplier as he is typed, new or known. */
export function nuevoFormularioProveedor(proveedor?: Proveedor, nuevo: Partial<Proveedor> = {}) {
  const proveedores = buscar('ListaProveedores')
  const visto = proveedor ?? proveedores.nuevo(nuevo)
  const { nombre, telefono, contacto, direccion, rfc, deuda: debida } = visto
  // Below 0 where a purchase that was paid for has been cancelled: nothing is owed then.
  let mostrada = Math.max(0, debida)
  // The field holds text with two decimals: 1234.5 starts as "1234.50", and -80 as "0.00".
  const inicial = { nombre, telefono, contacto, direccion, rfc, deuda: mostrada.toFixed(2) }
  const f = new Formulario(inicial, {
    campos: {
      nombre: {
        etiqueta: 'Nombre del proveedor',
        pista: 'Razón social o nombre comercial',
        mayusculas: 'todas',
        obligatorio: 'El nombre del proveedor es obligatorio',
        autoFocus: !proveedor,
      },
      telefono: {
        etiqueta: 'Teléfono (opcional)',
        pista: '10 dígitos',
        tipo: 'telefono',
        invalido: 'Si capturas teléfono, debe tener 10 dígitos',
      },
      contacto: { etiqueta: 'Contacto (opcional)', pista: 'Persona que atiende o agente' },
      deuda: {
        etiqueta: proveedor ? 'Deuda actual' : 'Deuda inicial',
        tipo: 'dinero',
        ayuda: debida < 0 ? textoSaldo(debida) : 'Saldo pendiente con el proveedor en pesos',
        invalido: 'La deuda debe ser un número mayor o igual a 0',
      },
      rfc: {
        etiqueta: 'RFC (opcional)',
        pista: '12 o 13 caracteres SAT',
        tipo: 'rfc',
        invalido: 'El RFC no tiene un formato válido',
      },
      direccion: {
        etiqueta: 'Dirección (opcional)',
        pista: 'Calle, número, colonia y ciudad',
        lineas: 2,
        deCorrido: true,
      },
    },
    tituloFalla: 'Validación',
    conVisto: ['deuda'],
    // A debt that has moved since was put right by nobody: what is owed now shows.
    actualizar: ({ deuda, ...escrito }, { deuda: vista = inicial.deuda }) =>
      deuda === undefined || vista !== inicial.deuda ? escrito : { ...escrito, deuda },
    async guardar({ deuda, ...datos }, idUuid): Promise<Proveedor | undefined> {
      // Before the list is read, the duplicate check would find nobody.
      await proveedores.carga
      const repetido = yaEsta({ ...datos, idUuid: proveedor?.idUuid ?? idUuid }, proveedor)
      if (repetido) return void f.marcar(repetido)
      const monto = leerDinero(deuda) ?? 0
      // The debt as it is now, not as it was when the form was opened; a new supplier isn't in the
      // list yet and falls back to the draft.
      const { deuda: debe } = proveedores.porUuid(visto.idUuid) ?? visto
      const actual = Math.max(0, debe)
      // Leaving the amount as shown is no change, nor is typing what is already owed. A supplier
      // at -80 shows 0, so keeping that 0 doesn't wipe out what he owes.
      const ajusta = monto !== mostrada && monto !== actual
      // Shown 500, now 800, typed 600: the save stops and 800 counts as shown. A second save with
      // 600 goes on to the permission.
      if (ajusta && actual !== mostrada) {
        // Another till has bought on credit or paid: whoever didn't see that would take it back.
        mostrada = actual
        return void f.marcar({ campo: 'deuda', mensaje: `Cambió mientras tanto: ${textoSaldo(debe)}` })
      }
      // False when there is nothing to adjust, undefined when permission was not given. It is
      // asked before anything is stored, so a refusal leaves no half-saved record.
      const permiso = ajusta && (await pedirPermisoDeuda(datos.nombre, debe, monto))
      if (permiso === undefined)
        return void f.marcar({ campo: 'deuda', mensaje: 'Cambiar la deuda necesita el permiso del dueño' })
      // A new record takes the id that the form hands in, the same that the duplicate check left
      // out.
      const antes = proveedor ?? proveedores.nuevo({ ...nuevo, idUuid })
      const guardado = await proveedores.guardar({ ...antes, ...datos }, proveedor)
      // Last, since the adjustment looks the supplier up in the list and needs him stored by then.
      return permiso ? ajustarDeuda(guardado, monto, permiso) : guardado
    },
    alFallar: 'No se pudo guardar el proveedor',
  })
  return f
}
