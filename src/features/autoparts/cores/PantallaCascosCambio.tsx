/*
 * Shows the old parts that customers owe or have brought, and lets staff move each one on from
 * there. One table of states gives a row its label, its filter and the actions it may take. An
 * action collects what it needs in dialogs, asks for consent, and only then hands the record to
 * the functions that write, which look it up anew. The footer adds up the money of the rows it is
 * given.
 */
import { observer } from 'mobx-react-lite'
import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import { todosSusNombres } from '#business/customer/textosCliente'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { aceptaConFactura, notaVigente } from '#features/sales/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { conCantidad, fechaDiaMes, formatearDinero } from '#ui/text/formato'
import { DialogoCascoPendiente } from './DialogoCascoPendiente'
import { DialogoRecibirCasco } from './DialogoRecibirCasco'
import { type MovimientoCasco, obtenerCascos, seVencio } from './ListaCascos'
import {
  type CascoPorDevolver,
  type CascoTraido,
  CONDICIONES,
  claveParaDevolver,
  deshacerRecepcion,
  enviarAReconstruir,
  FORMAS,
  recibirCasco,
  registrarCascoPendiente,
} from './recibirCasco'

type PermisoCascos = Permiso<'acc.cascos_cambio.mutar' | 'acc.ventas.cancelar'>

/**
 * Runs one action on a core behind a consent dialog. A refusal ends it quietly with nothing
 * written; if hacer throws, the success notice is skipped and the error goes on to the caller.
 */
async function conPermiso(
  casco: MovimientoCasco,
  hecho: string,
  hacer: (permiso: PermisoCascos) => Promise<void>,
  clave: PermisoCascos['clave'] = 'acc.cascos_cambio.mutar',
) {
  const lineas = [casco.nombrePieza, casco.nombreCliente].filter(Boolean)
  const permiso = await pedirPermiso(clave, { titulo: 'Cascos a cambio', lineas })
  if (!permiso) return
  await hacer(permiso)
  avisarHecho(casco.nombrePieza, hecho)
}

const CON_FACTURA = {
  mensaje: 'La factura seguirá diciendo el depósito que ahora se devuelve.',
  confirmar: 'Devolver de todos modos',
}

async function recibir(casco: MovimientoCasco) {
  const traido = await abrirDialogo<CascoTraido>(
    cerrar => <DialogoRecibirCasco casco={casco} cerrar={cerrar} />,
    'recibir-casco',
  )
  if (!traido) return
  // Two parts at $300 make 600. At 0, for a part that earns nothing back, no sale is looked up, so
  // the invoice question is skipped and the ordinary right is enough.
  const importe = traido.cantidad * traido.porPieza
  const venta = importe > 0 ? await notaVigente(casco.idVenta) : undefined
  if (venta && !(await aceptaConFactura([venta], CON_FACTURA))) return
  // Comes before consent, so a drawer that is short stops the flow with nothing written. The other
  // two forms take no cash and skip it.
  if (traido.forma === 'efectivo' && !(await alcanzaLaCaja(importe, 'El depósito'))) return
  // An undefined key lets the default of conPermiso apply. With money to return it must come from
  // claveParaDevolver, because recibirCasco compares permiso.clave with that when the core has no
  // sale.
  await conPermiso(
    casco,
    importe > 0 ? 'Casco recibido y reembolso aplicado.' : 'Casco recibido',
    permiso => recibirCasco(casco, traido, permiso),
    importe > 0 ? claveParaDevolver(casco) : undefined,
  )
}

/**
 * Can't go through conPermiso, which takes a stored core and returns nothing. This gives back the
 * new record, or undefined when the dialog or the consent is turned down.
 */
async function registrar() {
  const casco = await abrirDialogo<CascoPorDevolver>(
    cerrar => <DialogoCascoPendiente cerrar={cerrar} />,
    'registrar-casco',
  )
  if (!casco) return
  const lineas = [casco.nombrePieza, casco.nombreCliente].filter(Boolean)
  const permiso = await pedirPermiso('acc.cascos_cambio.mutar', { titulo: 'Registrar casco', lineas })
  if (!permiso) return
  const registrado = await registrarCascoPendiente(casco, permiso)
  avisarHecho('Casco registrado como pendiente de devolver.')
  return registrado
}

/**
 * Overdue is no stored type: seVencio works it out, and it takes the place of the stored one here.
 * So an action for pending cores has to name both states, and the pending filter lists the overdue
 * ones too.
 */
const estados = new EstadosRegistro<MovimientoCasco, MovimientoCasco['tipo'] | 'vencido'>({
  de: casco => (seVencio(casco) ? 'vencido' : casco.tipo),
  titulo: 'Cascos a cambio',
  sinNada: 'No hay movimientos de cascos en este filtro.',
  estados: {
    pendiente_devolver: {
      filtro: 'Pendientes',
      tambien: ['vencido'],
      etiqueta: 'Pendiente',
      tono: 'aviso',
      icono: 'autorenew_rounded',
    },
    vencido: { filtro: 'Vencidos', etiqueta: 'Vencido', tono: 'error', icono: 'event_busy' },
    recibido_cliente: { filtro: 'Recibidos', etiqueta: 'Recibido', tono: 'exito', icono: 'check' },
    enviado_reconstruccion: {
      filtro: 'En reconstrucción',
      etiqueta: 'En reconstrucción',
      icono: 'build_outlined',
    },
  },
  acciones: [
    {
      etiqueta: 'Recibir casco',
      icono: 'autorenew_rounded',
      en: ['pendiente_devolver', 'vencido'],
      hacer: recibir,
    },
    {
      etiqueta: 'Enviar a reconstruir',
      icono: 'local_shipping_outlined',
      en: ['recibido_cliente'],
      hacer: casco => conPermiso(casco, 'En reconstrucción', permiso => enviarAReconstruir(casco, permiso)),
    },
    {
      etiqueta: 'Deshacer recepción',
      icono: 'undo',
      en: ['recibido_cliente', 'enviado_reconstruccion'],
      // Open to the same two states that deshacerRecepcion accepts; it refuses a core that has
      // left them meanwhile.
      hacer: casco => conPermiso(casco, 'Recepción deshecha', permiso => deshacerRecepcion(casco, permiso)),
    },
  ],
})

const nuevaLista = () =>
  new ListaFiltrada<MovimientoCasco>({
    fuente: obtenerCascos,
    // Names come from the record and, through its id, from the customers, so textoCon names their
    // list as a second source.
    texto: c => [c.nombrePieza, c.nombreCliente, todosSusNombres(c.idCliente), c.folioVenta, c.notas],
    textoCon: () => [buscar('ListaClientes').todos],
    filtros: estados.filtros,
    ordenes: { fecha: { etiqueta: 'Más reciente', por: ({ fecha }) => fecha, descendente: true } },
  })

/**
 * What doesn't apply to a core stays in the array as a falsy entry. The deadline shows only while
 * the core is pending, the form of refund only if money went back.
 */
const datosDe = (casco: MovimientoCasco) => {
  const { nombreCliente, folioVenta, fechaLimite, importeReembolsado } = casco
  return [
    casco.tipo === 'pendiente_devolver' && fechaLimite && `Hasta el ${fechaDiaMes(fechaLimite)}`,
    !esNombrePublicoGeneral(nombreCliente) && nombreCliente,
    folioVenta,
    importeReembolsado > 0 && `Devuelto ${formatearDinero(importeReembolsado)}`,
    importeReembolsado > 0 && FORMAS[casco.formaReembolso as keyof typeof FORMAS],
    // Only a whole one is worth the way to whoever rebuilds them.
    CONDICIONES[casco.estadoCascoRecibido as keyof typeof CONDICIONES],
    casco.notas,
  ]
}

const dibujar = (casco: MovimientoCasco) => {
  const { nombrePieza, cantidad } = casco
  return (
    <FilaLista
      {...estados.fila(casco)}
      titulo={conCantidad(cantidad, nombrePieza)}
      datos={datosDe(casco)}
      cifra={formatearDinero(casco.importeDeposito)}
      menu={estados.acciones(casco)}
    />
  )
}

/** What was charged for them, what of it may still be asked for, and what went out of the drawer. */
function sumas(cascos: readonly MovimientoCasco[]) {
  const sumar = (monto: (casco: MovimientoCasco) => number) =>
    formatearDinero(cascos.reduce((suma, casco) => suma + monto(casco), 0))
  // Say three were sold with $900 of deposits and one came back for $300 in cash: the rows hold
  // 600 pending and 300 received, so this gives 900, the next sum 600 and the cash one 300.
  const cobrado = sumar(({ importeDeposito }) => importeDeposito)
  const porDevolver = sumar(({ tipo, importeDeposito }) =>
    tipo === 'pendiente_devolver' ? importeDeposito : 0,
  )
  // A record with no form noted counts as cash. Transfers and customer credit are left out, since
  // they take nothing from the drawer.
  const enEfectivo = sumar(({ formaReembolso, importeReembolsado }) =>
    (formaReembolso || 'efectivo') === 'efectivo' ? importeReembolsado : 0,
  )
  return (
    <>
      Por devolver {porDevolver}{' '}
      <small>
        · Depósitos cobrados {cobrado} · Reembolsos en efectivo {enEfectivo}
      </small>
    </>
  )
}

/** The old parts that customers still have to bring, and those that came. */
export default observer(function PantallaCascosCambio() {
  const lista = useControlador('CascosCambio', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Cascos a cambio"
      icono="autorenew_rounded"
      registros={['casco', 'cascos']}
      pista="Buscar pieza, cliente o folio de venta"
      nombre={({ nombrePieza }) => nombrePieza}
      dibujar={dibujar}
      alAbrir={casco => void estados.elegirAccion(casco.nombrePieza, casco, datosDe(casco))}
      alta={{ etiqueta: 'Registrar casco', alPresionar: registrar }}
      pie={sumas}
      vacio={{
        titulo: 'Nadie te debe cascos',
        mensaje:
          'Aquí verás la pieza usada que cada cliente queda a deber cuando deja su depósito en la caja.',
      }}
    />
  )
})
