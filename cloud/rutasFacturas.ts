/*
 * Stamps, reads and cancels the invoices of sales and the complements of payments, and keeps the
 * tax settings of the business. A stamping checks the certificate, the balance, the sale, both
 * parties and the SAT keys before it writes anything; then it builds the XML, stores it through
 * Facturacion, moves the folio and copies the result to the row of the sale. Complements live only
 * as rows of complementos_pago. Calls that stamp or cancel run inside unaVez, so that a repeated
 * request does not do the work twice.
 */
import { randomUUID } from 'node:crypto'
import { escribirCfdi, fechaHoraCfdi } from '#business/invoice/escribirCfdi'
import { importesDeVenta } from '#business/invoice/importesDeVenta'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { leerModoIva } from '#business/invoice/ModoIva'
import type { PersonaFactura } from '#business/invoice/PersonaFactura'
import { regimenesFiscales, usoCfdiCompatible, usosCfdi } from '#business/sat/CatalogosSat'
import { clavesProdServ, clavesUnidad } from './clavesSat'
import { Facturacion } from './Facturacion'
import { anotar, enteras } from './filas'
import type { Nube, Sesion } from './Nube'
import { negar, Rechazo } from './Rechazo'
import type { ConSesion, Pedido } from './rutas'
import { unaVez } from './unaVez'
import { ventaNube } from './ventaNube'

/**
 * Three letters for a company or four for a person, six digits of a date and three more
 * characters: EKU 900317 3C9, COSC 800113 7NA. Only capitals pass, so the receiver's is raised to
 * capitals before the check.
 */
const RFC = /^[A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3}$/
/**
 * One fixed text fills the certificate and all the seals of the XML.
 */
const SELLO = 'UFJVRUJB'
/**
 * The one RFC that is answered with efos_blocked.
 */
const EN_LISTA_NEGRA = 'EFO690101AB1'

/**
 * Missing values become empty text, so an absent field and a blank one fail the same checks.
 */
const texto = (valor: unknown) => String(valor ?? '').trim()

/**
 * Builds the refusal but leaves the throw to the caller, which lets TypeScript see that the code
 * after it is not reached.
 */
const noCumple = (mensaje: string) => negar(422, 'sat_validation', mensaje)

/**
 * The way by which every row is changed here: the change is recorded first and announced after, so
 * whoever is told can already find it.
 */
function cambiarFila(
  nube: Nube,
  { id_negocio }: Sesion,
  tabla: string,
  id: string,
  campos: Record<string, unknown>,
) {
  anotar(nube.almacen, id_negocio, { tabla, id, campos })
  nube.alCambiar(id_negocio, '')
}

/**
 * Gives the settings the same shape as a customer, so that revisarPersona can check both parties.
 */
function emisorDe({ ajustes }: Facturacion): PersonaFactura {
  return {
    rfc: ajustes.rfc,
    nombre: ajustes.razon_social,
    regimenFiscal: ajustes.regimen_fiscal,
    codigoPostal: ajustes.codigo_postal,
  }
}

/**
 * Stops at the first thing that is wrong and returns nothing when all is well. quien only goes
 * into the messages, which name the party to correct.
 */
function revisarPersona(quien: string, { rfc, nombre, regimenFiscal, codigoPostal }: PersonaFactura) {
  if (!RFC.test(rfc)) throw noCumple(`El RFC del ${quien} no es válido.`)
  if (!nombre) throw noCumple(`Falta el nombre del ${quien}.`)
  // Catches "S.A. DE C.V.", "SA DE CV" and "S.A.P.I." written with a space before the P, in
  // capitals or not: the name must come without its kind of company.
  if (/\bS\.? ?A\.? (DE C\.?V|P\.?I)/i.test(nombre))
    throw noCumple(`El nombre del ${quien} va sin régimen societario ("S.A. de C.V.").`)
  if (!/^\d{5}$/.test(codigoPostal)) throw noCumple(`Falta el código postal del ${quien}.`)
  if (!regimenesFiscales.some(({ clave }) => clave === regimenFiscal))
    throw noCumple(`Falta el régimen fiscal del ${quien}.`)
}

function receptorDe(
  nube: Nube,
  negocio: string,
  emisor: PersonaFactura,
  { cuerpo }: Pedido,
  deVenta: unknown,
) {
  // The general public is a fixed receiver at the postal code of the issuer. No customer is looked
  // up or checked, even if the sale has one.
  if (cuerpo.global === true)
    return {
      rfc: 'XAXX010101000',
      nombre: 'PUBLICO EN GENERAL',
      regimenFiscal: '616',
      codigoPostal: emisor.codigoPostal,
      usoCfdi: 'S01',
    }
  // A customer named in the request wins over the one of the sale, so a sale can be invoiced to
  // somebody else. The same goes for uso_cfdi below.
  const id = cuerpo.id_cliente ?? deVenta
  const cliente = enteras(nube.almacen, negocio, 'clientes').find(fila => fila.id === id)
  if (!cliente) throw noCumple('El cliente no existe.')
  const receptor = {
    rfc: texto(cliente.rfc).toUpperCase(),
    nombre: texto(cliente.nombre_facturacion),
    regimenFiscal: texto(cliente.regimen_fiscal),
    codigoPostal: texto(cliente.codigo_postal_fiscal),
    usoCfdi: texto(cuerpo.uso_cfdi ?? cliente.uso_cfdi).toUpperCase(),
  }
  // Comes before the other checks, so a listed receiver gets this code even when more of its data
  // is wrong.
  if (receptor.rfc === EN_LISTA_NEGRA) throw negar(422, 'efos_blocked')
  revisarPersona('receptor', receptor)
  const { usoCfdi, regimenFiscal } = receptor
  // The use has to exist and also suit the regime: D01 is a known use, but it is refused for
  // regime 601.
  if (!usosCfdi.some(({ clave }) => clave === usoCfdi) || !usoCfdiCompatible(usoCfdi, regimenFiscal))
    throw noCumple('El uso del CFDI no corresponde al régimen del receptor.')
  return receptor
}

function timbrar(pedido: Pedido, sesion: Sesion) {
  const { nube, cuerpo } = pedido
  const facturacion = new Facturacion(nube.almacen, sesion.id_negocio)
  const { ajustes } = facturacion
  // From here down to the keys of the concepts every check throws before anything is written, so a
  // refused stamping spends no folio and no timbre. Keep new checks above the first write.
  if (facturacion.estado(nube.reloj()) !== 'activo') throw negar(409, 'csd_missing')
  if (ajustes.timbres < 1) throw negar(402, 'folio_sin_saldo')
  const venta = ventaNube(nube.almacen, sesion.id_negocio, texto(cuerpo.id_venta))
  if (!venta || venta.fila.estado === 'cancelada') throw noCumple('La venta no existe o está cancelada.')
  const emisor = emisorDe(facturacion)
  revisarPersona('emisor', emisor)
  const receptor = receptorDe(nube, sesion.id_negocio, emisor, pedido, venta.fila.id_cliente)
  const formaPago = texto(cuerpo.forma_pago)
  const aCredito = Number(venta.fila.pago_credito) > 0
  if (!/^\d\d$/.test(formaPago)) throw noCumple('Falta la forma de pago.')
  // The rule goes one way: 99 needs credit, but a credit sale may be stamped with another form and
  // is then PUE.
  if (formaPago === '99' && !aCredito) throw noCumple('La forma de pago 99 es solo para ventas a crédito.')

  const paraPublico = cuerpo.global === true
  const modoIva = leerModoIva(cuerpo.modo_iva)
  const importes = importesDeVenta(venta, { modoIva, paraPublico, esExento: venta.esExento })
  if (importes.total <= 0) throw noCumple('El total de la factura es 0.')
  // Every concept must have both keys in the catalogues. Object.hasOwn keeps names that all
  // objects inherit, such as toString, from passing as keys.
  for (const { claveProdServ, claveUnidad, descripcion } of importes.conceptos)
    if (!Object.hasOwn(clavesProdServ, claveProdServ) || !Object.hasOwn(clavesUnidad, claveUnidad))
      throw noCumple(`La clave SAT de "${descripcion}" no existe.`)

  const uuid = randomUUID()
  const fecha = new Date(nube.reloj())
  // The period of a global invoice is that of the sale, or of the stamping when the sale has no
  // date. getMonth counts from zero, so December gives 11 + 1 = 12.
  const dia = new Date(texto(venta.fila.fecha_venta) || fecha)
  const folio = String(ajustes.folio)
  // 99 means that the payment is still to come, which makes it PPD. Complements of payment are
  // later accepted only for such invoices.
  const metodoPago = formaPago === '99' ? 'PPD' : 'PUE'
  const xml = escribirCfdi(
    {
      ...importes,
      serie: ajustes.serie,
      folio,
      fecha,
      formaPago,
      metodoPago,
      lugarExpedicion: emisor.codigoPostal,
      emisor,
      receptor,
      global: paraPublico ? { mes: dia.getMonth() + 1, anio: dia.getFullYear() } : undefined,
    },
    {
      noCertificado: '30001000000500003416',
      certificado: SELLO,
      sello: SELLO,
      timbre: {
        uuid,
        fechaTimbrado: fechaHoraCfdi(fecha),
        rfcProvCertif: 'SPR190613I52',
        selloCfd: SELLO,
        selloSat: SELLO,
        noCertificadoSat: '30001000000500003456',
        version: '1.1',
      },
    },
  )
  const id_venta = texto(venta.fila.id)
  // The XML is kept whole, since it is what the route for the XML returns and where the complement
  // reads the payment method.
  facturacion.agregar({ uuid, id_venta, estado: 'timbrada', xml })
  // The folio goes up and the balance down in one save, once for each stamped invoice: folio 7
  // with 10 timbres becomes 8 with 9.
  facturacion.guardar({ folio: ajustes.folio + 1, timbres: ajustes.timbres - 1 })
  // The devices see the invoice through this row. For the general public the name is left out, so
  // the row keeps whatever customer name it had.
  cambiarFila(nube, sesion, 'ventas', id_venta, {
    uuid_fiscal: uuid,
    estado_factura: 'timbrada',
    serie_factura: ajustes.serie,
    folio_cfdi: ajustes.folio,
    metodo_pago_sat: metodoPago,
    ...(!paraPublico && { nombre_cliente_factura: receptor.nombre }),
  })
  return {
    uuid_fiscal: uuid,
    estado: 'timbrada',
    data: { serie: ajustes.serie, folio: ajustes.folio },
  }
}

/** The newest of a sale; nothing of it may be missing for what is done with it. */
function facturaDe({ nube, partes }: Pedido, { id_negocio }: Sesion) {
  // The id in the path is that of the sale. A sale without invoices gives undefined, and each
  // caller decides whether that is an empty answer or a refusal.
  return new Facturacion(nube.almacen, id_negocio).deVenta(partes.id!)[0]
}

/**
 * Motive 01 says that another invoice takes the place of this one, so it has to name it; 02, 03
 * and 04 stand alone.
 */
const exigirMotivo = ({ motivo, uuid_sustitucion }: Pedido['cuerpo']) => {
  if (!['01', '02', '03', '04'].includes(texto(motivo))) throw noCumple('Falta el motivo de la cancelación.')
  if (motivo === '01' && !texto(uuid_sustitucion))
    throw noCumple('El motivo 01 pide el folio fiscal de la factura que la sustituye.')
}

/**
 * Looks only for a stamped one, so after a cancellation the payment can get a new complement.
 */
function complementoDe({ nube, partes }: Pedido, { id_negocio }: Sesion) {
  return enteras(nube.almacen, id_negocio, 'complementos_pago').find(
    ({ id_abono, estado }) => id_abono === partes.id && estado === 'timbrada',
  )
}

function timbrarComplemento(pedido: Pedido, sesion: Sesion) {
  const { nube, partes, cuerpo } = pedido
  const { almacen } = nube
  const abono = enteras(almacen, sesion.id_negocio, 'abonos').find(({ id }) => id === partes.id)
  // A payment that does not exist leaves factura undefined and ends in the same refusal as one
  // whose sale has no valid PPD invoice.
  const factura = abono && new Facturacion(almacen, sesion.id_negocio).deVenta(texto(abono.id_venta))[0]
  if (factura?.estado !== 'timbrada' || leerCfdiXml(factura.xml).metodoPago !== 'PPD')
    throw noCumple('El abono no es de una factura por pagar en parcialidades (PPD).')
  if (complementoDe(pedido, sesion)) throw noCumple('El abono ya tiene complemento de pago.')
  const uuidCfdiPago = randomUUID()
  // Complements know their payment but not the sale, so the payments of the sale are gathered
  // first and the complements are found through them.
  const abonosDeVenta = new Set(
    enteras(almacen, sesion.id_negocio, 'abonos')
      .filter(({ id_venta }) => id_venta === abono!.id_venta)
      .map(({ id }) => id),
  )
  const anteriores = enteras(almacen, sesion.id_negocio, 'complementos_pago').filter(
    ({ id_abono, estado }) => abonosDeVenta.has(id_abono) && estado === 'timbrada',
  )
  // The caller may choose the id of the row. With two stamped complements for the sale this one is
  // number 3; cancelled ones are not counted.
  cambiarFila(nube, sesion, 'complementos_pago', texto(cuerpo.id) || randomUUID(), {
    id_abono: partes.id,
    uuid_fiscal: uuidCfdiPago,
    estado: 'timbrada',
    forma_pago: cuerpo.forma_pago,
    num_parcialidad: anteriores.length + 1,
  })
  return { uuidCfdiPago }
}

/**
 * Guards the tax settings and the certificate. Stamping and cancelling do not call it.
 */
const exigirDueno = ({ rol }: Sesion) => {
  if (rol !== 'dueno') throw new Rechazo(403, 'sin_permiso')
}

/**
 * Lets through only these five fields, and only when they have text: a blank rfc is dropped
 * instead of erasing the stored one, and a request cannot set its folio or timbres.
 */
const datosFiscales = (datos: Record<string, unknown>) =>
  Object.fromEntries(
    ['serie', 'rfc', 'razon_social', 'regimen_fiscal', 'codigo_postal']
      .filter(campo => texto(datos[campo]))
      .map(campo => [campo, texto(datos[campo])]),
  )

/** Whether the shop can invoice, beside the other services. */
export function servicioFacturacion(nube: Nube, negocio: string) {
  const facturacion = new Facturacion(nube.almacen, negocio)
  const { serie, rfc, razon_social, regimen_fiscal, codigo_postal } = facturacion.ajustes
  // Picked one by one, so the folio, the balance and the time of the certificate stay out of the
  // answer.
  const datos = { serie, rfc, razon_social, regimen_fiscal, codigo_postal }
  return { servicio: 'facturacion', estado: facturacion.estado(nube.reloj()), datos }
}

/** Stamps invoices: well-formed ones, with seals that are worth nothing. */
export const rutasFacturas: ConSesion = {
  'POST /v1/facturas': (pedido, sesion) => unaVez(pedido, sesion, () => timbrar(pedido, sesion)),
  'GET /v1/ventas/:id/factura': (pedido, sesion) => {
    // A sale without an invoice answers with empty texts and not with an error.
    const { uuid = '', estado = '' } = facturaDe(pedido, sesion) ?? {}
    return { uuid_fiscal: uuid, estado }
  },
  'GET /v1/ventas/:id/factura/xml': (pedido, sesion) => ({ xml: facturaDe(pedido, sesion)?.xml ?? '' }),
  'POST /v1/ventas/:id/factura/recuperar': (pedido, sesion) => {
    const factura = facturaDe(pedido, sesion)
    if (!factura) throw noCumple('La venta no tiene factura.')
    return { mensaje: 'Factura recuperada', uuid: factura.uuid }
  },
  'POST /v1/ventas/:id/factura/cancelar': (pedido, sesion) =>
    unaVez(pedido, sesion, () => {
      // Read inside unaVez, so a repeated request can get its first answer before this check would
      // find the invoice already cancelled.
      const factura = facturaDe(pedido, sesion)
      if (factura?.estado !== 'timbrada') throw noCumple('La venta no tiene factura vigente.')
      exigirMotivo(pedido.cuerpo)
      // The state is kept twice, with the stored invoice and in the row of the sale; both have to
      // change or the devices would go on showing it as valid.
      new Facturacion(pedido.nube.almacen, sesion.id_negocio).cancelar(factura.uuid)
      cambiarFila(pedido.nube, sesion, 'ventas', pedido.partes.id!, { estado_factura: 'cancelada' })
      return { uuid_fiscal: factura.uuid, estado: 'cancelada' }
    }),

  'POST /v1/abonos/:id/complemento': (pedido, sesion) =>
    unaVez(pedido, sesion, () => timbrarComplemento(pedido, sesion)),
  'POST /v1/abonos/:id/complemento/cancelar': (pedido, sesion) =>
    unaVez(pedido, sesion, () => {
      const complemento = complementoDe(pedido, sesion)
      if (!complemento) throw noCumple('El abono no tiene complemento vigente.')
      exigirMotivo(pedido.cuerpo)
      // Changes the state and keeps the row, so its uuid and number remain.
      cambiarFila(pedido.nube, sesion, 'complementos_pago', texto(complemento.id), { estado: 'cancelada' })
      return {}
    }),

  'GET /v1/facturacion': ({ nube }, { id_negocio }) => {
    const facturacion = new Facturacion(nube.almacen, id_negocio)
    const configurada = facturacion.estado(nube.reloj()) === 'activo'
    return { configurada, ambiente: 'pruebas', serie: facturacion.ajustes.serie }
  },
  'PUT /v1/facturacion': ({ nube, cuerpo }, sesion) => {
    exigirDueno(sesion)
    new Facturacion(nube.almacen, sesion.id_negocio).guardar(datosFiscales(cuerpo))
    return {}
  },
  'POST /v1/facturacion/csd': ({ nube, cuerpo }, sesion) => {
    exigirDueno(sesion)
    const { cer, key, contrasena } = (cuerpo.csd ?? {}) as Record<string, unknown>
    // Blank text counts as missing. This is checked before the password, so a wrong password is
    // told only when both files came.
    if (!texto(cer) || !texto(key)) throw negar(422, 'csd_missing')
    if (contrasena === 'mala') throw negar(422, 'csd_password_invalid')
    const datos = datosFiscales((cuerpo.empresa ?? {}) as Record<string, unknown>)
    // Of the certificate only the moment of its arrival is stored. The state is worked out later
    // from that moment and the clock, which is why the answer is still pendiente.
    new Facturacion(nube.almacen, sesion.id_negocio).guardar({ ...datos, csd_en: nube.reloj() })
    return { estado: 'pendiente' }
  },
}
