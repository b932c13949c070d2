/*
 * Lists suppliers and other creditors with balance and next payment date, and feeds the same
 * holders to a printed report beside a history of movements. One ControladorDeudas serves the
 * page: it joins both sources into a filtered list and holds the due dates, which rows, order,
 * filter and report all take through its vence. The functions outside it pay, add or remove a
 * holder and don't touch the list themselves. A balance within 0.009 of zero counts as settled for
 * actions, colours and report, and a negative one means that the holder owes the shop.
 */
import { observer } from 'mobx-react-lite'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { tienePermiso } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { hoy } from '#ui/hoy'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaDiaMesAnio, formatearDinero } from '#ui/text/formato'
import { nombreFuente } from '../fuentes'
import { HistorialMovimientos, type MovimientoHistorial } from '../HistorialMovimientos'
import { PaginaSaldos } from '../PaginaSaldos'
import { abrirPagoDeuda, elegirTitular } from './dialogosDeuda'
import {
  leerTitulares,
  obtenerAcreedores,
  sumarPorPagar,
  type Titular,
  tipoTitular,
  titularPorUuid,
} from './ListaAcreedores'
import { estadoPago, nombreMovimiento, TONOS_PAGO } from './movimientosDeuda'
import { VencimientosDeuda } from './VencimientosDeuda'

class ControladorDeudas {
  readonly vencimientos = new VencimientosDeuda()
  /**
   * The closures in here call this.vence, a field assigned further down, so they must not run
   * while the controller is still being built.
   */
  readonly lista = new ListaFiltrada<Titular>({
    // The list counts as read only when both sources are, since half of it would pass for the
    // whole. If both fail, the failure of the suppliers is the one shown.
    fuente: () => {
      const [proveedores, acreedores] = [buscar('ListaProveedores'), obtenerAcreedores()]
      return {
        todos: leerTitulares(),
        cargada: proveedores.cargada && acreedores.cargada,
        falla: proveedores.falla ?? acreedores.falla,
      }
    },
    // Name and phone are what the search looks through. In the order by next payment, '9999'
    // stands in for a lacking date: as text it comes after "2027-01-05", so holders with nothing
    // dated go to the end.
    texto: ({ nombre, telefono }) => [nombre, telefono],
    ordenes: {
      saldo: { etiqueta: 'Mayor saldo', por: ({ deuda }) => deuda, descendente: true },
      pago: { etiqueta: 'Próximo pago', por: uno => this.vence(uno) || '9999' },
      nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
    },
    filtros: [
      { clave: 'todos', grupo: 'tipo', etiqueta: 'Todos' },
      { clave: 'proveedores', grupo: 'tipo', etiqueta: 'Proveedores', pasa: uno => uno.esProveedor },
      { clave: 'otros', grupo: 'tipo', etiqueta: 'Otros', pasa: uno => !uno.esProveedor },
      {
        clave: 'vencidas',
        etiqueta: 'Vencidas',
        icono: 'event_busy_outlined',
        // Asking through vence keeps settled holders out, even while the map of dates still has an
        // entry for them.
        pasa: uno => estadoPago(this.vence(uno), hoy()) === 'vencida',
      },
    ],
  })

  /** What is paid needs no date any more. */
  vence = ({ idUuid, deuda }: Titular): string =>
    deuda > 0.009 ? (this.vencimientos.fechas.get(idUuid) ?? '') : ''

  /**
   * The due dates stay subscribed to the ledger and to synced rows until this is called; without
   * it they would be read again and again for a closed page.
   */
  alCerrar() {
    this.vencimientos.alCerrar()
  }
}

async function abonar(titular: Titular): Promise<void> {
  // Also stops holders with a negative balance. The limit is the one acciones uses to offer the
  // button, and the two have to stay alike.
  if (titular.deuda <= 0.009) return mostrarAviso('Deudas', `No hay saldo pendiente con ${titular.nombre}`)
  if (await abrirPagoDeuda(titular)) avisarGuardado('Abono registrado', 'Abono pendiente')
}

/**
 * Writes no debt: it opens the tape of the chosen holder, where the amount is typed. Whoever
 * cancels the choice stays on this page and gets undefined.
 */
async function agregarDeuda(): Promise<Titular | undefined> {
  const titular = await elegirTitular()
  if (titular) await abrirRuta('/deudas/cinta', { consulta: { id: titular.idUuid } })
  return titular
}

/** Somebody to whom nothing is owed needn't stand in the list; what was paid to him stays in the books. */
async function quitar(titular: Titular): Promise<void> {
  const acepta = await confirmar('Eliminar', `«${titular.nombre}» ya no aparecerá en Deudas.`, {
    confirmar: 'Eliminar',
    destructiva: true,
  })
  if (!acepta) return
  const lineas = [titular.nombre]
  // The permit comes after the confirmation, so nobody is asked to agree to something the user
  // then gives up.
  if (!(await pedirPermiso('acc.deudas.mutar', { titulo: 'Eliminar de Deudas', lineas }))) return
  // A Titular is joined from two sources and can't be saved itself. The creditor's own record is
  // looked up after the dialogs, and where there is none nothing is written.
  const acreedor = obtenerAcreedores().porUuid(titular.idUuid)
  if (!acreedor) return
  // Hidden, not deleted: the uuid goes on leading to the old movements, and a new debt or the same
  // name brings him back.
  await obtenerAcreedores().guardar({ ...acreedor, oculto: true }, acreedor)
  avisarHecho(`${titular.nombre} eliminado`, 'Deudas')
}

/** Suppliers have a list of their own, and nobody who is owed goes out of sight. */
const sePuedeQuitar = ({ esProveedor, deuda }: Titular) =>
  !esProveedor && Math.abs(deuda) <= 0.009 && tienePermiso('acc.deudas.mutar')

/**
 * One action at most: 300 owed offers the payment, a settled creditor can be removed, and for a
 * balance of -80 or a settled supplier there is none.
 */
const acciones = (titular: Titular) => {
  if (!tienePermiso('acc.deudas.mutar')) return []
  if (titular.deuda > 0.009)
    return [{ icono: 'payments_outlined', etiqueta: 'Abonar', alPresionar: () => abonar(titular) }]
  return sePuedeQuitar(titular)
    ? [
        {
          icono: 'delete_outline',
          etiqueta: 'Eliminar',
          destructiva: true,
          alPresionar: () => quitar(titular),
        },
      ]
    : []
}

/**
 * The sign is looked at before the date, as whoever owes the shop has nothing to be paid by a day.
 * Without a date the text is just "Saldo".
 */
function textoEstado(titular: Titular, vence: string): string {
  if (titular.deuda < -0.009) return 'Te debe'
  const estado = estadoPago(vence, hoy())
  if (!estado) return 'Saldo'
  // Local midnight keeps the printed day the same as the stored one.
  return `${estado === 'vencida' ? 'Venció' : 'Vence'} ${fechaDiaMesAnio(new Date(`${vence}T00:00`))}`
}

/** Also of who is no longer in the list. */
const nombreDe = (uuid: string) => titularPorUuid(uuid)?.nombre ?? 'Titular eliminado'
/**
 * The method is named for payments alone and left out when it is OTRO: EFECTIVO adds " con
 * efectivo". Empty parts are dropped before joining, so no separator is left dangling.
 */
const etiqueta = (uno: MovimientoHistorial) => {
  const con = uno.tipo === 'PAGO' && uno.metodo && uno.metodo !== 'OTRO'
  return [
    `${nombreMovimiento(uno)}${con ? ` con ${uno.metodo.toLowerCase()}` : ''}`,
    nombreFuente(uno.fuente),
  ]
    .filter(Boolean)
    .join(' · ')
}

const nuevoHistorial = () =>
  new HistorialMovimientos('deudas', {
    nombre: nombreDe,
    etiqueta,
    filtros: [
      { clave: 'todo', grupo: 'tipo', etiqueta: 'Todo' },
      { clave: 'pagos', grupo: 'tipo', etiqueta: 'Pagos', pasa: ({ tipo }) => tipo === 'PAGO' },
      {
        clave: 'deudas',
        grupo: 'tipo',
        etiqueta: 'Nuevas deudas',
        // The sign isn't enough: when somebody who owes 50 pays it, his balance goes from -50 to 0
        // through a payment of +50, which is no new debt.
        pasa: ({ cantidad, tipo }) => cantidad > 0 && tipo !== 'PAGO',
      },
    ],
  })

/**
 * A holder without a date gets the tone of one whose date is far off.
 */
const Deuda = observer(({ titular, vence }: { titular: Titular; vence: string }) => {
  const fila = (
    <FilaLista
      icono={titular.esProveedor ? 'local_shipping_outlined' : 'person_outline'}
      titulo={titular.nombre}
      datos={[tipoTitular(titular), titular.telefono || 'Sin teléfono']}
      cifra={formatearDinero(Math.abs(titular.deuda))}
      estado={textoEstado(titular, vence)}
      tono={titular.deuda < -0.009 ? 'exito' : TONOS_PAGO[estadoPago(vence, hoy()) ?? 'ok']}
      botones={acciones(titular)}
    />
  )
  const borrar = { icono: 'delete_outline', color: '#C62828', alDeslizar: () => quitar(titular) }
  // The same test decides on the delete button, so the swipe can't offer what the button doesn't.
  // Both end in quitar, which asks first.
  return sePuedeQuitar(titular) ? <FilaDeslizable izquierda={borrar}>{fila}</FilaDeslizable> : fila
})

/**
 * The split appears only when both parts are above zero; with one of them empty it would merely
 * repeat the total. 300 to suppliers and 75 to others show both and 375.
 */
function totalPorPagar(titulares: readonly Titular[]) {
  const { proveedores, otros, total } = sumarPorPagar(titulares)
  return (
    <>
      {proveedores > 0 && otros > 0 && (
        <small>{`Proveedores ${formatearDinero(proveedores)} · Otros ${formatearDinero(otros)} `}</small>
      )}
      <span style={{ whiteSpace: 'nowrap' }}>Total a pagar {formatearDinero(total)}</span>
    </>
  )
}

const teDebe = ({ deuda }: Titular) => deuda < -0.009

/** On paper only where somebody does. */
const TE_DEBE = {
  clave: 'teDebe',
  etiqueta: 'Te debe',
  formato: 'moneda',
  ancho: 1.2,
  suma: true,
  // Turned positive for the column of its own: -80 is printed as 80, and the others give no value.
  valor: (titular: Titular) => (teDebe(titular) ? -titular.deuda : undefined),
} as const

/** Whom the shop owes, how much, and by when. */
export default observer(function PantallaDeudas() {
  // vence can be taken off the controller because it is an arrow function and keeps its this.
  const { lista, vence } = useControlador('ControladorDeudas', () => new ControladorDeudas())
  return (
    <PaginaSaldos<Titular>
      titulo="Deudas"
      icono="account_balance_wallet_outlined"
      cuenta="/deudas/cinta"
      alta={tienePermiso('acc.deudas.mutar') && { etiqueta: 'Agregar deuda', alPresionar: agregarDeuda }}
      saldos={{
        lista,
        registros: ['cuenta', 'cuentas'],
        pista: 'Buscar por nombre o teléfono',
        nombre: ({ nombre }) => nombre,
        dibujar: titular => <Deuda titular={titular} vence={vence(titular)} />,
        pie: totalPorPagar,
        vacio: {
          titulo: 'No debes nada',
          mensaje:
            'Cuando registres una deuda con un proveedor u otra persona, aparecerá aquí con su saldo y vencimiento.',
        },
      }}
      reporte={{
        titulo: 'Relación de deudas por pagar',
        nombreArchivo: 'deudas_por_pagar',
        vacio: 'No hay deudas pendientes.',
        // Debts in both directions go on paper; settled accounts don't.
        entra: ({ deuda }) => Math.abs(deuda) > 0.009,
        columnas: [
          { clave: 'nombre', etiqueta: 'A quién', ancho: 3 },
          { clave: 'tipo', etiqueta: 'Tipo', valor: tipoTitular },
          { clave: 'telefono', etiqueta: 'Teléfono', ancho: 1.2 },
          { clave: 'vence', etiqueta: 'Vence', formato: 'fecha', valor: uno => vence(uno) || undefined },
          // What somebody owes the shop pays nobody else.
          {
            clave: 'deuda',
            etiqueta: 'Por pagar',
            formato: 'moneda',
            ancho: 1.2,
            suma: true,
            // A balance of -80 counts as 0, so that 300 and -80 add up to 300 and not 220.
            valor: ({ deuda }) => Math.max(0, deuda),
          },
          ...(lista.visibles.some(teDebe) ? [TE_DEBE] : []),
        ],
      }}
      historial={{
        crear: nuevoHistorial,
        pista: 'Buscar nombre, concepto o importe',
        entra: ({ cantidad }) => cantidad < 0,
        vacio: {
          titulo: 'Aún no hay movimientos',
          mensaje: 'Aquí verás, día por día, lo que pagas y lo que quedas a deber.',
        },
      }}
    />
  )
})
