/*
 * Checks a sale, its customer and its issuer before an invoice is requested, and gathers both the
 * faults and the data to be shown. The document, receiver and issuer are checked apart, and
 * `revisarFacturacion` joins their faults into one list, while each line keeps its own. Faults are
 * returned as texts and not thrown, so one pass reports as many as it finds. The predicates at the
 * end read that result to tell whether the invoice can go ahead, or lacks nothing but keys.
 */
import type { Cliente } from '#business/customer/Cliente'
import { esCorreo, esPublicoEnGeneral, PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import {
  type DetalleVenta,
  esDeCinta,
  estaCancelada,
  estaTimbrada,
  esVenta,
} from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import {
  type ClaveSat,
  enCatalogoSat,
  objetosImpuesto,
  regimenesFiscales,
  usoCfdiCompatible,
  usosCfdi,
} from '#business/sat/CatalogosSat'
import { llevaRegimenSocietario } from '#business/sat/regimenSocietario'
import { esRfc } from '#ui/fields/leerRfc'
import { formatearCantidad } from '#ui/text/formato'
import type { ConfiguracionFacturacion } from './ConfiguracionFacturacion'

export interface RevisionConcepto {
  /**
   * The visible text of the line, else its SKU, else its position.
   */
  readonly titulo: string
  /** What is wrong with it, in words. */
  readonly faltantes: readonly string[]
  /** Only SAT keys are missing: they can be given on the spot. */
  readonly capturable: boolean
  /**
   * Quantity with unit, product key and, unless it is "02", the tax object, for display.
   */
  readonly resumen: string
  readonly renglon: LineaDocumento
  /** Its place in the document. */
  readonly lugar: number
}

/** Whether a sale can be invoiced, and all that its invoice will say of receiver and issuer. */
export interface RevisionFacturacion {
  /** What is wrong with document, customer and issuer. */
  readonly faltantes: readonly string[]
  /**
   * What passed its check, ready to show; a field that fails its own check is missing here and
   * named in `faltantes`.
   */
  readonly receptor: readonly (readonly [etiqueta: string, valor: string])[]
  /**
   * For display only: issuer, series and an environment other than production.
   */
  readonly datos: readonly (readonly [etiqueta: string, valor: string])[]
  readonly conceptos: readonly RevisionConcepto[]
  /** The first of the customer's data that is wrong, as his form calls it. */
  readonly campoCliente?: string
}

/**
 * Whoever gives no RFC of his own is the general public, whatever else is known of him. Somebody from abroad has none either, but stands
 * on his invoice by name.
 */
export const seFacturaAlPublico = (cliente: Cliente | undefined): boolean =>
  !cliente || esPublicoEnGeneral({ rfc: cliente.rfcCliente })

/**
 * The ellipsis comes on top of the limit: a text of 50 characters cut at 48 ends up with 49.
 */
const cortar = (texto: string, largo: number) => (texto.length > largo ? `${texto.slice(0, largo)}…` : texto)
/**
 * A key that the catalogue lacks keeps its dash with nothing after it.
 */
const etiquetaSat = (catalogo: readonly ClaveSat[], clave: string) =>
  `${clave} — ${catalogo.find(una => una.clave === clave)?.descripcion ?? ''}`

/**
 * All conditions are evaluated, so a cancelled quotation reports both faults, in the order of the
 * table.
 */
function revisarDocumento(venta: DetalleVenta): string[] {
  const fallas: [boolean, string][] = [
    [estaCancelada(venta), 'Documento: está cancelado'],
    [estaTimbrada(venta) || venta.uuidCfdi.trim() !== '', 'Documento: ya tiene CFDI timbrado'],
    [
      !esVenta(venta) && !esDeCinta(venta),
      'Documento: solo se facturan ventas (confirma la cotización antes)',
    ],
    [venta.items.length === 0, 'Artículos: el documento no tiene conceptos'],
  ]
  return fallas.flatMap(([falla, texto]) => (falla ? [texto] : []))
}

type Persona = Pick<RevisionFacturacion, 'faltantes' | 'receptor' | 'campoCliente'>

/**
 * An email is optional: a blank one is neither shown nor a fault, and only one that is filled in
 * and malformed counts.
 */
function revisarCorreo({ emailCliente }: Cliente): Persona {
  const correo = emailCliente.trim().toLowerCase()
  if (!correo) return { receptor: [], faltantes: [] }
  return esCorreo(correo)
    ? { receptor: [['Email', correo]], faltantes: [] }
    : { receptor: [], faltantes: ['Cliente: email inválido'], campoCliente: 'email' }
}

/**
 * The fixed data of the general public can't be wrong, so there are no faults. The postal code is
 * the issuer's, and where that isn't known, words take its place.
 */
function revisarPublico(codigoPostal: string): Persona {
  return {
    faltantes: [],
    receptor: [
      ['Nombre (factura)', PUBLICO_EN_GENERAL.nombre],
      ['RFC', PUBLICO_EN_GENERAL.rfc],
      ['Régimen', etiquetaSat(regimenesFiscales, PUBLICO_EN_GENERAL.regimen)],
      ['Uso CFDI', etiquetaSat(usosCfdi, PUBLICO_EN_GENERAL.usoCfdi)],
      [
        'CP fiscal',
        codigoPostal ? `${codigoPostal} (lugar de expedición)` : 'lugar de expedición del emisor',
      ],
    ],
  }
}

/** What his form has, and what an invoice calls it. */
const DATOS_FISCALES = {
  nombreFacturacion: 'Nombre (factura)',
  rfc: 'RFC',
  regimenFiscal: 'Régimen',
  codigoPostalFiscal: 'CP fiscal',
  usoCfdi: 'Uso CFDI',
} as const

/**
 * Goes through all the fiscal fields instead of stopping at the first fault. The order of the
 * calls matters: it is the order of the messages and decides which field `campoCliente` names.
 */
function revisarCliente(cliente: Cliente): Persona {
  const faltantes: string[] = []
  const receptor: [string, string][] = []
  let campoCliente: string | undefined
  const fallar = (campo: keyof typeof DATOS_FISCALES, falla: string) => {
    // Only the first fault sets the field; later ones just add their message.
    campoCliente ??= campo
    faltantes.push(`Cliente: ${falla}`)
  }
  // Puts a field either among the faults or among the data to show. `falla` is false when the
  // value is fine, which is why the checks below are written as a condition followed by && and the
  // message.
  const revisar = (
    campo: keyof typeof DATOS_FISCALES,
    valor: string,
    falla: string | false,
    mostrado = valor,
  ) => {
    if (falla) fallar(campo, falla)
    else receptor.push([DATOS_FISCALES[campo], mostrado])
  }
  const nombre = cliente.nombreFacturacion.trim()
  const rfc = cliente.rfcCliente.trim().toUpperCase()
  // The message about the company suffix can only come up for a name that is there; an empty one
  // has its own. The name is cut for display only, the check sees all of it.
  revisar(
    'nombreFacturacion',
    nombre,
    nombre
      ? llevaRegimenSocietario(nombre, rfc) &&
          'quita "S.A. de C.V." del nombre: va como en su constancia del SAT'
      : 'falta nombre / razón social para CFDI',
    cortar(nombre, 48),
  )

  revisar('rfc', rfc, rfc ? !esRfc(rfc) && 'RFC inválido (12 o 13 caracteres SAT)' : 'falta RFC')

  const regimen = cliente.regimenFiscalCliente.trim()
  const regimenConocido = enCatalogoSat(regimenesFiscales, regimen)
  // The tests run from coarse to fine, so a regime gets one message at most: "6012" fails for its
  // length and never reaches the catalogue test.
  revisar(
    'regimenFiscal',
    regimen,
    !regimen
      ? 'falta régimen fiscal'
      : !/^\d{3}$/.test(regimen)
        ? 'régimen fiscal debe ser 3 dígitos'
        : !regimenConocido && `régimen fiscal ${regimen} no está en catálogo SAT`,
    etiquetaSat(regimenesFiscales, regimen),
  )

  const postal = cliente.codigoPostalFiscal.trim()
  // Checked as text, so a leading zero counts as one of the five digits.
  revisar(
    'codigoPostalFiscal',
    postal,
    postal
      ? !/^\d{5}$/.test(postal) && 'código postal fiscal debe ser 5 dígitos'
      : 'falta código postal fiscal',
  )

  // Raised to upper case before the lookup: "g03" passes as "G03".
  const uso = cliente.usoCfdiCliente.trim().toUpperCase()
  const usoConocido = enCatalogoSat(usosCfdi, uso)
  revisar(
    'usoCfdi',
    uso,
    uso ? !usoConocido && `uso CFDI ${uso} no está en catálogo SAT` : 'falta uso CFDI',
    etiquetaSat(usosCfdi, uso),
  )
  // Asked only when both keys are known, otherwise one wrong key would bring a second, misleading
  // message. The use has passed its own check by then, so it appears among the data as well as in
  // the fault.
  if (regimenConocido && usoConocido && !usoCfdiCompatible(uso, regimen))
    fallar('usoCfdi', `uso CFDI ${uso} no es compatible con régimen ${regimen}`)
  return { faltantes, receptor, campoCliente }
}

interface Receptor {
  readonly cliente?: Cliente
  readonly publico: boolean
}

function revisarReceptor({ cliente, publico }: Receptor, codigoPostal: string): Persona {
  // The flag decides only while there is no customer. Once there is one, his own RFC tells whether
  // he is treated as the general public.
  if (publico && !cliente) return revisarPublico(codigoPostal)
  if (!cliente) return { receptor: [], faltantes: ['Cliente: asigna un cliente al documento'] }
  // The email is checked on either way, also for a customer who is invoiced as the general public.
  // In `campoCliente` a fiscal field goes before the email.
  const datos = seFacturaAlPublico(cliente) ? revisarPublico(codigoPostal) : revisarCliente(cliente)
  const correo = revisarCorreo(cliente)
  return {
    receptor: [...datos.receptor, ...correo.receptor],
    faltantes: [...datos.faltantes, ...correo.faltantes],
    campoCliente: datos.campoCliente ?? correo.campoCliente,
  }
}

/** What the cloud never told is its own affair: it will refuse, and say why. */
function revisarEmisor(
  emisor: ConfiguracionFacturacion | undefined,
): Pick<RevisionFacturacion, 'faltantes' | 'datos'> {
  // An unknown configuration is no fault here, unlike one that is known and not set up.
  if (!emisor) return { faltantes: [], datos: [] }
  const { configurada, ambiente, serie, rfc, razonSocial, servicioEstado } = emisor
  // It was handed over a moment ago: there is nothing to do but wait.
  const falta =
    servicioEstado === 'pendiente'
      ? 'Facturación: tu certificado (CSD) se está activando. Intenta en unos minutos'
      : 'Facturación: sube tu certificado (CSD) en SAT y facturación'
  // A pending service is reported only while `configurada` is false. The environment is shown only
  // for a configured issuer outside production, so that a trial invoice can be told from a real
  // one.
  return {
    faltantes: configurada ? [] : [falta],
    datos: [
      ...(razonSocial ? [['Emisor', `${razonSocial} · ${rfc}`] as [string, string]] : []),
      ...(configurada && ambiente && ambiente !== 'produccion'
        ? [['Ambiente', ambiente] as [string, string]]
        : []),
      ...(serie ? [['Serie', serie] as [string, string]] : []),
    ],
  }
}

/** An invoice to the general public names no goods, so that those need no keys. */
function revisarConcepto(renglon: LineaDocumento, lugar: number, alPublico: boolean): RevisionConcepto {
  const nombre = textoVisibleLinea(renglon)
  const sku = renglon.sku.trim()
  const unidad = renglon.claveUnidad.trim().toUpperCase()
  // Faults of the line itself. Giving keys doesn't mend them, so a single one makes the line not
  // capturable.
  const otras: [boolean, string][] = [
    [!nombre, 'Falta descripción del concepto'],
    [renglon.cantidad <= 0, 'Cantidad debe ser mayor a 0'],
    [renglon.precioUnitario < 0, 'Precio unitario no puede ser negativo'],
  ]
  // Faults that a key can mend. Product and unit keys are tested by their form alone, the tax
  // object against its catalogue.
  const deClaves: [boolean, string][] = [
    [!/^\d{8}$/.test(renglon.claveProdServ.trim()), 'Falta ClaveProdServ SAT válida (8 dígitos)'],
    [!/^[A-Z0-9]{1,20}$/.test(unidad), 'Falta ClaveUnidad SAT (ej. H87)'],
    [!enCatalogoSat(objetosImpuesto, renglon.objetoImp.trim()), 'ObjetoImp debe ser 01, 02, 03 o 04'],
  ]
  const textos = (fallas: [boolean, string][]) => fallas.flatMap(([falla, texto]) => (falla ? [texto] : []))
  const faltantes = [...textos(otras), ...(alPublico ? [] : textos(deClaves))]
  // A line without name or SKU at place 0 is called "Artículo #1". With a quantity of 1 and no
  // product key it is capturable; with a quantity of 0 it isn't, and a line without faults isn't
  // either.
  return {
    titulo: nombre ? cortar(nombre, 80) : sku ? `SKU ${sku}` : `Artículo #${lugar + 1}`,
    faltantes,
    capturable: textos(otras).length === 0 && faltantes.length > 0,
    resumen: [
      `${formatearCantidad(renglon.cantidad)} ${unidad}`,
      renglon.claveProdServ,
      renglon.objetoImp !== '02' && etiquetaSat(objetosImpuesto, renglon.objetoImp),
    ]
      .filter(Boolean)
      .join(' · '),
    renglon,
    lugar,
  }
}

/**
 * Without `emisor` the review still runs, but says nothing of the issuer.
 */
interface DatosRevision {
  readonly venta: DetalleVenta
  readonly cliente?: Cliente
  /** The invoice names nobody. */
  readonly publico: boolean
  readonly emisor?: ConfiguracionFacturacion
}

/** Looks at all that the tax authority would refuse, before anything is sent. */
export function revisarFacturacion({ venta, cliente, publico, emisor }: DatosRevision): RevisionFacturacion {
  const persona = revisarReceptor({ cliente, publico }, emisor?.codigoPostal ?? '')
  const datos = revisarEmisor(emisor)
  // Has to follow the same precedence as `revisarReceptor`, or the lines would be judged for
  // another receiver than the one shown.
  const alPublico = cliente ? seFacturaAlPublico(cliente) : publico
  // Lines are numbered before the free ones are filtered out, so `lugar` stays the index in
  // `venta.items`: with the second of three lines free, 0 and 2 remain. If the whole sale comes to
  // 0, its free lines are kept.
  return {
    faltantes: [...revisarDocumento(venta), ...persona.faltantes, ...datos.faltantes],
    receptor: persona.receptor,
    campoCliente: persona.campoCliente,
    datos: datos.datos,
    // What was given away stands on no invoice.
    conceptos: venta.items
      .map((renglon, lugar) => revisarConcepto(renglon, lugar, alPublico))
      .filter(({ renglon }) => renglon.precioUnitario !== 0 || venta.total === 0),
  }
}

/**
 * Lines in their document order, whether or not the dialog could mend them.
 */
export const conceptosPendientes = ({ conceptos }: RevisionFacturacion): readonly RevisionConcepto[] =>
  conceptos.filter(({ faltantes }) => faltantes.length > 0)

/** Nothing is missing but SAT keys of lines: the dialog itself can ask for them. */
export const soloFaltanClaves = (revision: RevisionFacturacion): boolean =>
  revision.faltantes.length === 0 && conceptosPendientes(revision).every(({ capturable }) => capturable)

/**
 * Stricter than `soloFaltanClaves`, which is also true when nothing is missing at all. Whoever has
 * to tell the two apart must ask this one as well.
 */
export const revisionLista = (revision: RevisionFacturacion): boolean =>
  revision.faltantes.length === 0 && conceptosPendientes(revision).length === 0
