import { uuidDeNombre } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import type { ParteOperacion } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { abrirEnEspejo } from '#data/sync/espejo'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { pedirPermiso } from '../consent/pedirPermiso'
import { type FormaCobro, formaDeCobro, sumarPartes } from '../document/cobros'
import type { FormaPagoElegida } from '../document/FormaPagoElegida'
import { alcanzaLaCaja } from './alcanzaLaCaja'
import { elegirCajaAlAnular } from './cajaDeCobro'
import { type CobroSinVenta, idDeCobro, leerCobroSinVenta } from './cobroSinVenta'
import { moverCaja } from './moverCaja'

type Concepto = Pick<Parameters<typeof moverCaja>[1], 'concepto' | 'categoria'>

/** Money that a customer pays for a record (UUID) and not by a sale, in whatever form: once, however often that is saved. */
export function cobrarSinVenta(
  id: string,
  monto: number,
  { partes, tipoCobro }: FormaPagoElegida,
  { concepto, categoria }: Concepto,
): ParteOperacion {
  const en = (forma: FormaCobro) =>
    partes ? sumarPartes(partes, forma) : formaDeCobro(tipoCobro) === forma ? monto : 0
  return moverCaja(idDeCobro(id), {
    tipo: 'entrada',
    monto: en('EFECTIVO'),
    ...(en('TARJETA') && { tarjeta: en('TARJETA') }),
    ...(en('TRANSFERENCIA') && { transferencia: en('TRANSFERENCIA') }),
    concepto,
    categoria,
  })
}

/** What he pays on something that he gets later. It counts today: the sale with which he gets it only asks for the rest. */
export const cobrarAnticipo = (
  id: string,
  monto: number,
  pago: FormaPagoElegida,
  concepto: string,
): ParteOperacion => cobrarSinVenta(id, monto, pago, { concepto, categoria: 'Anticipos' })

export const idDeRegreso = (id: string): string => uuidDeNombre(`caja:regresado:${id}`)

/** The same way back, so much in each form. */
export const devolverSinVenta = (
  id: string,
  { EFECTIVO = 0, TARJETA = 0, TRANSFERENCIA = 0 }: Partial<Readonly<Record<FormaCobro, number>>>,
  concepto: Concepto,
  deOtraCaja?: CobroSinVenta,
): ParteOperacion =>
  moverCaja(
    idDeRegreso(id),
    {
      tipo: 'salida',
      monto: EFECTIVO,
      ...(TARJETA && { tarjeta: -TARJETA }),
      ...(TRANSFERENCIA && { transferencia: -TRANSFERENCIA }),
      ...concepto,
    },
    deOtraCaja,
  )

/** No money moves, and yet it is earned today: until now it was the customer's. */
function quedarse(id: string, monto: number, titulo: string): ParteOperacion {
  const fila = {
    tabla: 'movimientos_caja',
    id: uuidDeNombre(`caja:retenido:${id}`),
    campos: {
      tipo: 'entrada',
      monto: 0,
      retenido: monto,
      concepto: `Anticipo que se quedó la tienda: ${titulo}`,
      categoria: 'Anticipos',
      id_sucursal: idSucursalActual(),
      fecha_movimiento: isoUtc(),
    },
  }
  return { enEquipo: tx => abrirEnEspejo(tx, [fila]), filas: [fila] }
}

interface Anticipo {
  /** UUID of the record on which it was paid, … */
  readonly id: string
  /** … and how the drawer names it: "Apartado de Ana". */
  readonly nombre: string
  readonly monto: number
  /** What ends it, where that isn't its being cancelled. */
  readonly titulo?: string
  /** Who may give money back for it. */
  readonly permiso?: string
}

/**
 * Does he get his money back, and how? Answers what that does to the drawer, for the operation that ends the record; nothing where
 * somebody went back.
 */
export async function devolverAnticipo({
  id,
  nombre,
  monto,
  titulo = `Cancelar ${nombre}`,
  permiso: clave = 'acc.ventas.cancelar',
}: Anticipo): Promise<ParteOperacion | undefined> {
  const dinero = formatearDinero(monto)
  const forma =
    monto > 0
      ? await elegirOpcion<FormaCobro | 'nada'>(titulo, [
          { valor: 'EFECTIVO', etiqueta: `Devolver ${dinero} en efectivo`, icono: 'payments_outlined' },
          { valor: 'TARJETA', etiqueta: `Devolver ${dinero} a su tarjeta`, icono: 'credit_card' },
          {
            valor: 'TRANSFERENCIA',
            etiqueta: `Devolver ${dinero} por transferencia`,
            icono: 'account_balance_outlined',
          },
          { valor: 'nada', etiqueta: `La tienda se queda con ${dinero}`, icono: 'storefront_outlined' },
        ])
      : await elegirOpcion<'nada'>(titulo, [
          { valor: 'nada', etiqueta: 'Continuar', detalle: 'No dejó anticipo', icono: 'cancel_outlined' },
        ])
  if (!forma) return undefined
  if (forma === 'nada') return monto > 0 ? quedarse(id, monto, nombre) : { enEquipo: () => {}, filas: [] }
  const enEfectivo = forma === 'EFECTIVO' ? monto : 0
  const caja = await elegirCajaAlAnular(await leerCobroSinVenta(id), enEfectivo)
  if (!caja) return undefined
  if (!caja.deOtraCaja && !(await alcanzaLaCaja(enEfectivo, 'El anticipo'))) return undefined
  const permiso = await pedirPermiso(clave, { titulo: 'Devolver anticipo', lineas: [nombre, dinero] })
  if (!permiso) return undefined
  const concepto = `Anticipo devuelto: ${nombre}`
  return devolverSinVenta(id, { [forma]: monto }, { concepto, categoria: 'Anticipos' }, caja.deOtraCaja)
}
