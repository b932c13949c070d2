/*
 * Answers the routes for card terminals and payment links: settings, the list of terminals,
 * charges, refunds and totals. Handlers make a new `Cobros` from the store and the business of the
 * session, so this module keeps no state between requests. A charge begins in `nuevoCobro`, is
 * tied to a sale by `aplicar` and is given back in part or whole by `reembolsar`. Creating and
 * refunding run inside `unaVez`, which needs an idempotency key; cancelling and applying go by the
 * present state of the charge instead.
 */
import { Cobros, type ConfigTerminal } from './Cobros'
import { vivas } from './filas'
import type { Sesion } from './Nube'
import { negar, Rechazo } from './Rechazo'
import type { ConSesion, Pedido } from './rutas'
import { unaVez } from './unaVez'

const texto = (valor: unknown) => String(valor ?? '').trim()
const cobrosDe = ({ nube }: Pedido, { id_negocio }: Sesion) => new Cobros(nube.almacen, id_negocio)

const exigirAdministrador = ({ rol }: Sesion) => {
  if (!['dueno', 'encargado'].includes(rol)) throw new Rechazo(403, 'sin_permiso')
}

/**
 * A secret 'abcd9876' shows as '••••9876', and an empty one stays empty. The PUT of the settings
 * recognises a masked value by its leading bullet, so the two must change together.
 */
const enmascarar = (secreto: string) => (secreto ? `••••${secreto.slice(-4)}` : '')

/**
 * The token is taken out before the spread, so it leaves only in its masked form. A field added to
 * `ConfigTerminal` goes out as it is unless it is taken out here, too.
 */
const configVisible = ({ accessToken, ...config }: ConfigTerminal) => ({
  config: {
    ...config,
    cifradoDisponible: true,
    configurado: accessToken !== '',
    secretosIlegibles: false,
    accessTokenEnmascarado: enmascarar(accessToken),
    webhookSecretEnmascarado: '',
    requiereReconexion: false,
    oauthDisponible: true,
    webhookUrl: 'https://nube.example/v1/mercadopago/avisos',
  },
})

function exigirMonto({ monto }: Pedido['cuerpo']): number {
  const pedido = Number(monto)
  // The negated comparison also refuses NaN, which a missing or unreadable amount becomes; `pedido
  // <= 0` would let it pass.
  if (!(pedido > 0)) throw negar(422, 'datos_invalidos', 'El monto debe ser mayor a 0.')
  return pedido
}

function nuevoCobro(pedido: Pedido, sesion: Sesion, canal: 'POINT' | 'CHECKOUT') {
  const cobros = cobrosDe(pedido, sesion)
  const { activo, accessToken, terminales } = cobros.config
  if (!activo || !accessToken) throw negar(409, 'no_configurado', 'Mercado Pago no está conectado.')
  const { origen, terminalId } = pedido.cuerpo
  // Looked up for both channels, but only POINT demands one: a payment link without a terminal
  // stores an empty `terminalId`.
  const terminal = terminales.find(una => una.activo && una.terminalId === terminalId)
  if (canal === 'POINT' && !terminal) throw negar(422, 'terminal_invalida', 'La terminal no está activa.')
  const cobro = cobros.crear({
    origen: texto(origen) || 'VENTA',
    canal,
    monto: exigirMonto(pedido.cuerpo),
    terminalId: terminal?.terminalId ?? '',
    aliasTerminal: terminal?.alias,
    nombreUsuario: sesion.nombre,
    fechaCreacion: new Date(pedido.nube.reloj()).toISOString(),
  })
  if (canal === 'POINT') return { cobro }
  // The link contains the id of the charge, so the charge has to be created first and gets its
  // link in a second step.
  const initPoint = `https://pagos.example/link/${cobro.idPagoTerminal}`
  return { cobro: cobros.cambiar(cobro.idPagoTerminal, { initPoint }), initPoint }
}

/** The charge belongs to the sale with that folio, or to a payment on it, which must have been the same. */
function aplicar(pedido: Pedido, sesion: Sesion) {
  const { nube, partes, cuerpo } = pedido
  const cobros = cobrosDe(pedido, sesion)
  const { estado, monto, aplicado, folioVenta } = cobros.uno(partes.id)
  const folio = texto(cuerpo.folio)
  // Applying again to the same folio is no error: the state is then not asked for, and the checks
  // below run once more. Another folio is refused, so a charge never moves from one sale to
  // another here.
  if (aplicado && folioVenta !== folio)
    throw negar(409, 'ya_aplicado', `El cobro ya pagó la venta ${folioVenta}.`)
  if (!aplicado && estado !== 'APROBADO') throw negar(409, 'no_aprobado', 'El cobro no está aprobado.')
  const filas = (tabla: string) => vivas(nube.almacen, sesion.id_negocio, tabla)
  const venta = filas('ventas').find(fila => fila.folio === folio)
  if (!venta) throw negar(404, 'venta_no_encontrada', `No hay ninguna venta ${folio}.`)
  const uuidAbono = texto(cuerpo.uuidAbono)
  // Three outcomes: '' where no payment was named, the row where it was found, undefined where it
  // was named but is missing. Only the last is a 404, hence the strict comparison below.
  const abono = uuidAbono && filas('abonos').find(fila => fila.id === uuidAbono)
  if (abono === undefined) throw negar(404, 'abono_no_encontrado', `No hay tal abono a ${folio}.`)
  // Without a payment, the card part of the sale counts, and its total where that part is zero or
  // missing. A sale of 500 with 200 by card needs a charge of 200.
  const pagado = abono ? Number(abono.monto) : Number(venta.pago_tarjeta) || Number(venta.total)
  // The margin lies just under a cent: it forgives the noise of floating point, but 199.99 against
  // 200 is refused.
  if (Math.abs(pagado - monto) > 0.009)
    throw negar(422, 'monto_distinto', `La venta ${folio} no es por $${monto.toFixed(2)}.`)
  return { cobro: cobros.cambiar(partes.id, { aplicado: true, folioVenta: folio }) }
}

function reembolsar(pedido: Pedido, sesion: Sesion) {
  const cobros = cobrosDe(pedido, sesion)
  const { monto, montoReembolsado, estado } = cobros.uno(pedido.partes.id)
  // Holds the sum of all refunds, not just this one, rounded to cents so that repeated additions
  // don't drift. Of a charge of 100 with 30 given back, asking for 71 makes 101 and is refused.
  const devuelto = Math.round((montoReembolsado + exigirMonto(pedido.cuerpo)) * 100) / 100
  if (!['APROBADO', 'REEMBOLSO_PARCIAL'].includes(estado) || devuelto > monto + 0.001)
    throw negar(422, 'monto_excedido', 'No queda tanto por reembolsar.')
  // With 100 charged and 30 given back, 70 more makes 100 and closes the charge as REEMBOLSADO; 50
  // more makes 80 and leaves it REEMBOLSO_PARCIAL, open to further refunds.
  const todo = devuelto >= monto - 0.001
  return {
    cobro: cobros.cambiar(pedido.partes.id, {
      montoReembolsado: devuelto,
      estado: todo ? 'REEMBOLSADO' : 'REEMBOLSO_PARCIAL',
    }),
  }
}

/**
 * Days written as YYYY-MM-DD sort as text, so no dates are parsed. Both ends are included, and a
 * missing or empty bound doesn't limit.
 */
const dentro = (fecha: string, consulta: URLSearchParams) =>
  (!consulta.get('desde') || fecha.slice(0, 10) >= consulta.get('desde')!) &&
  (!consulta.get('hasta') || fecha.slice(0, 10) <= consulta.get('hasta')!)

const RUTA = '/v1/mercadopago'

/** Card terminals and payment links. */
export const rutasTerminal: ConSesion = {
  [`GET ${RUTA}/config`]: (pedido, sesion) => configVisible(cobrosDe(pedido, sesion).config),
  [`PUT ${RUTA}/config`]: (pedido, sesion) => {
    exigirAdministrador(sesion)
    const { accessToken, activo, modoPrueba } = pedido.cuerpo
    const cobros = cobrosDe(pedido, sesion)
    // What was shown masked comes back so where nobody changed it.
    const nuevo = texto(accessToken).startsWith('•') ? cobros.config.accessToken : texto(accessToken)
    // Only a real `true` switches these on; a field left out is saved as false, so a caller has to
    // send both each time.
    cobros.configurar({ accessToken: nuevo, activo: activo === true, modoPrueba: modoPrueba === true })
    return configVisible(cobros.config)
  },
  [`POST ${RUTA}/oauth/iniciar`]: (pedido, sesion) => {
    exigirAdministrador(sesion)
    // Nobody has to agree anywhere.
    cobrosDe(pedido, sesion).configurar({
      accessToken: 'oauth-1234',
      activo: true,
      origenCredencial: 'oauth',
    })
    return { urlAutorizacion: 'https://pagos.example/autorizar' }
  },
  [`POST ${RUTA}/oauth/desconectar`]: (pedido, sesion) => {
    exigirAdministrador(sesion)
    const cobros = cobrosDe(pedido, sesion)
    // Without a token `nuevoCobro` refuses both channels. The terminals go as well, so a later
    // search lists them anew and inactive.
    cobros.configurar({ accessToken: '', activo: false, origenCredencial: 'manual', terminales: [] })
    return configVisible(cobros.config)
  },
  [`POST ${RUTA}/terminales/buscar`]: (pedido, sesion) => {
    const cobros = cobrosDe(pedido, sesion)
    const halladas = ['PAX_A910__1', 'NEWLAND_N950__2'].map(terminalId => ({
      terminalId,
      alias: '',
      modoOperacion: 'PDV',
      activo: false,
    }))
    const { terminales } = cobros.config
    // Terminals already listed keep their alias, mode and state, and a second search adds nothing.
    // New ones come in inactive, so one must be switched on by PATCH before it can take a POINT
    // charge.
    const nuevas = halladas.filter(una => !terminales.some(({ terminalId }) => terminalId === una.terminalId))
    cobros.configurar({ terminales: [...terminales, ...nuevas] })
    return { terminales: cobros.config.terminales }
  },
  [`PATCH ${RUTA}/terminales/:id`]: (pedido, sesion) => {
    exigirAdministrador(sesion)
    const { alias, activo } = pedido.cuerpo
    // Spreading `false` adds nothing, so a field that wasn't sent stays as it was, while an empty
    // alias does erase the old one.
    const cambios = {
      ...(alias !== undefined && { alias: texto(alias) }),
      ...(activo !== undefined && { activo: activo === true }),
    }
    const cobros = cobrosDe(pedido, sesion)
    const cambiar = (una: ConfigTerminal['terminales'][number]) =>
      una.terminalId === pedido.partes.id ? { ...una, ...cambios } : una
    cobros.configurar({ terminales: cobros.config.terminales.map(cambiar) })
    return {}
  },
  [`POST ${RUTA}/terminales/:id/modo`]: (pedido, sesion) => {
    exigirAdministrador(sesion)
    const cobros = cobrosDe(pedido, sesion)
    const modoOperacion = texto(pedido.cuerpo.modo)
    cobros.configurar({
      terminales: cobros.config.terminales.map(una =>
        una.terminalId === pedido.partes.id ? { ...una, modoOperacion } : una,
      ),
    })
    return { mensaje: 'Modo actualizado. Reinicia la terminal.' }
  },

  [`POST ${RUTA}/cobros`]: (pedido, sesion) =>
    unaVez(pedido, sesion, () => nuevoCobro(pedido, sesion, 'POINT')),
  [`POST ${RUTA}/checkout/preferencias`]: (pedido, sesion) =>
    unaVez(pedido, sesion, () => nuevoCobro(pedido, sesion, 'CHECKOUT')),
  [`GET ${RUTA}/cobros/:id`]: (pedido, sesion) => ({ cobro: cobrosDe(pedido, sesion).uno(pedido.partes.id) }),
  [`POST ${RUTA}/cobros/:id/cancelar`]: (pedido, sesion) => {
    const cobros = cobrosDe(pedido, sesion)
    const cobro = cobros.uno(pedido.partes.id)
    // The customer was quicker.
    return { cobro: cobro.estado === 'PENDIENTE' ? cobros.terminar(pedido.partes.id, 'CANCELADO') : cobro }
  },
  [`POST ${RUTA}/cobros/:id/aplicar`]: aplicar,
  [`POST ${RUTA}/cobros/:id/reembolsar`]: (pedido, sesion) =>
    unaVez(pedido, sesion, () => reembolsar(pedido, sesion)),
  [`GET ${RUTA}/cobros`]: (pedido, sesion) => {
    const cobros = cobrosDe(pedido, sesion)
      .todos()
      .filter(({ fechaCreacion }) => dentro(fechaCreacion, pedido.consulta))
    // Refunded charges still count as paid. One of 100 with 30 given back and a commission of 4
    // adds 100 to the total and 66 to the net.
    const pagados = cobros.filter(({ estado }) =>
      ['APROBADO', 'REEMBOLSO_PARCIAL', 'REEMBOLSADO'].includes(estado),
    )
    const sumar = (monto: (cobro: (typeof cobros)[number]) => number) =>
      Math.round(pagados.reduce((suma, cobro) => suma + monto(cobro), 0) * 100) / 100
    return {
      cobros,
      totales: {
        cobros: pagados.length,
        totalTerminalMp: sumar(({ monto }) => monto),
        comisionTerminalMp: sumar(({ comision = 0 }) => comision),
        netoTerminalMp: sumar(
          ({ monto, montoReembolsado, comision = 0 }) => monto - montoReembolsado - comision,
        ),
        sinAplicar: cobros.filter(({ estado, aplicado }) => estado === 'APROBADO' && !aplicado).length,
      },
    }
  },
}
